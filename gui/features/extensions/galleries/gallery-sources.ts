/*
 * Describes the known galleries and turns their documents into items for the library. A row of the
 * table holds the addresses of a gallery and a map function; the loader picks a place with siteOf,
 * fetches the list from there and passes the document to map. Three rows share readList, the other
 * two build their addresses themselves, and all of them take the common fields from describe.
 * Entries that name no script are dropped, and fields of the wrong type count as missing.
 */
import {toWebUrl} from '../../../../platform/desktop-runtime/addresses';
import {addresses} from '../../../../ui/desktop/brand';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {unknownPicture, type ExtensionLibraryItem as Item} from '../../../base/extension-catalogue/catalogue';
import {creditsOf, entriesOf, firstText, textOf, translationsOf, type Entry} from './read-entry';

export interface GallerySource {
  /** Also the tag of its extensions. */
  name: string;
  /** Web address of the gallery. Empty: there is only the copy, if the application has one. */
  site: string;
  /** Web address of the folder that the application serves a copy from. */
  copy: string;
  /** Whether static/galleries has that copy. */
  hasCopy?: boolean;
  /** Path of the list of extensions. */
  list: string;
  /** Reads the list. Throws when it is none. */
  map(document: any, site: string): Item[];
}

const METADATA = '/generated-metadata/extensions-v0.json';
/**
 * Gives the web address under which the content of an application scheme can be fetched.
 */
const copyOf = (scheme: string): string => toWebUrl(`${scheme}://.`);

/** The galleries that the editor knows. */
export const GALLERY_SOURCES: readonly GallerySource[] = [
  {name: 'zp', site: addresses.zepharionGallery, copy: copyOf('zp-extensions'), list: METADATA, map: readList('zp')},
  {
    name: 'pelmora',
    site: addresses.pelmoraGallery,
    copy: copyOf('vn-extensions'),
    list: METADATA,
    // Entries that are not featured are left out.
    map: ({extensions}, site) =>
      listed(extensions)
        .filter(entry => entry.featured)
        .flatMap(entry => {
          // Without a file name the script is named after the extension: A B is loaded from
          // /featured/A B.js.
          const file = textOf(entry.filename) ?? (textOf(entry.name) && `${entry.name as string}.js`);
          const image = textOf(entry.image);
          return file
            ? [
                {
                  ...describe(entry, 'pelmora'),
                  extensionURL: `${site}/featured/${file}`,
                  iconURL: image ? `${site}/${image}` : unknownPicture,
                  samples: addresses.pelmoraSamples
                    ? samplesOf(entry, `${addresses.pelmoraSamples}/samples`)
                    : undefined
                }
              ]
            : [];
        })
  },
  {
    name: 'wexmoor',
    site: addresses.wexmoorGallery,
    copy: copyOf('wq-extensions'),
    list: '/Gallery%20Files/Extension-Keys.json',
    // This gallery may list its entries as a record by id, which listed would reject, so readKeys
    // is used.
    map: ({extensions}, site) =>
      readKeys(extensions)
        .filter(entry => !entry.isDeprecated)
        .flatMap(entry => {
          // creator is a single text. creditsOf skips whatever is not a list, so it is wrapped in
          // one before use, and it counts only when original is no list.
          const [url, banner, creator] = [textOf(entry.url), textOf(entry.banner), textOf(entry.creator)];
          return url
            ? [
                {
                  ...describe(entry, 'wexmoor'),
                  extensionURL: `${site}/extension-code/${url}`,
                  iconURL: banner ? `${site}/extension-thumbs/${banner}` : unknownPicture,
                  credits: creditsOf(entry.by, Array.isArray(entry.original) ? entry.original : creator && [creator])
                }
              ]
            : [];
        })
  },
  {
    name: 'ovelt',
    site: addresses.oveltGallery,
    copy: copyOf('ov-extensions'),
    hasCopy: true,
    list: METADATA,
    map: readList('ovelt')
  },
  {
    name: 'xq',
    site: addresses.quenbySite && `${addresses.quenbySite}/extensions`,
    copy: copyOf('xq-extensions'),
    list: METADATA,
    // The samples of this gallery lie in a folder named s, and one extension is left out by its
    // id.
    map: (document, site) => readList('xq', 's')(document, site).filter(({extensionId}) => extensionId !== 'shangcloud')
  }
];

/** Where the gallery is for this page: its site, else the copy as a site of its own. Null: nowhere. */
export const siteOf = ({site, copy, hasCopy}: GallerySource): string | null =>
  site || (hasCopy && window.EditorPreload ? copy : null);

/**
 * Throws instead of giving an empty list, so that readSource treats a wrong document as a failure
 * and tries the next place.
 */
function listed(extensions: unknown): Entry[] {
  if (!Array.isArray(extensions)) throw new Error('The document has no list of extensions');
  return entriesOf(extensions);
}

/** The form that most galleries share. */
function readList(source: string, sampleFolder = 'samples') {
  // The source and the sample folder are fixed when the table is built; document and site come
  // with each read. The table calls readList above its definition, which works because function
  // declarations are hoisted.
  return ({extensions}: {extensions: unknown}, site: string) =>
    listed(extensions).flatMap((entry): Item[] => {
      // The slug names the script and the page of documentation: clock gives /clock.js and, if
      // docs is set, /clock. An entry without one is skipped.
      const slug = textOf(entry.slug);
      return slug
        ? [
            {
              ...describe(entry, source),
              extensionURL: `${site}/${slug}.js`,
              iconURL: `${site}/${textOf(entry.image) ?? 'images/unknown.svg'}`,
              docsURI: entry.docs ? `${site}/${slug}` : undefined,
              samples: samplesOf(entry, `${site}/${sampleFolder}`)
            }
          ]
        : [];
    });
}

/** A list of entries, or a record of them by id. */
function readKeys(extensions: unknown): Entry[] {
  if (Array.isArray(extensions)) return entriesOf(extensions);
  if (typeof extensions === 'object' && extensions !== null) {
    // The key serves as id and name unless the entry has its own: Keys with the url keys.js
    // becomes a record with id Keys, name Keys and that url. Values that are no records are
    // dropped.
    return Object.entries(extensions).flatMap(([id, entry]) =>
      entriesOf([entry]).map(known => ({id, name: id, ...known}))
    );
  }
  // Unlike listed this does not throw, so readSource takes such an answer from the site as a
  // gallery with no extensions.
  guiLog.warn('[Wexmoors] Invalid extensions format:', extensions);
  return [];
}

/**
 * Callers spread this first and then add or replace fields, as the wexmoor row does with its
 * credits.
 */
function describe(entry: Entry, source: string) {
  // An entry whose name is the number 5 and whose id is odd is shown as odd; with neither the name
  // is empty.
  const name = firstText(entry, 'name', 'id') ?? '';
  return {
    name,
    nameTranslations: translationsOf(entry.nameTranslations),
    description: firstText(entry, 'description', 'desc'),
    descriptionTranslations: translationsOf(entry.descriptionTranslations),
    extensionId: textOf(entry.id) ?? name,
    source,
    tags: [source],
    credits: creditsOf(entry.by, entry.original)
  };
}

/**
 * Keeps the texts of the list and encodes them for the address: Sea Clock opens Sea%20Clock.sb3 in
 * the folder. Without a list there are no samples at all.
 */
function samplesOf({samples}: Entry, folder: string): Item['samples'] {
  if (!Array.isArray(samples)) return undefined;
  return samples
    .filter(textOf)
    .map((name: string) => ({href: `editor?project_url=${folder}/${encodeURIComponent(name)}.sb3`, text: name}));
}
