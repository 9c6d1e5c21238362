import {coreBlocks} from '../platform/block-editor/core-blocks';
import {en} from '../platform/block-editor/messages/en';
import {primitiveKind} from '../serialization/sb3/primitives';
import type {Slot, SlotTable} from './project-rest';

/** Codes of the boxes in project files. */
export const NUMBER = 4;
export const TEXT = 10;
export const MESSAGE = 11;
export const VARIABLE = 12;
export const LIST = 13;

/** A slot for conditions: it has no box, and empty it stays. */
export const BOOLEAN = 'boolean';

const message = (value: string | number): string =>
  String(value).startsWith('@') ? en[String(value).slice(1) as keyof typeof en] : String(value);

const coreSlots = new Map<string, Map<string, Slot | typeof BOOLEAN>>();
for (const {opcode, parts} of coreBlocks) {
  const slots = new Map<string, Slot | typeof BOOLEAN>();
  coreSlots.set(opcode, slots);
  for (const part of parts) {
    if (part.kind !== 'value') continue;
    const {input, shadow, field, value = ''} = part;
    const box = shadow && primitiveKind(shadow);
    if (!shadow) slots.set(input, BOOLEAN);
    else if (box) slots.set(input, {code: box.code, value: message(value)});
    else slots.set(input, {menu: shadow, field: field!, value: message(value)});
  }
}

/** Blocks whose row of inputs grows: their first input speaks for all. */
const GROWING: Record<string, Slot> = {
  operator_min: {code: NUMBER, value: ''},
  operator_max: {code: NUMBER, value: ''},
  patching_jscommand: {code: TEXT, value: ''},
  patching_jsreporter: {code: TEXT, value: ''},
  patching_jsboolean: {code: TEXT, value: ''}
};

/**
 * What usually stands in an input, from the blocks of the editor or, for those of extensions, from the project itself.
 * Undefined where nobody knows.
 */
export function slotOf(opcode: string, input: string, ofExtensions?: SlotTable): Slot | typeof BOOLEAN | undefined {
  const slot = coreSlots.get(opcode)?.get(input);
  if (slot) return slot;
  if (Object.hasOwn(GROWING, opcode)) return GROWING[opcode];
  const ofBlock = ofExtensions && Object.hasOwn(ofExtensions, opcode) ? ofExtensions[opcode] : undefined;
  return ofBlock && Object.hasOwn(ofBlock, input) ? (ofBlock[input] ?? BOOLEAN) : undefined;
}

const textSlot: Slot = {code: TEXT, value: ''};
const numberSlot: Slot = {code: NUMBER, value: '1'};

/** The slots of a custom block, in the order of its arguments. */
export function procedureSlots(proccode: string): Array<Slot | typeof BOOLEAN> {
  return parameterKinds(proccode).map(kind => (kind === 'b' ? BOOLEAN : kind === 'n' ? numberSlot : textSlot));
}

/** Each argument in the text of a custom block: "b" for a condition, "n" for a number, "s" for anything. */
export function parameterKinds(proccode: string): Array<'b' | 'n' | 's'> {
  return Array.from(proccode.matchAll(/(?<!\\)%([snb])/g), ([, kind]) => kind as 'b' | 'n' | 's');
}
