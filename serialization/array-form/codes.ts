/** Names that the array form stores as numbers. A number or name outside a table counts as the last column says. */
const JSON_TYPES = ['null', 'boolean', 'number', 'string', 'array', 'object'];
const LITERAL_KINDS = ['number', 'positive-number', 'positive-integer', 'integer', 'angle', 'color', 'string'];
const ROTATION_STYLES = ["don't rotate", 'all around', 'left-right'];
const VIDEO_STATES = ['off', 'on', 'on-flipped'];
/** The first literal kind's code in Scratch 3 files; the others follow in order. */
export const FIRST_PRIMITIVE_CODE = 4;

const nameOf =
  (table: readonly string[], fallback: number) =>
  (code: number): string =>
    table[code] ?? table[fallback];
const codeOf =
  (table: readonly string[], fallback: number) =>
  (name: unknown): number => {
    const code = table.indexOf(name as string);
    return code < 0 ? fallback : code;
  };

export const convert_num_to_json_type = nameOf(JSON_TYPES, 5);
export const convert_json_type_to_num = codeOf(JSON_TYPES, 5);
export const convert_num_to_literal_type = nameOf(LITERAL_KINDS, 6);
export const convert_literal_type_to_num = codeOf(LITERAL_KINDS, 6);
export const convert_num_to_rot_style = nameOf(ROTATION_STYLES, 0);
export const convert_rot_style_to_num = codeOf(ROTATION_STYLES, 0);
export const convert_num_to_video_state = nameOf(VIDEO_STATES, 0);
export const convert_video_state_to_num = codeOf(VIDEO_STATES, 0);
