import {readAsDataUrl} from '../../../common/data-url';
import type {CodeBlock, CodeFrame, CodeWorkspace} from '../../../platform/block-editor';
import {ScratchBlocksLoader} from './scratch-blocks-loader';

const SVG = 'http://www.w3.org/2000/svg';
const MARGIN = 10;
const copiedStyles = ['fill', 'stroke', 'stroke-width', 'font-family', 'font-size', 'font-weight', 'text-anchor'];
/** In milliseconds. A picture that does not come keeps its address. */
const PATIENCE = 5000;

/** An SVG that needs no style sheet and no other file. */
export interface BlockPicture {
  text: string;
  width: number;
  height: number;
}

/** The address of the picture of a script, or of a frame with its scripts. */
export async function exportBlockImage(id: string): Promise<string> {
  return `data:image/svg+xml;utf-8,${encodeURIComponent((await drawBlocks(id)).text)}`;
}

/** A picture of a script or a frame, or of everything in the code area. Large ones take a while: `log` tells how far it is. */
export async function drawBlocks(id: string | null, log: (line: string) => void = () => {}): Promise<BlockPicture> {
  const library = ScratchBlocksLoader.get();
  const workspace = library.getMainWorkspace();
  // Scripts of this very moment are drawn in the next frame.
  if (workspace) library.renderManagement.triggerQueuedRenders(workspace as never);
  // What is far from the view is not drawn, or not in its place.
  if (id === null) workspace?.showAllScripts();
  const shape = workspace && (id === null ? copyOf(workspace.getCanvas()) : copyShape(workspace, id));
  if (!shape) throw new Error(`No block or frame with id ${id}`);
  const svg = document.createElementNS(SVG, 'svg');
  svg.setAttribute('xmlns:xlink', 'http://www.w3.org/1999/xlink');
  const holder = document.createElementNS(SVG, 'g');
  shape.removeAttribute('transform');
  holder.append(shape);
  svg.append(holder);
  for (const text of shape.querySelectorAll('text')) text.textContent = text.textContent!.replaceAll('\u00a0', ' ');
  // In the workspace it is laid out as it will look.
  svg.setAttribute('class', 'blocklySvg');
  workspace!.getInjectionDiv().append(svg);
  const box = shape.getBBox();
  holder.setAttribute('transform', `translate(${MARGIN - box.x},${MARGIN - box.y})`);
  const width = Math.ceil(box.width + 2 * MARGIN);
  const height = Math.ceil(box.height + 2 * MARGIN);
  const size = {width, height, viewBox: `0 0 ${width} ${height}`};
  for (const [name, value] of Object.entries(size)) svg.setAttribute(name, String(value));
  writeStyles(svg);
  writeBaselines(svg);
  svg.remove();
  await Promise.all([embedPictures(svg, log), embedFonts(svg)]);
  return {text: new XMLSerializer().serializeToString(svg), width, height};
}

/** What an element inherits need not be written again. */
function writeStyles(root: SVGElement): void {
  // All are read before any is written: the browser would work them all out anew each time.
  const styles = new Map<Element, string[]>();
  for (const element of [root, ...root.querySelectorAll('*')]) {
    const computed = getComputedStyle(element);
    styles.set(
      element,
      copiedStyles.map(name => computed.getPropertyValue(name))
    );
  }
  for (const [element, values] of styles) {
    const inherited = styles.get(element.parentElement!);
    for (const [i, name] of copiedStyles.entries()) {
      if (values[i] !== inherited?.[i] || element.hasAttribute(name))
        (element as SVGElement).style.setProperty(name, values[i]);
    }
  }
}

/** Other programs put a text's letters on the height that is given, whatever else it asks for. */
function writeBaselines(svg: SVGElement): void {
  const alike = new Map<string, SVGTextElement[]>();
  for (const text of svg.querySelectorAll('text')) {
    const {font, dominantBaseline} = getComputedStyle(text);
    const key = `${dominantBaseline} ${font}`;
    if (!alike.has(key)) alike.set(key, []);
    alike.get(key)!.push(text);
  }
  for (const texts of alike.values()) {
    const top = texts[0].getBBox().y;
    texts[0].style.dominantBaseline = 'alphabetic';
    const moved = top - texts[0].getBBox().y;
    for (const text of texts) {
      text.removeAttribute('dominant-baseline');
      text.style.dominantBaseline = 'alphabetic';
      text.setAttribute('y', String(Number(text.getAttribute('y')) + moved));
    }
  }
}

function copyShape(workspace: CodeWorkspace, id: string): SVGGElement | null {
  const block = workspace.getBlockById(id);
  if (block) return copyScript(block);
  const frame = workspace.getFrameById(id);
  if (!frame) return null;
  const shape = copyOf(frame.getSvgRoot());
  shape.append(...membersOf(frame));
  return shape;
}

/** A block with all that follows it. Below the first block of a stack, the others lie side by side in its group. */
function copyScript(first: CodeBlock): SVGGElement {
  first.showWhole();
  if (first.getPreviousBlock()?.getNextBlock() !== first) return copyOf(first.getSvgRoot());
  const shape = document.createElementNS(SVG, 'g');
  const origin = first.getRelativeToSurfaceXY();
  for (let block: CodeBlock | null = first; block; block = block.getNextBlock()) {
    const {x, y} = block.getRelativeToSurfaceXY();
    const copy = copyOf(block.getSvgRoot());
    copy.setAttribute('transform', `translate(${x - origin.x},${y - origin.y})`);
    shape.append(copy);
  }
  return shape;
}

function membersOf(frame: CodeFrame): SVGGElement[] {
  const origin = frame.getXY();
  return frame.getMembers().map(block => {
    const {x, y} = block.getRelativeToSurfaceXY();
    const copy = copyScript(block);
    copy.setAttribute('transform', `translate(${x - origin.x},${y - origin.y})`);
    return copy;
  });
}

function copyOf(root: SVGElement): SVGGElement {
  const copy = root.cloneNode(true) as SVGGElement;
  copy.style.display = '';
  return copy;
}

/** A picture cannot load others. Each file is read once. */
async function embedPictures(svg: SVGElement, log: (line: string) => void): Promise<void> {
  const read = new Map<string, Promise<string | null>>();
  const images = [...svg.querySelectorAll('image')];
  log(`Processing ${images.length} images for export...`);
  await Promise.all(
    images.map(async image => {
      const name = image.hasAttribute('href') ? 'href' : 'xlink:href';
      const address = image.getAttribute(name);
      if (!address || address.startsWith('data:')) return;
      let content = read.get(address);
      if (!content) read.set(address, (content = fetchAsDataUrl(address)));
      image.setAttribute(name, (await content) ?? address);
    })
  );
  log(`Image processing complete! Fetched ${read.size} unique images`);
}

/**
 * A picture has the system's fonts alone. Others, for which its texts are laid out, go along: the files of them that the
 * page has loaded.
 */
async function embedFonts(svg: SVGElement): Promise<void> {
  const styled = [svg, ...svg.querySelectorAll<SVGElement>('[style*="font-family"]')];
  const families = new Set(styled.flatMap(({style}) => plain(style.fontFamily).split(/,\s*/)));
  const loaded = new Set(
    [...document.fonts]
      .filter(({family, status}) => status === 'loaded' && families.has(plain(family)))
      .map(({family, weight, style, unicodeRange}) => plain([family, weight, style, unicodeRange].join()))
  );
  if (!loaded.size) return;
  const parts = ['font-family', 'font-weight', 'font-style', 'unicode-range'];
  const rules = [...document.styleSheets]
    .flatMap(fontRules)
    .filter(({style}) => loaded.has(plain(parts.map(part => style.getPropertyValue(part)).join())));
  const sheet = document.createElementNS(SVG, 'style');
  sheet.textContent = (await Promise.all(rules.map(withFile))).join('');
  svg.prepend(sheet);
}

const plain = (families: string): string => families.replaceAll('"', '');

function fontRules(sheet: CSSStyleSheet): CSSFontFaceRule[] {
  try {
    return [...sheet.cssRules].filter(rule => rule instanceof CSSFontFaceRule);
  } catch {
    // The sheets of other sites can't be read.
    return [];
  }
}

async function withFile({cssText, parentStyleSheet}: CSSFontFaceRule): Promise<string> {
  const address = /url\("(.*?)"\)/.exec(cssText)?.[1] ?? '';
  const content = await fetchAsDataUrl(new URL(address, parentStyleSheet!.href ?? document.baseURI).href);
  return content ? cssText.replace(address, () => content) : '';
}

async function fetchAsDataUrl(address: string): Promise<string | null> {
  try {
    const response = await fetch(address, {signal: AbortSignal.timeout(PATIENCE)});
    return await readAsDataUrl(await response.blob());
  } catch {
    return null;
  }
}
