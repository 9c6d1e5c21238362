/*
 * Holds the page's extension galleries in one state record and tells listeners after each change.
 * loadGallerySources reads the known galleries side by side and publishes as they answer; for each
 * one readSource tries the site, the application's copy and the stored document in turn. Galleries
 * of the user are added by address, loaded by id and kept in memory. Loads overlap, so results are
 * checked before they are published: a run number guards the known galleries, the identity of the
 * source record guards the custom ones.
 */
import {Listeners} from '../../../../common/listeners';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {getLocalStorageItem, setLocalStorageItem} from '../../../../ui/preferences/local-storage';
import {unknownPicture, type ExtensionLibraryItem} from '../../../base/extension-catalogue/catalogue';
import {markExtensionTrusted} from '../security/trust';
import {fetchGalleryItems} from './custom-gallery-reader';
import {GALLERY_SOURCES, siteOf, type GallerySource} from './gallery-sources';
import {creditsOf, entriesOf, firstText, resolveAddress, textOf, translationsOf, webAddressOf} from './read-entry';

export type GalleryStatus = 'loading' | 'loaded' | 'error';
/**
 * With unsandboxed set, the script addresses of the gallery are passed to markExtensionTrusted
 * once it has loaded.
 */
export interface CustomGallery {
  name: string;
  url: string;
  unsandboxed: boolean;
}
export interface CustomGallerySource extends CustomGallery {
  id: string;
}

export interface GalleryState {
  /** Null until somebody asks for it. */
  gallery: ExtensionLibraryItem[] | null;
  /** By the name of a source or the id of a custom gallery. */
  sourceStatuses: Record<string, GalleryStatus>;
  /**
   * A changed source gets a new record instead of being edited, because loadCustomGallery compares
   * records by identity.
   */
  customSources: CustomGallerySource[];
}

const TIME_LIMIT = 10_000;

let state: GalleryState = {gallery: null, sourceStatuses: {}, customSources: []};
/**
 * Counts up and is not lowered on removal, so an id is not given to a second gallery while the
 * page lives.
 */
let lastCustomGallery = 0;
/**
 * Number of the newest loadGallerySources call; older calls compare theirs with it and stop
 * publishing.
 */
let lastRun = 0;
const listeners = new Listeners();

/** The page's galleries; another record after every change. */
export const getGalleryState = (): GalleryState => state;

export const subscribeGalleryState = listeners.subscribe;

/**
 * The state is replaced before the listeners are told, so a listener that calls getGalleryState
 * gets the new record.
 */
function publishGalleryState(change: Partial<GalleryState>): void {
  state = {...state, ...change};
  listeners.tell();
}

export async function fetchJSONWithTimeout(address: string): Promise<unknown> {
  // The time limit covers reading the body too, not just the wait for the first answer.
  const response = await fetch(address, {signal: AbortSignal.timeout(TIME_LIMIT)});
  // fetch does not reject on a status such as 404, so it is turned into an error here; readSource
  // relies on that to go on to its next place.
  if (!response.ok) throw new Error(`HTTP status ${response.status}`);
  return response.json();
}

const isCustom = ({source}: ExtensionLibraryItem): boolean => source!.startsWith('custom_');

/** Reads every gallery that there is for this page. The state fills as they answer. */
export async function loadGallerySources(): Promise<void> {
  const run = ++lastRun;
  const found: ExtensionLibraryItem[] = [];
  const statuses: Record<string, GalleryStatus> = {};
  const publish = (): void => {
    if (run !== lastRun) return;
    // Custom items are taken from the state at the moment of publishing, so a gallery that was
    // added during this run is not lost.
    const custom = (state.gallery ?? []).filter(isCustom);
    publishGalleryState({gallery: [...found, ...custom], sourceStatuses: {...state.sourceStatuses, ...statuses}});
  };
  const sources = GALLERY_SOURCES.filter(siteOf);
  for (const {name} of sources) statuses[name] = 'loading';
  // Published before the first wait: the list is no longer null, and items of an earlier run give
  // way until their galleries answer again.
  publish();
  await Promise.all(
    sources.map(async source => {
      // readSource catches failed reads and gives null, so one gallery that is out of reach does
      // not end the loading of the others.
      const items = await readSource(source, siteOf(source)!);
      found.push(...(items ?? []));
      statuses[source.name] = items ? 'loaded' : 'error';
      publish();
    })
  );
}

/** From the site, else from the application's copy of it, else as it was the last time. Null: from nowhere. */
async function readSource(
  {name, copy, list, map}: GallerySource,
  site: string
): Promise<ExtensionLibraryItem[] | null> {
  const key = `zp:extension-gallery-cache:${name}`;
  const read = async (place: string): Promise<ExtensionLibraryItem[]> => {
    const document = await fetchJSONWithTimeout(place + list);
    // Mapped before it is stored, so a document that map rejects does not replace the last good
    // one. Addresses are built from the site even when the list came from the copy.
    const items = map(document, site);
    setLocalStorageItem(key, JSON.stringify(document));
    return items;
  };
  try {
    return await read(site);
  } catch (error) {
    guiLog.warn(`Failed to load ${name} extensions from primary URL:`, error);
  }
  // When siteOf has already chosen the copy as the site, asking it a second time would gain
  // nothing.
  if (window.EditorPreload && site !== copy) {
    try {
      const items = await read(copy);
      if (items.length) return items;
    } catch (error) {
      guiLog.warn(`Failed to load ${name} from local cache:`, error);
    }
  }
  try {
    const items = map(JSON.parse(getLocalStorageItem(key) ?? '{"extensions": []}'), site);
    return items.length ? items : null;
  } catch (error) {
    guiLog.warn(`Failed to parse cached ${name} metadata:`, error);
    return null;
  }
}

const withoutSource = (id: string): ExtensionLibraryItem[] => (state.gallery ?? []).filter(({source}) => source !== id);

export async function loadCustomGallery(id: string): Promise<void> {
  const asked = state.customSources.find(source => source.id === id);
  if (!asked) return;
  // The record itself is compared, not its id: adding the same address again keeps the id but puts
  // a new record in its place, and the older load then drops its result.
  const {name, url, unsandboxed} = asked;
  // It may have been removed, or added again with another choice, while it loaded.
  const isWanted = (): boolean => state.customSources.includes(asked);
  try {
    if (!URL.canParse(url)) throw new Error('Not an address');
    // entriesOf removes what is no record before the counting, so i numbers the remaining entries.
    const items = entriesOf(await fetchGalleryItems(url)).flatMap((entry, i) => readCustomEntry(entry, i, url, id));
    if (!isWanted()) return;
    // Done after the check above, so a gallery removed during its load marks nothing, and before
    // publishing, so listeners find the marks in place.
    if (unsandboxed) for (const {extensionURL} of items) markExtensionTrusted(extensionURL!);
    const sourceStatuses = {...state.sourceStatuses, [id]: 'loaded'} as const;
    // Items from an earlier load of this gallery are taken out first, otherwise loading it again
    // would show them twice.
    publishGalleryState({gallery: [...withoutSource(id), ...items], sourceStatuses});
  } catch (error) {
    if (!isWanted()) return;
    guiLog.warn(`Failed to load custom gallery "${name}":`, error);
    publishGalleryState({sourceStatuses: {...state.sourceStatuses, [id]: 'error'}});
  }
}

function readCustomEntry(entry: Record<string, unknown>, i: number, base: string, id: string): ExtensionLibraryItem[] {
  const resolve = (address: string | undefined): string | undefined => resolveAddress(address, base) ?? address;
  const slug = textOf(entry.slug);
  // The first field that holds a text wins. An entry with just the slug arm loads arm.js, resolved
  // against the gallery's address.
  const script = firstText(entry, 'extensionURL', 'extensionUrl', 'js', 'url') ?? (slug && `${slug}.js`);
  const extensionURL = resolve(script);
  // Nothing could be loaded.
  if (!extensionURL) return [];
  return [
    {
      name: firstText(entry, 'name', 'id', 'slug') ?? `Extension ${i + 1}`,
      nameTranslations: translationsOf(entry.nameTranslations),
      description: firstText(entry, 'description', 'desc'),
      descriptionTranslations: translationsOf(entry.descriptionTranslations),
      extensionId: firstText(entry, 'id', 'slug', 'name') ?? `extension-${i + 1}`,
      extensionURL,
      iconURL: resolve(firstText(entry, 'iconURL', 'icon', 'image', 'banner')) ?? unknownPicture,
      tags: [id],
      source: id,
      credits: creditsOf(entry.credits),
      docsURI: webAddressOf(resolve(textOf(entry.docs)))
    }
  ];
}

/** For as long as the page lives. The same address again changes the gallery that is there. */
export function addCustomGallery(gallery: CustomGallery): void {
  const present = state.customSources.find(({url}) => url === gallery.url);
  const source = {...gallery, id: present?.id ?? `custom_${++lastCustomGallery}`};
  publishGalleryState({
    customSources: present
      ? state.customSources.map(other => (other === present ? source : other))
      : [...state.customSources, source],
    sourceStatuses: {...state.sourceStatuses, [source.id]: 'loading'}
  });
  // Must follow the publishing, because loadCustomGallery looks the source up in the state. It
  // handles its own errors, so nobody waits for it.
  void loadCustomGallery(source.id);
}

export function removeCustomGallery(id: string): void {
  const {[id]: removed, ...sourceStatuses} = state.sourceStatuses;
  // A status is a non-empty text, so a missing one means that the id is unknown.
  if (!removed) return;
  publishGalleryState({
    customSources: state.customSources.filter(source => source.id !== id),
    sourceStatuses,
    gallery: state.gallery && withoutSource(id)
  });
  // This starts a new run: the known galleries are read again, and a run still under way stops
  // publishing.
  void loadGallerySources();
}
