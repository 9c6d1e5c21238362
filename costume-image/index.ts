import DOMPurify from 'dompurify';

export {BitmapAdapter} from './bitmap-adapter';
export {fixForVanilla} from './fix-for-vanilla';
export {inlineSvgFonts} from './inline-fonts';
export {loadSvgString} from './load-svg';
export {markDoubleDensity} from './picture-density';
export {sanitizeSvg} from './sanitize-svg';
export {convertFonts} from './scratch2-svg';
export {serializeSvgToString} from './serialize-svg';
export {SvgElement} from './svg-element';
export {SVGRenderer} from './svg-renderer';
/** The general sanitiser, for HTML too. */
export {DOMPurify};
