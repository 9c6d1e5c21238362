import type {Primitive} from '../../serialization/sb3/format';
import {isPrimitive} from '../emit/emit-script';
import type {Slot} from '../project-rest';
import {BOOLEAN, NUMBER, TEXT} from '../slots';
import {isNumberText, quote} from './names';

/**
 * The value of a box, so that it comes back in a box of the same kind. `slot` is what the reader expects there; a box of
 * another kind is written out with its code.
 */
export function boxText([code, value]: Primitive, slot: Slot | typeof BOOLEAN | undefined): string {
  const text = String(value ?? '');
  const usual = slot && slot !== BOOLEAN && 'code' in slot ? slot.code : null;
  const isNumber = isNumberText(text);
  if (hasLoneSurrogate(text)) return JSON.stringify([code, text]);
  if (usual === code) return isNumber ? text : textLiteral(text);
  // Without a usual box, a number is read into a box for numbers and all else into one for text.
  if (usual === null && code === NUMBER && isNumber) return text;
  if (usual === null && code === TEXT) return isNumber ? quote(text) : textLiteral(text);
  return JSON.stringify([code, text]);
}

function textLiteral(text: string): string {
  if (isPlainJSON(text)) return text;
  const isRaw = text.includes('\n') && !/"""|\r|^"|"$/.test(text);
  return isRaw ? `"""${text}"""` : quote(text);
}

/** Whether a text may stand there as JSON: it must come back letter by letter, and as a text. */
function isPlainJSON(text: string): boolean {
  if (!/^[[{]/.test(text) || /\\[bfu]/.test(text)) return false;
  try {
    const value = JSON.parse(text);
    return typeof value === 'object' && JSON.stringify(value) === text && !isPrimitive(value);
  } catch {
    return false;
  }
}

/** Half of a character outside the basic plane. Files of text cannot hold it, but JSON has a form for it. */
export const hasLoneSurrogate = (text: string): boolean => /\p{Surrogate}/u.test(text);
