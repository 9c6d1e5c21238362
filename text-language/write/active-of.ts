import type {InputArray, InputValue} from '../../serialization/sb3/format';

/** What an input holds; the value under it where a damaged project lost the one above. */
export function activeOf(input: InputArray): InputValue {
  return input[1] ?? input[2] ?? null;
}
