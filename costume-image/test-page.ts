/** What the browser tests of this folder call in their page. */
export {getFonts, loadFonts} from './fonts';
export * from '.';
export {applySvgTransforms} from './transform-applier';
