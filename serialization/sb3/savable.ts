/**
 * A value of a project as JSON can carry it. Numbers that JSON has no word for become text, which reads back as the
 * number.
 */
export function toSavable(value: unknown, parents: readonly unknown[] = []): unknown {
  switch (typeof value) {
    case 'string':
    case 'boolean':
      return value;
    case 'number':
      return Number.isFinite(value) ? value : String(value);
    case 'object':
      break;
    default:
      return value === undefined ? null : String(value);
  }
  if (value === null) return null;
  // A list that holds itself has no end.
  if (parents.includes(value) || parents.length > 100) return String(value);
  const within = [...parents, value];
  if (Array.isArray(value)) return value.map(item => toSavable(item, within));
  try {
    const {toJSON} = value as {toJSON?: unknown};
    if (typeof toJSON === 'function') return toSavable(toJSON.call(value), within);
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, toSavable(member, within)]));
  } catch {
    // No object of an extension keeps a project from being saved.
    return Object.prototype.toString.call(value);
  }
}

/** The list itself when every item is plain already, which spares a copy of long lists. */
export function savableList(items: unknown): unknown[] {
  if (!Array.isArray(items)) return [];
  const isPlain = (item: unknown): boolean =>
    typeof item === 'string' || typeof item === 'boolean' || (typeof item === 'number' && Number.isFinite(item));
  return items.every(isPlain) ? items : items.map(item => toSavable(item));
}

export function finite(value: unknown, fallback = 0): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : fallback;
}
