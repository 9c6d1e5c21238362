import {pageText} from '../../../ui/locales/page-text';

interface Named {
  name: string;
}
interface Item extends Named {
  key?: string;
  costumes?: Named[];
  sounds?: Named[];
}

/** "Sun Hat" and the costume "sun-hat" share a text; "bird-a" and "Letter A" keep their ends. */
export function libraryName(name: string): string {
  const [, base, end = ''] = /^(.+?)([- ][a-z])?$/i.exec(name)!;
  return pageText({id: `vn.libraryNames.${base.toLowerCase().replaceAll(' ', '-')}`, defaultMessage: base}) + end;
}

const rename = <T extends Named>(record: T): T => ({...record, name: libraryName(record.name)});

/** The item as the user will find it in the library and in the project. */
export const inPageLanguage = <T extends Item>(item: T): T & {key: string} => ({
  ...rename(item),
  key: item.name,
  ...(item.costumes && {costumes: item.costumes.map(rename)}),
  ...(item.sounds && {sounds: item.sounds.map(rename)})
});
