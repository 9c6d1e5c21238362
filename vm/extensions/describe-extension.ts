import {formatIfDescriptor} from '../../common/format-descriptor';
import {vmLog as log} from '../../common/logger';
import {getExtensionIdForOpcode} from '../../serialization/sb3/extension-id';
import type {BlockInfo, ExtensionInfo, MenuInfo, Message} from '../engine/category-info';
import type {BlockArguments} from '../blocks/block-package';
import {BlockType} from './constants';

/** How the operations of one extension are reached, wherever it runs. */
export interface ExtensionCalls {
  /** Absent for an extension in a sandbox, whose operations nobody can see. */
  has?(method: string): boolean;
  call(method: string, ...args: unknown[]): any;
  /** The items of a menu that changes, at once. */
  menuItems(method: string): unknown[];
}

const blockTypes = new Set<unknown>(Object.values(BlockType));

/** An extension's own description, with everything filled in that the runtime needs. Throws when it is unusable. */
export function describeExtension(info: any, calls: ExtensionCalls): ExtensionInfo {
  if (typeof info !== 'object' || info === null) throw new Error('The extension does not describe itself: getInfo() answers nothing');
  const id = String(info.id ?? '').replace(/[^A-Za-z0-9-]/g, '-');
  if (!id) throw new Error('The extension has no id');
  if (!getExtensionIdForOpcode(`${id}_`)) throw new Error(`The extension's id "${id}" belongs to the editor's own blocks`);
  return {
    ...info,
    id,
    name: info.name ?? id,
    menus: Object.fromEntries(Object.entries(info.menus ?? {}).map(([name, menu]) => [name, describeMenu(menu, calls)])),
    blocks: listOf(info.blocks).flatMap(block => {
      try {
        return [describeBlock(block, calls)];
      } catch (error) {
        log.error(`Extension "${id}" has a block that cannot be used:`, error, block);
        return [];
      }
    })
  };
}

function listOf(blocks: unknown): any[] {
  if (blocks === undefined) return [];
  if (!Array.isArray(blocks)) throw new Error('The extension\'s blocks are no list');
  return blocks;
}

function describeMenu(menu: any, calls: ExtensionCalls): MenuInfo {
  const isShort = Array.isArray(menu) || typeof menu !== 'object';
  const {items, acceptReporters = false} = isShort ? {items: menu} : menu;
  if (Array.isArray(items)) return {items: describeItems(items), acceptReporters};
  const read = typeof items === 'function' ? items : () => calls.menuItems(String(items));
  return {acceptReporters, items: () => describeItems(read()).map(toPair)};
}

type Item = string | Message | {text: Message; value: string};

/** Whatever stands for text becomes one. A menu needs at least one item. */
function describeItems(items: unknown): Item[] {
  const described = (Array.isArray(items) ? items : []).filter(item => item !== undefined && item !== null).map(item =>
    typeof item !== 'object' ? String(item) : 'text' in item ? {...item, value: String(item.value ?? item.text)} : item);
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
  if (blockType === BlockType.BUTTON) return {...block, callFunc: () => calls.call(block.func)};
  if (!block.opcode) throw new Error('Missing opcode for block');
  const described: BlockInfo = {...block, blockType, text: block.text ?? block.opcode, arguments: block.arguments ?? {}};
  delete described.func;
  if (blockType === BlockType.HAT || blockType === BlockType.EVENT) described.extensions = [...block.extensions ?? [], 'shape_hat'];
  if (blockType === BlockType.EVENT) return described;

  const method = String(block.func || block.opcode);
  // Scripts below a hat that only the extension starts need no condition.
  if (blockType === BlockType.HAT && block.isEdgeActivated === false && calls.has?.(method) === false) return described;
  described.func = (args: BlockArguments, util) => {
    if (calls.has?.(method) === false) throw new Error(`The extension has no operation "${method}"`);
    return calls.call(method, args, util, block.isDynamic ? args.mutation?.blockInfo ?? described : described);
  };
  return described;
}
