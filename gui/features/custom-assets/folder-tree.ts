import {getFolder, type CustomAsset} from '../../../project/custom-asset-manager';

export interface Folder {
  name: string;
  path: string;
  folders: Map<string, Folder>;
  files: CustomAsset[];
}

export const fileNameOf = (path: string): string => path.slice(path.lastIndexOf('/') + 1);
export const joinPath = (folder: string, name: string): string => (folder ? `${folder}/${name}` : name);

const makeFolder = (path: string): Folder => ({name: fileNameOf(path), path, folders: new Map(), files: []});

/** Files as their names put them into folders, with further folders that have none yet. */
export function buildFolderTree(assets: readonly CustomAsset[], empty: readonly string[]): Folder {
  const root = makeFolder('');
  const find = (path: string): Folder => {
    let folder = root;
    for (const name of path ? path.split('/') : []) {
      const inner = folder.folders.get(name) ?? makeFolder(joinPath(folder.path, name));
      folder.folders.set(name, inner);
      folder = inner;
    }
    return folder;
  };
  for (const asset of assets) find(getFolder(asset.name)).files.push(asset);
  for (const path of empty) find(path);
  return root;
}

/** "2" comes before "10". */
const byName = new Intl.Collator(undefined, {numeric: true}).compare;

export const sortedFolders = (folder: Folder): Folder[] =>
  [...folder.folders.values()].sort((a, b) => byName(a.name, b.name));
export const sortedFiles = (folder: Folder): CustomAsset[] =>
  [...folder.files].sort((a, b) => byName(fileNameOf(a.name), fileNameOf(b.name)));

/** The format of a file goes by its ending; one that only begins with a dot has none. */
export function formatOf(fileName: string): string {
  const dot = fileName.lastIndexOf('.');
  return dot > 0 && dot < fileName.length - 1 ? fileName.slice(dot + 1).toLowerCase() : 'bin';
}
