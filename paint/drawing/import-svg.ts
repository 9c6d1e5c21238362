import {paper} from '../graphics';
import {paintLog} from '../log';
import {isGroupItem, isPointTextItem} from './items';
import {getRasters} from './saved-item';
import {makeReadable} from './readable-svg';
import {bakeTransforms} from './strokes';
import {readTextLines} from './text-lines';

export interface ImportedSvg {
  /** Items in SVG units, from the upper left corner of the picture on. */
  readonly group: paper.Group;
  /** Where the view box of the picture begins. */
  readonly origin: {readonly x: number; readonly y: number};
}

/** Reads SVG text into items outside the drawing, all their pictures loaded. null, or an error, when it is damaged. */
export async function importSvg(text: string): Promise<ImportedSvg | null> {
  const root = parse(text);
  if (!root) return null;
  await loadFonts(root);
  const origin = readViewBox(root);
  makeReadable(root);
  const files = takeFiles(root);
  // Given as a node: the library would take a text without tags for an address and fetch it.
  const group = paper.project.importSVG(root, {
    insert: false,
    expandShapes: true,
    applyMatrix: false,
    onImport(node: Element, item: paper.Item) {
      if (isPointTextItem(item)) readTextLines(item, node);
      const file = files.get(node);
      if (file && item instanceof paper.Raster) item.source = file;
    }
  } as object) as paper.Group | null;
  if (!group) return null;
  // The picture's own frame: the editor also shows what lies beyond it.
  for (const frame of group.children.filter(item => item.clipMask)) frame.remove();
  bakeTransforms(group);
  await Promise.all(getRasters(group).map(whenPlaced));
  return {group, origin};
}

function parse(text: string): SVGSVGElement | null {
  const plain = text.replace(/<\s*svg:/g, '<').replace(/<\/\s*svg:/g, '</');
  const [tag = ''] = /<svg\b[^>]*/.exec(plain) ?? [];
  const named = /\sxmlns=/.test(tag) ? plain : plain.replace(/<svg\b/, '<svg xmlns="http://www.w3.org/2000/svg"');
  const root = new DOMParser().parseFromString(named.trim(), 'image/svg+xml').documentElement;
  return root.localName === 'svg' && !root.querySelector('parsererror') ? (root as unknown as SVGSVGElement) : null;
}

/** Texts are measured as they are read. */
async function loadFonts(root: Element): Promise<void> {
  const families = new Set(
    [...root.querySelectorAll<SVGElement>('[font-family], [style*="font"]')].map(
      element => element.style.fontFamily || element.getAttribute('font-family')
    )
  );
  // A list that is no font list, or a font that cannot be loaded, shows in the page's own font.
  await Promise.allSettled([...families].map(family => document.fonts.load(`16px ${family}`)));
}

/** On the stage a picture is as large as its view box, whatever its width and height say: here, too. */
function readViewBox(root: Element): {x: number; y: number} {
  const [x, y, width, height] = (root.getAttribute('viewBox') ?? '')
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  if (width > 0 && height > 0) {
    root.setAttribute('width', String(width));
    root.setAttribute('height', String(height));
  }
  return Number.isFinite(x) && Number.isFinite(y) ? {x, y} : {x: 0, y: 0};
}

/** The library measures a drawing where nothing may be loaded, so pictures get their files afterwards. */
function takeFiles(root: Element): Map<Element, string> {
  const files = new Map<Element, string>();
  for (const image of root.querySelectorAll<SVGImageElement>('image')) {
    files.set(image, image.href.baseVal);
    image.removeAttribute('href');
    image.removeAttributeNS('http://www.w3.org/1999/xlink', 'href');
  }
  return files;
}

/**
 * A picture takes its place and size when it tells that it has loaded, a moment later than its file may be there. One
 * without a readable file is left out.
 */
function whenPlaced(raster: paper.Raster): Promise<void> {
  return new Promise((resolve, reject) => {
    // A mask is a copy, and copies tell nothing. The editor could not draw it either.
    if (isInMask(raster)) reject(new Error('A picture as a mask'));
    const leaveOut = (): void => {
      paintLog.warn('A picture in the costume cannot be read.');
      raster.remove();
      resolve();
    };
    raster.on('load', () => resolve());
    raster.on('error', leaveOut);
    if (!(raster.image as HTMLImageElement).src) leaveOut();
  });
}

const isInMask = (item: paper.Item | null): boolean => item !== null && (item.clipMask || isInMask(item.parent));

/** The items that the drawing consists of: groups that only hold things together are dissolved. */
export function dissolve(group: paper.Group): paper.Item[] {
  const children = group.children.map(reduce).filter(child => !(isGroupItem(child) && !child.children.length));
  const [only] = children;
  return children.length === 1 && isGroupItem(only) && isPlain(only) ? dissolve(only) : children;
}

/** A group around a single item is nothing that anybody made. */
const reduce = (item: paper.Item): paper.Item =>
  isGroupItem(item) && isPlain(item) && item.children.length === 1 ? reduce(item.children[0]) : item;

/** Clipping, hidden, see-through and blended groups look different without their group. */
const isPlain = (group: paper.Group): boolean =>
  !group.clipped && group.visible && group.opacity === 1 && group.blendMode === 'normal' && !group.data.isHelperItem;
