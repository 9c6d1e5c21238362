import {randomId} from '../../common/random-id';
import {vmLog as log} from '../../common/logger';
import {ColorConversion} from '../../common/color-conversion';
import type {BlockField, BlockRecord} from '../../project/records';
import type {Primitive} from './format';

/** Blocks that files hold as short arrays: a code, the value of the block's one field, and for variables their id. */
const NUMBER_CODES: Record<string, number> = {
  math_number: 4,
  math_positive_number: 5,
  math_whole_number: 6,
  math_integer: 7,
  math_angle: 8
};
interface PrimitiveKind {
  code: number;
  opcode: string;
  field: string;
  variableType?: string;
}
const KINDS: PrimitiveKind[] = [
  ...Object.entries(NUMBER_CODES).map(([opcode, code]) => ({code, opcode, field: 'NUM'})),
  {code: 9, opcode: 'colour_picker', field: 'COLOUR'},
  {code: 10, opcode: 'text', field: 'TEXT'},
  {code: 11, opcode: 'event_broadcast_menu', field: 'BROADCAST_OPTION', variableType: 'broadcast_msg'},
  {code: 12, opcode: 'data_variable', field: 'VARIABLE', variableType: ''},
  {code: 13, opcode: 'data_listcontents', field: 'LIST', variableType: 'list'}
];
const byOpcode = new Map(KINDS.map(kind => [kind.opcode, kind]));
const byCode = new Map(KINDS.map(kind => [kind.code, kind]));

/** The code of a block that files hold as a short array, and its one field; undefined for all others. */
export function primitiveKind(opcode: string): Readonly<{code: number; field: string}> | undefined {
  return byOpcode.get(opcode);
}

/** Variable and list reporters are the only primitives that lie on the workspace by themselves. */
export function mayStandAlone([code]: Primitive): boolean {
  return code === 12 || code === 13;
}

/** The short form of a block; null when it has none or says too little for one. */
export function toPrimitive(block: BlockRecord): Primitive | null {
  const kind = byOpcode.get(block.opcode);
  const field = kind && block.fields[kind.field];
  if (!field) return null;
  const {code} = kind;
  const {value, id} = field;
  if (code === 9) return [code, toColor(value)];
  if (code <= 10) return [code, typeof value === 'number' && Number.isFinite(value) ? value : String(value ?? '')];
  // Without the variable's id the array would not be valid; a whole record may lack it.
  if (typeof id !== 'string') return null;
  const primitive: Primitive = [code, String(value ?? ''), id];
  if (block.topLevel && mayStandAlone(primitive)) primitive.push(Math.round(block.x!) || 0, Math.round(block.y!) || 0);
  return primitive;
}

/** A colour as files must have it: six digits, whatever other form it came in. */
export function toColor(value: unknown): string {
  if (typeof value === 'string' && /^#[0-9a-f]{6}$/i.test(value)) return value;
  const rgb = ColorConversion.hexToRgb(String(value).slice(0, 7));
  return rgb ? ColorConversion.rgbToHex(rgb) : '#000000';
}

/**
 * Makes the block that an input's value stands for and answers its id. Block ids and null are answered as they are.
 * A primitive from the workspace brings the id under which it was stored.
 */
export function expandPrimitive(
  value: unknown,
  parent: string | null,
  shadow: boolean,
  blocks: Record<string, unknown>,
  storedId?: string
): string | null {
  if (!Array.isArray(value)) return typeof value === 'string' ? value : null;
  const [code, text, variableId, x, y] = value;
  const kind = byCode.get(code);
  if (!kind) {
    log.error(`Found unknown primitive type during deserialization: ${JSON.stringify(value)}`);
    return null;
  }
  const {variableType} = kind;
  const field: BlockField =
    variableType === undefined
      ? {name: kind.field, value: text}
      : {name: kind.field, value: text, id: variableId, variableType};
  const id = storedId ?? randomId();
  const block: BlockRecord = {
    id,
    opcode: kind.opcode,
    next: null,
    parent,
    shadow,
    inputs: {},
    fields: {[kind.field]: field},
    topLevel: false
  };
  if (mayStandAlone(value as Primitive) && value.length > 3) Object.assign(block, {topLevel: true, x, y});
  blocks[id] = block;
  return id;
}
