import {isFolder, type Place} from '../../../../panes/asset-list/places';
import {splitName} from '../../tile-folders';

/**
 * Folders whose name matches, with what they show, and every item whose own name does, also out of closed folders.
 * `places` is the list without the search.
 */
export function findPlaces(names: readonly string[], query: string, places: readonly Place[]): Place[] {
  const matches = (text: string): boolean => text.toLowerCase().includes(query);
  const folders = new Set(places.flatMap(place => (isFolder(place) && matches(place.folder) ? place.folder : [])));
  const shown = places.filter(({folder}) => folder !== undefined && folders.has(folder));
  // Without folders a name is all that there is.
  const hasFolders = places.some(isFolder);
  const found = names.flatMap((name, index) => {
    const {folder, label} = hasFolders ? splitName(name) : {label: name, folder: undefined};
    return (folder === undefined || !folders.has(folder)) && matches(label) ? {index, label} : [];
  });
  return [...shown, ...found];
}
