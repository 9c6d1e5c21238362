import type {Tag} from './tags';

/** What all items of libraries have. */
export interface Listed {
  name: string;
  /** The same in every language; the name when absent. */
  key?: string;
  tags: readonly string[];
  description?: string;
}

export const keyOf = ({name, key = name}: Listed): string => key;

/**
 * The items to show, favourites first. Without a search the whole list follows them, after a divider, which is null.
 * `labelOf` gives tags in the user's language.
 */
export function findItems<T extends Listed>(
  data: readonly T[],
  favorites: readonly unknown[],
  tag: Tag,
  query: string,
  labelOf = (own: string): string => own
): Array<T | null> {
  const isFavorite = (item: T): boolean => favorites.includes(keyOf(item));
  const first = data.filter(isFavorite);
  if (tag === 'all' && !query) return first.length ? [...first, null, ...data] : [...data];
  const wanted = query.toLowerCase();
  return [...first, ...data.filter(item => !isFavorite(item))].filter(
    item =>
      (tag === 'all' || item.tags.some(own => own.toLowerCase() === tag)) &&
      [...item.tags, ...item.tags.map(labelOf), item.name, keyOf(item), item.description ?? '']
        .join('\n')
        .toLowerCase()
        .includes(wanted)
  );
}
