import {toWebUrl} from '../../../platform/desktop-runtime/addresses';
import {tellNotLoaded} from '../dialogs/not-loaded';
import {guiStorage} from '../page-vm';
import {inPageLanguage} from './library-names';

/** `key` is the name that the item has in every language. */
interface LibraryItem {
  name: string;
  key?: string;
  tags: string[];
}
export interface LibraryCostume extends LibraryItem {
  md5ext: string;
  rotationCenterX: number;
  rotationCenterY: number;
  bitmapResolution: number;
}
export interface LibrarySound extends LibraryItem {
  _md5: string;
  format: string;
  rate: number;
  sampleCount: number;
}
/** A whole sprite as project files hold it. */
export interface LibrarySprite extends LibraryItem {
  costumes: any[];
  sounds: any[];
  [member: string]: unknown;
}

/** Where the files of the library are: the application has an address for them, a plain web server a folder. */
export const libraryAddress = (): string =>
  window.EditorPreload ? toWebUrl('zp-library://.') : new URL('../library', location.href).href;

/** After every other source: a project's own files are never looked for here. */
const LAST = -200;
let hasFiles = false;

function offerFiles(): void {
  if (hasFiles) return;
  hasFiles = true;
  guiStorage.addHelper(
    {
      async load(type, assetId, dataFormat) {
        const response = await fetch(`${libraryAddress()}/${assetId}.${dataFormat}`);
        if (!response.ok) return null;
        return guiStorage.createAsset(type, dataFormat, new Uint8Array(await response.arrayBuffer()), assetId);
      }
    },
    LAST
  );
}

/** The first calls answer a promise, later ones the list itself. Of a failure the user is told here. */
function loader<T extends LibraryItem>(load: () => Promise<{default: unknown}>): () => T[] | Promise<T[]> {
  let list: T[] | undefined;
  return () =>
    list?.map(inPageLanguage) ??
    load().then(
      module => {
        offerFiles();
        list = module.default as T[];
        return list.map(inPageLanguage);
      },
      error => {
        tellNotLoaded(error);
        throw error;
      }
    );
}

export const loadSpriteLibraryData = loader<LibrarySprite>(() => import('../../../static/library/sprites.json'));
export const loadCostumeLibraryData = loader<LibraryCostume>(() => import('../../../static/library/costumes.json'));
export const loadBackdropLibraryData = loader<LibraryCostume>(() => import('../../../static/library/backdrops.json'));
export const loadSoundLibraryData = loader<LibrarySound>(() => import('../../../static/library/sounds.json'));

export const pickRandomly = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)];
