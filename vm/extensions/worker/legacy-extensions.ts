/*
 * Turns block lists of the old form into extension objects with a `getInfo` and a function for
 * each block method. Placeholders tie the two halves together: the first in a block's text becomes
 * argument "0", the next "1", and a call reads its values back under the same ids. The original
 * extensions stay in a map by name, for questions about their status.
 */
import {ArgumentType, BlockType} from '../constants';

type LegacyBlock = [type: string, text: string, method: string, ...defaults: unknown[]];
interface Descriptor {
  blocks: LegacyBlock[];
  menus?: Record<string, unknown[]>;
}
type LegacyExtension = Record<string, any> & {_getStatus?: () => unknown};

/** By the first member of a legacy block: what it becomes, and whether it calls back when it is done. */
const blockTypes: Record<string, {blockType: string; isAsync?: boolean}> = {
  ' ': {blockType: BlockType.COMMAND},
  w: {blockType: BlockType.COMMAND, isAsync: true},
  r: {blockType: BlockType.REPORTER},
  R: {blockType: BlockType.REPORTER, isAsync: true},
  b: {blockType: BlockType.BOOLEAN},
  h: {blockType: BlockType.HAT}
};
const argumentTypes: Record<string, string> = {
  n: ArgumentType.NUMBER,
  d: ArgumentType.NUMBER,
  b: ArgumentType.BOOLEAN,
  s: ArgumentType.STRING,
  m: ArgumentType.STRING
};

/**
 * "My Ext 2!" becomes "sbxmyext2". Names that differ only in case, spaces or signs get the same
 * id.
 */
export function generateExtensionId(name: string): string {
  return `sbx${name.replace(/[^A-Za-z0-9]/g, '').toLowerCase()}`;
}

export function argumentIndexToId(index: number): string {
  return String(index);
}

/** The registration that extensions of the time before Scratch 3 call. */
export function createLegacyExtensions(registerExtension: (extension: object) => void) {
  const registered = new Map<string, LegacyExtension>();
  return {
    register(name: string, descriptor: Descriptor, extension: LegacyExtension): void {
      // A second registration under the same name takes over the status answers.
      registered.set(name, extension);
      registerExtension(convert(name, descriptor, extension));
    },
    getStatus(name: string): unknown {
      const extension = registered.get(name);
      // Undefined when the extension is known but has no `_getStatus`.
      return extension ? extension._getStatus?.() : {status: 0, msg: 'does not exist'};
    }
  };
}

/**
 * `getInfo` drops entries whose type is not in `blockTypes`, so `convertBlock` always finds one.
 */
function convert(name: string, {blocks, menus = {}}: Descriptor, extension: LegacyExtension): object {
  const converted: Record<string, unknown> = {
    getInfo: () => ({
      id: generateExtensionId(name),
      name,
      blocks: blocks.filter(([type]) => Object.hasOwn(blockTypes, type)).map(convertBlock),
      menus: Object.fromEntries(Object.entries(menus).map(([menu, items]) => [menu, {items: items.map(String)}]))
    })
  };
  for (const [type, text, method] of blocks) {
    // Must count with the same pattern that `convertBlock` replaces by, or values would shift or
    // go missing. Entries without text count as having none.
    const count = (text?.match(placeholder) ?? []).length;
    converted[method] = (args: Record<string, unknown>) => {
      const values = Array.from({length: count}, (_, i) => args[argumentIndexToId(i)]);
      if (!blockTypes[type]?.isAsync) return extension[method](...values);
      // The callback goes after the last value. The block waits until the extension calls it, and
      // what it is called with becomes the block's value.
      return new Promise(resolve => extension[method](...values, resolve));
    };
  }
  return converted;
}

/**
 * Matches "%n" or "%m.name"; a "%m" without a menu name stays in the text.
 */
const placeholder = /%(?:([nsb])|([md])\.([\w$]+))/g;

/**
 * "go %n %m.dir" with the defaults 10 and "left" becomes "go [0] [1]": argument "0" is a number
 * with default 10, argument "1" a string with default "left" and the menu "dir".
 */
function convertBlock([type, legacyText, opcode, ...defaults]: LegacyBlock): object {
  const args: Record<string, object> = {};
  let index = 0;
  const text = legacyText.replace(placeholder, (_, plain: string, withMenu: string, menu: string) => {
    const id = argumentIndexToId(index);
    // Advances for each placeholder, also where no default was given, so that defaults stay in
    // step with ids.
    const defaultValue = defaults[index++];
    args[id] = {
      type: argumentTypes[plain ?? withMenu],
      ...(defaultValue !== undefined && {defaultValue}),
      ...(menu && {menu})
    };
    return `[${id}]`;
  });
  return {opcode, blockType: blockTypes[type].blockType, text, arguments: args};
}
