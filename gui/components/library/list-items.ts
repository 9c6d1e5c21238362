import type {Tag} from './tags';

/** What all items of libraries have. */
export interface Listed { name: string; key?: string; tags: readonly string[]; description?: string }

/** What the item is known by in every language. */
export const keyOf = ({key, name}: Listed): string => key ?? name;

/**
 * The items to show, favourites first. Without a search the whole list follows them, after a divider, which is null.
 */
export function findItems<T extends Listed>(data: readonly T[], favorites: readonly unknown[], tag: Tag, query: string):
  Array<T | null> {
  const isFavorite = (item: T): boolean => favorites.includes(keyOf(item));
  const first = data.filter(isFavorite);
  if (tag === 'all' && !query) return first.length ? [...first, null, ...data] : [...data];
  const wanted = query.toLowerCase();
  return [...first, ...data.filter(item => !isFavorite(item))].filter(({name, key = '', tags, description = ''}) =>
    (tag === 'all' || tags.some(own => own.toLowerCase() === tag)) &&
    [...tags, name, key, description].join('\n').toLowerCase().includes(wanted));
}
