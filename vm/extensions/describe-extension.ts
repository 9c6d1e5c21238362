import {ColorConversion} from '../../common/color-conversion';
import {formatIfDescriptor} from '../../common/format-descriptor';
import {vmLog as log} from '../../common/logger';
import {getExtensionIdForOpcode} from '../../serialization/sb3/extension-id';
import type {BlockInfo, ExtensionInfo, MenuInfo, Message} from '../engine/category-info';
import type {BlockArguments} from '../blocks/block-package';
import {BlockType} from './constants';
import {createEntryGuard} from './sandbox-palette';

/** How the operations of one extension are reached, wherever it runs. */
export interface ExtensionCalls {
  /** Absent for an extension in a sandbox, whose operations nobody can see. */
  has?(method: string): boolean;
  call(method: string, ...args: unknown[]): any;
  /** For buttons. */
  press(method: string): unknown;
  /** The items of a menu that changes, at once. */
  menuItems(method: string): unknown[];
}

/** More would only keep the page busy. */
const MOST_BRANCHES = 100;
const blockTypes = new Set<unknown>(Object.values(BlockType));

/** An extension's own description, with everything filled in that the runtime needs. Throws when it is unusable. */
export function describeExtension(info: any, calls: ExtensionCalls): ExtensionInfo {
  if (typeof info !== 'object' || info === null)
    throw new Error('The extension does not describe itself: getInfo() answers nothing');
  const id = String(info.id ?? '').replace(/[^A-Za-z0-9-]/g, '-');
  if (!id) throw new Error('The extension has no id');
  if (!getExtensionIdForOpcode(`${id}_`))
    throw new Error(`The extension's id "${id}" belongs to the editor's own blocks`);
  const blocks = listOf(info.blocks);
  const guard = calls.has ? null : createEntryGuard(id, blocks, info.menus ?? {});
  return {
    ...info,
    // A field is code for the page, which no sandbox can send.
    ...(guard && {customFieldTypes: undefined}),
    ...describeColors(info),
    id,
    name: info.name ?? id,
    menus: Object.fromEntries(
      Object.entries(info.menus ?? {}).map(([name, menu]) => [name, describeMenu(menu ?? [], calls)])
    ),
    blocks: blocks.flatMap(block => {
      try {
        return [describeBlock(guard ? guard(block) : block, calls)];
      } catch (error) {
        log.error(`Extension "${id}" has a block that cannot be used:`, error, block);
        return [];
      }
    })
  };
}

/** Colours get into attributes where "url(…)" would make the page load something. */
const isColor = (value: unknown): boolean =>
  typeof value === 'string' && /^(?!url|src|image)[#\w-]+(\([\w\s.,%/+-]*\))?$/i.test(value);

/** Darker shades stand for those that an extension leaves out. */
function describeColors({color1, color2, color3}: any): Pick<ExtensionInfo, 'color1' | 'color2' | 'color3'> {
  const rgb = typeof color1 === 'string' && ColorConversion.hexToRgb(color1);
  if (!rgb) return {color1: undefined, color2: undefined, color3: undefined};
  const shade = (light: number): string =>
    ColorConversion.rgbToHex({
      r: Math.round(rgb.r * light),
      g: Math.round(rgb.g * light),
      b: Math.round(rgb.b * light)
    });
  return {color1, color2: isColor(color2) ? color2 : shade(0.9), color3: isColor(color3) ? color3 : shade(0.8)};
}

function listOf(blocks: unknown): any[] {
  if (blocks === undefined) return [];
  if (!Array.isArray(blocks)) throw new Error("The extension's blocks are no list");
  return blocks;
}

function describeMenu(menu: any, calls: ExtensionCalls): MenuInfo {
  const isShort = Array.isArray(menu) || typeof menu !== 'object';
  const {items, acceptReporters = false} = isShort ? {items: menu} : menu;
  if (Array.isArray(items)) return {items: describeItems(items), acceptReporters};
  const read = typeof items === 'function' ? items : () => calls.menuItems(String(items));
  return {
    acceptReporters,
    items() {
      let now: unknown;
      try {
        now = read();
      } catch (error) {
        // The block editor asks while it draws the palette, which must not end with one extension's fault.
        log.warn('A menu of an extension cannot be read:', error);
      }
      return describeItems(now).map(toPair);
    }
  };
}

type Item = string | Message | {text: Message; value: string};

/** Numbers become texts, and what has no text is left out. A menu needs at least one item. */
function describeItems(items: unknown): Item[] {
  const described = (Array.isArray(items) ? items : []).flatMap((item): Item[] => {
    if (typeof item !== 'object') return item === undefined ? [] : [String(item)];
    if (item?.text !== undefined)
      return [{text: item.text, value: String(item.value ?? item.text?.default ?? item.text)}];
    return item?.default ? [item] : [];
  });
  return described.length ? described : [''];
}

function toPair(item: Item): [text: string, value: string] {
  const shown = formatIfDescriptor(item);
  return typeof shown === 'object' ? [String(formatIfDescriptor(shown.text)), shown.value] : [shown, shown];
}

function describeBlock(block: any, calls: ExtensionCalls): BlockInfo | '---' {
  if (typeof block === 'string' && block.startsWith('-')) return '---';
  if (typeof block !== 'object' || block === null) throw new Error('A block is a record or "---"');
  const {blockType = BlockType.COMMAND} = block;
  if (!blockTypes.has(blockType)) throw new Error(`Unknown type of block: ${blockType}`);
  if (blockType === BlockType.LABEL || blockType === BlockType.XML) return {...block};
  if (blockType === BlockType.BUTTON) {
    const press = async (): Promise<unknown> => calls.press(String(block.func));
    return {...block, callFunc: () => press().catch(error => log.error('A button of an extension failed:', error))};
  }
  if (!block.opcode) throw new Error('Missing opcode for block');
  const described: BlockInfo = {
    ...block,
    blockType,
    text: block.text ?? block.opcode,
    arguments: block.arguments ?? {}
  };
  delete described.func;
  if (described.branchCount) described.branchCount = Math.min(Number(described.branchCount) || 0, MOST_BRANCHES);
  for (const name of ['color1', 'color2', 'color3'] as const) if (!isColor(described[name])) delete described[name];
  if (blockType === BlockType.HAT || blockType === BlockType.EVENT)
    described.extensions = [...(block.extensions ?? []), 'shape_hat'];
  if (blockType === BlockType.EVENT) return described;

  const method = String(block.func || block.opcode);
  // Scripts below a hat that only the extension starts need no condition.
  if (blockType === BlockType.HAT && block.isEdgeActivated === false && calls.has?.(method) === false) return described;
  described.func = (args: BlockArguments, util) => {
    if (calls.has?.(method) === false) throw new Error(`The extension has no operation "${method}"`);
    return calls.call(method, args, util, block.isDynamic ? (args.mutation?.blockInfo ?? described) : described);
  };
  return described;
}
