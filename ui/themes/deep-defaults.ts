type Plain = Record<string, any>;

const isPlain = (value: unknown): value is Plain =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Fills the target's gaps from the sources, the earliest first, also inside nested records. Sources stay untouched. */
export function deepDefaults(target: Plain, ...sources: Plain[]): Plain {
  for (const source of sources) {
    for (const [key, value] of Object.entries(source)) {
      if (!Object.hasOwn(target, key)) target[key] = isPlain(value) ? deepDefaults({}, value) : value;
      else if (isPlain(target[key]) && isPlain(value)) deepDefaults(target[key], value);
    }
  }
  return target;
}
