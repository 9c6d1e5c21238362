import chinese from '../../../static/library/names-zh-cn.json';

const catalogues: Record<string, Record<string, string>> = {'zh-cn': chinese};

interface Named { name: string; key?: string; costumes?: Named[]; sounds?: Named[] }

/** The name in the language. Costumes that belong together end in a letter ("bird-b"), which stays. */
function translate(name: string, names: Record<string, string>): string {
  const plain = name.toLowerCase().replaceAll('-', ' ');
  return names[plain] ?? (names[plain.slice(0, -2)] === undefined ? name : names[plain.slice(0, -2)] + name.slice(-2));
}

/** The items with names that users read; `key` keeps the English one, which is the same in every language. */
export function translateItems<T extends Named>(items: T[], locale: string): T[] {
  const names = Object.hasOwn(catalogues, locale) ? catalogues[locale] : null;
  if (!names) return items;
  const own = (item: Named): Named => ({...item, name: translate(item.name, names)});
  return items.map(item => ({
    ...own(item) as T,
    key: item.name,
    ...item.costumes && {costumes: item.costumes.map(own)},
    ...item.sounds && {sounds: item.sounds.map(own)}
  }));
}
