/*
 * Turns a script or a frame on the workspace into a self-contained SVG data address. The drawn
 * shape is cloned, put for a moment into the workspace's own page area so that it can be measured
 * and its styles read, then taken out again. Linked images are fetched and written into the clone
 * before it is serialized. The workspace's own elements are only read and cloned.
 */
import type {CodeFrame, CodeWorkspace} from '../../../platform/block-editor';
import {ScratchBlocksLoader} from '../scratch-blocks-loader';

const SVG = 'http://www.w3.org/2000/svg';
const MARGIN = 10;
/** Hats rise above the place where their block begins. */
const HAT_TOP = 26;
const copiedStyles = ['fill', 'font-family', 'font-size', 'font-weight'];

/** A script, or a frame with its scripts, as a picture that needs no style sheet: the address of an SVG. */
export async function exportBlockImage(id: string): Promise<string> {
  const workspace = ScratchBlocksLoader.get().getMainWorkspace();
  const shape = workspace && copyShape(workspace, id);
  if (!shape) throw new Error(`No block or frame with id ${id}`);
  // A script that was drawn in this very moment gets its styles first.
  await new Promise(resolve => setTimeout(resolve, 10));

  const svg = document.createElementNS(SVG, 'svg');
  svg.setAttribute('xmlns:xlink', 'http://www.w3.org/1999/xlink');
  svg.append(shape);
  const top = shape.getAttribute('data-shapes')?.startsWith('hat') ? HAT_TOP : MARGIN;
  shape.setAttribute('transform', `translate(${MARGIN},${top})`);
  // Non-breaking spaces become plain ones before measuring, so the box fits the text that is
  // exported.
  for (const text of shape.querySelectorAll('text')) text.textContent = text.textContent!.replaceAll('\u00a0', ' ');
  // In the workspace it is laid out as it will look.
  svg.setAttribute('class', 'blocklySvg');
  // Only an element in the document has a box and computed styles, so both are read between here
  // and the removal below.
  workspace!.getInjectionDiv().append(svg);
  const box = shape.getBBox();
  // The box leaves out the shape's own translation, so the margins are added here. A box of 200.4
  // by 48 gives 221 by 68.
  const width = Math.ceil(box.width + 2 * MARGIN);
  const height = Math.ceil(box.height + 2 * MARGIN);
  const size = {width, height, viewBox: `0 0 ${width} ${height}`};
  for (const [name, value] of Object.entries(size)) svg.setAttribute(name, String(value));
  // Writes the computed values inline, because the style sheets of the page do not travel with the
  // picture.
  for (const element of [svg, ...svg.querySelectorAll<SVGElement>('*')]) {
    const computed = getComputedStyle(element);
    for (const name of copiedStyles) element.style.setProperty(name, computed.getPropertyValue(name));
  }
  svg.remove();
  await Promise.all([...svg.querySelectorAll('image')].map(embed));
  // Encoding keeps characters such as # and % in the markup from cutting the address short.
  return `data:image/svg+xml;utf-8,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`;
}

/**
 * A block is looked up before a frame; null means that the id names neither.
 */
function copyShape(workspace: CodeWorkspace, id: string): SVGGElement | null {
  const block = workspace.getBlockById(id);
  if (block) return copyOf(block.getSvgRoot());
  const frame = workspace.getFrameById(id);
  if (!frame) return null;
  const shape = copyOf(frame.getSvgRoot());
  shape.append(...membersOf(frame));
  return shape;
}

function membersOf(frame: CodeFrame): SVGGElement[] {
  const origin = frame.getXY();
  return frame.getMembers().map(block => {
    // Both positions are on the workspace, and their difference is the place inside the frame. A
    // block at (150, 90) in a frame at (100, 40) moves by (50, 50).
    const {x, y} = block.getRelativeToSurfaceXY();
    const copy = copyOf(block.getSvgRoot());
    copy.setAttribute('transform', `translate(${x - origin.x},${y - origin.y})`);
    return copy;
  });
}

function copyOf(root: SVGElement): SVGGElement {
  const copy = root.cloneNode(true) as SVGGElement;
  // A root that is hidden at the moment would otherwise give an empty box and an empty picture.
  copy.style.display = '';
  return copy;
}

/** A picture cannot load others. */
async function embed(image: SVGImageElement): Promise<void> {
  // The attribute that is read here is also the one written back at the end, whichever of the two
  // the image uses.
  const name = image.hasAttribute('href') ? 'href' : 'xlink:href';
  const address = image.getAttribute(name);
  if (!address || address.startsWith('data:')) return;
  const blob = await fetch(address).then(response => response.blob(), () => null);
  // When the request itself fails, the image keeps its address and the export goes on without it.
  if (!blob) return;
  const reader = new FileReader();
  await new Promise(resolve => {
    reader.onloadend = resolve;
    reader.readAsDataURL(blob);
  });
  image.setAttribute(name, String(reader.result));
}
