import type {CodeWorkspace} from '../../../platform/block-editor';
import type {BlockRecord} from '../../../project/records';
import {ScratchBlocksLoader} from './scratch-blocks-loader';

/** How a block looks, as a copy that no workspace knows. Its upper left corner is the origin. */
export interface BlockPicture {
  shape: SVGGElement;
  width: number;
  height: number;
}

const CAPACITY = 192;
/** Half of the line around a block, which its box does not count. */
const MARGIN = 1;

/** The last ones used, the most recent at the end. Null: there is nothing to see of the block. */
const pictures = new Map<string, BlockPicture | null>();
/** Colours and language of those pictures. */
let look = '';

/**
 * Blocks are drawn on a workspace of their own, so that no picture leaves a block, variable or message in the user's.
 * Another look of the blocks takes a new one.
 */
let board: {workspace: CodeWorkspace; main: CodeWorkspace} | null = null;

/** After blocks, or the texts in them, have come to look otherwise. */
export function forgetPictures(): void {
  pictures.clear();
  closeBoard();
}

/** The picture if it has been drawn already. */
export function knownPicture(block: Element): BlockPicture | null | undefined {
  return recall(keyOf(block));
}

/** `block` is the block editor's XML, best without ids: blocks that look alike then share one picture. */
export function drawBlock(block: Element): BlockPicture | null {
  const key = keyOf(block);
  const known = recall(key);
  if (known !== undefined) return known;
  const picture = draw(block);
  pictures.set(key, picture);
  if (pictures.size > CAPACITY) pictures.delete(pictures.keys().next().value!);
  return picture;
}

function keyOf(block: Element): string {
  const {Colours, ScratchMsgs, Xml} = ScratchBlocksLoader.get();
  const now = ScratchMsgs.currentLocale + JSON.stringify(Colours);
  if (now !== look) forgetPictures();
  look = now;
  return Xml.domToText(block);
}

function recall(key: string): BlockPicture | null | undefined {
  const picture = pictures.get(key);
  if (picture === undefined) return undefined;
  pictures.delete(key);
  pictures.set(key, picture);
  return picture;
}

function draw(block: Element): BlockPicture | null {
  const {Events, Xml} = ScratchBlocksLoader.get();
  const workspace = openBoard();
  if (!workspace) return null;
  Events.disable();
  try {
    return copy(Xml.domToBlock(block, workspace as never).getSvgRoot());
  } catch (error) {
    console.warn(`Could not draw "${block.getAttribute('type')}":`, error);
    return null;
  } finally {
    workspace.clear();
    Events.enable();
  }
}

function copy(root: SVGGElement): BlockPicture | null {
  const {x, y, width, height} = root.getBBox();
  if (!width || !height) return null;
  const inner = root.cloneNode(true) as SVGGElement;
  for (const element of [inner, ...inner.querySelectorAll('*')]) {
    element.removeAttribute('data-id');
    element.removeAttribute('tabindex');
    element.removeAttribute('id');
    element.classList.remove('blocklySelected', 'blocklyDragging');
  }
  inner.setAttribute('transform', `translate(${MARGIN - x},${MARGIN - y})`);
  const shape = document.createElementNS('http://www.w3.org/2000/svg', 'g');
  shape.append(inner);
  return {shape, width: width + 2 * MARGIN, height: height + 2 * MARGIN};
}

function openBoard(): CodeWorkspace | null {
  const library = ScratchBlocksLoader.get();
  const main = library.getMainWorkspace();
  if (!main) return null;
  if (board?.main === main) return board.workspace;
  closeBoard();
  const place = document.createElement('div');
  // Laid out, since sizes are measured, but neither seen nor reached.
  place.style.cssText = 'position:fixed;width:10px;height:10px;overflow:hidden;visibility:hidden;pointer-events:none';
  place.inert = true;
  document.body.append(place);
  const workspace = library.inject(place, {toolbox: null, rtl: main.RTL, sounds: false});
  library.common.setMainWorkspace(main as never);
  board = {workspace, main};
  return workspace;
}

function closeBoard(): void {
  const place = board?.workspace.getInjectionDiv().parentElement;
  board?.workspace.dispose();
  place?.remove();
  board = null;
}

/**
 * A block of a target as its palette shows it: with its own values, but without what stands below it or in its inputs.
 * It need not be drawn yet.
 */
export function singleBlock(blocks: Record<string, BlockRecord>, id: string): Element | null {
  const kept: Record<string, object> = {};
  const keep = (one: string | null, isWhole: boolean): void => {
    const block = blocks[one ?? ''];
    if (!block) return;
    const inputs = Object.values(block.inputs).flatMap(({name, block: inside, shadow}) => {
      const isSignature = name === 'custom_block';
      const shown = isWhole || isSignature ? inside : shadow;
      keep(shown, isWhole || isSignature);
      return shown ? [{name, block: shown, shadow: null}] : [];
    });
    kept[one!] = {...block, inputs, id: null, next: null, comment: null, topLevel: false};
  };
  keep(id, false);
  return kept[id] ? ScratchBlocksLoader.get().Xml.recordsToDom({blocks: kept}, id) : null;
}
