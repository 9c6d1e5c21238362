import {ArgumentType, BlockType} from '../constants';

type Argument = string | number | {type: string; menu: string; defaultValue?: string};
type Entry = object | '---';

/** Blocks as rows: opcode, text, and the default of each argument, whose type tells a number from a text. */
const make =
  (blockType: string, more: object = {}) =>
  (opcode: string, text: string, args: Record<string, Argument> = {}): Entry => ({
    opcode,
    blockType,
    text,
    ...more,
    arguments: Object.fromEntries(
      Object.entries(args).map(([name, value]) => [
        name,
        typeof value === 'object'
          ? value
          : {type: typeof value === 'number' ? ArgumentType.NUMBER : ArgumentType.STRING, defaultValue: value}
      ])
    )
  });

export const command = make(BlockType.COMMAND);
export const reporter = make(BlockType.REPORTER);
export const hiddenReporter = make(BlockType.REPORTER, {hideFromPalette: true});
export const boolean = make(BlockType.BOOLEAN);
export const event = make(BlockType.EVENT, {isEdgeActivated: false});
export const label = (text: string): Entry => ({blockType: BlockType.LABEL, text});

/** The extension's record: id, name, the category's three colours, and its blocks. */
export function category(
  id: string,
  name: string,
  [color1, color2, color3]: readonly string[],
  blocks: Entry[],
  menus = {}
) {
  return {id, name, color1, color2, color3, blocks, menus};
}

export const text = (value: unknown): string => (value === null || value === undefined ? '' : String(value));
export const number = (value: unknown): number => Number(value) || 0;

/** A text that is JSON counts as what it says. */
export function toGameValue(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  try {
    return JSON.parse(value);
  } catch {
    return value;
  }
}

export function checkKey(value: unknown, kind: 'State' | 'Save'): string {
  const key = text(value).trim();
  if (!key || key.length > 64 || key.startsWith('$'))
    throw new Error(`${kind} key must be 1 to 64 characters and cannot start with $`);
  return key;
}

/** Own members only: keys come from projects and from other players. */
export function member(record: unknown, key: unknown): any {
  return typeof record === 'object' && record !== null && Object.hasOwn(record, text(key))
    ? (record as any)[text(key)]
    : undefined;
}

/** A copy with one more member. */
export const withMember = (record: Record<string, any>, key: string, value: unknown): Record<string, any> =>
  Object.fromEntries([...Object.entries(record).filter(([name]) => name !== key), [key, value]]);

export const objectOr = (value: unknown): Record<string, any> =>
  typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Record<string, any>) : {};
