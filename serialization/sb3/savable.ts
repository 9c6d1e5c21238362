/** What has been written of a value. */
interface Walk {
  objects: Set<object>;
  hasCircle: boolean;
  repeats: number;
}
const startWalk = (): Walk => ({objects: new Set(), hasCircle: false, repeats: 0});

/** There are more ways through objects that know each other than could ever be written. */
const MOST_REPEATS = 10_000;

const kindOf = (value: object): string => Object.prototype.toString.call(value);

/**
 * A value of a project as JSON can carry it. Numbers that JSON has no word for become text, which reads back as the
 * number.
 */
export function toSavable(value: unknown, parents: readonly unknown[] = [], before?: Walk): unknown {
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
  const walk = before ?? startWalk();
  // A list that holds itself has no end.
  if (parents.includes(value) || parents.length > 100) {
    walk.hasCircle = true;
    return kindOf(value);
  }
  // Items of a list keep at least what they hold themselves.
  const isRepeated = parents.length > 0 && walk.objects.has(value);
  if (isRepeated && walk.hasCircle && ++walk.repeats > MOST_REPEATS) return kindOf(value);
  walk.objects.add(value);
  const within = [...parents, value];
  if (Array.isArray(value)) return value.map(item => toSavable(item, within, walk));
  try {
    const {toJSON} = value as {toJSON?: unknown};
    if (typeof toJSON === 'function') return toSavable(toJSON.call(value), within, walk);
    return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, toSavable(member, within, walk)]));
  } catch {
    // No object of an extension keeps a project from being saved.
    return kindOf(value);
  }
}

/** The list itself when every item is plain already, which spares a copy of long lists. */
export function savableList(items: unknown): unknown[] {
  if (!Array.isArray(items)) return [];
  const isPlain = (item: unknown): boolean =>
    typeof item === 'string' || typeof item === 'boolean' || (typeof item === 'number' && Number.isFinite(item));
  if (items.every(isPlain)) return items;
  const walk = startWalk();
  return items.map(item => toSavable(item, [], walk));
}

export function finite(value: unknown, fallback = 0): number {
  const number = Number(value);
  return Number.isFinite(number) ? number : fallback;
}
