/*
 * Collects gallery entries from the scripts and JSON files that a page's HTML names. Their
 * addresses are read from the HTML, the texts are fetched side by side, and JSON records are
 * merged ahead of records cut out of scripts, so the first record with a key wins. A few entries
 * are then probed over the network to learn which folder prefix makes their relative paths answer,
 * and that prefix goes to the whole list. A resource that fails adds nothing, but ending with no
 * entries at all is an error.
 */
import {
  defaultIcon,
  galleryError,
  lastSegment,
  parseGalleryDocument,
  prettifyFileName,
  type RawEntry
} from './parse-gallery-document';
import {resolveAddress} from './read-entry';

export type FetchFunction = (url: string, options?: RequestInit) => Promise<Response>;

const LONGEST_PROBE = 5000;
const MOST_RESOURCES = 20;
const PROBED_ENTRIES = 3;
const metadataWords = /metadata|extension|gallery|generated-metadata|versions/i;

/**
 * For pages that a script fills: reads the scripts and JSON files behind the page, and tries out where the gallery's
 * own scripts and pictures lie.
 */
export async function scrapeGalleryPage(
  text: string,
  base: string,
  fetchFn: FetchFunction,
  timeout: number
): Promise<RawEntry[]> {
  const {scripts, documents} = findResources(text, base);
  const [documentTexts, scriptTexts] = await Promise.all(
    [documents, scripts].map(urls => fetchResourceTexts(urls, fetchFn, timeout))
  );
  const entries = new Map<string, RawEntry>();
  const found = [
    ...documentTexts.flatMap(json => {
      // A JSON file that cannot be read as a gallery must not cost the entries of the other files.
      try {
        return parseGalleryDocument(json, base);
      } catch {
        return [];
      }
    }),
    ...scriptTexts.flatMap(extractScriptEntries)
  ];
  for (const entry of found) {
    // Documents come before scripts in `found`, so their record wins when both give the same key.
    // An entry with neither address nor code is dropped.
    const key = entry?.extensionURL || entry?.code;
    if (key && !entries.has(key)) entries.set(key, {...entry});
  }
  if (entries.size === 0) throw galleryError('noExtensions');

  const probed = [...entries.values()].slice(0, PROBED_ENTRIES);
  const findFolder = async (field: string, folder: string): Promise<string> => {
    // Tries `pen.js` as it stands, then `extensions/pen.js`, for up to three entries, and stops at
    // the first address that answers. If none does, paths stay without a prefix.
    for (const {[field]: path} of probed) {
      if (!path) continue;
      for (const prefix of ['', folder]) {
        const url = resolveAddress(prefix + path, base);
        if (url && (await probeURL(url, fetchFn, timeout))) return prefix;
      }
    }
    return '';
  };
  const scriptFolder = await findFolder('code', 'extensions/');
  const pictureFolder = await findFolder('banner', 'images/');
  return [...entries.values()].map(({code, banner, ...entry}) => ({
    ...entry,
    extensionURL: code ? resolveAddress(scriptFolder + code, base) : entry.extensionURL,
    iconURL: (banner ? resolveAddress(pictureFolder + banner, base) : entry.iconURL) || defaultIcon
  }));
}

function findResources(text: string, base: string): {scripts: string[]; documents: string[]} {
  const page = new DOMParser().parseFromString(text, 'text/html');
  // Shared by both calls of `resolveNew`, so an address that is both a script and a preload is
  // fetched once.
  const known = new Set<string>();
  const resolveNew = (values: Iterable<string | null>): string[] =>
    [...values].flatMap(value => {
      const url = resolveAddress(value, base);
      if (!url || known.has(url)) return [];
      known.add(url);
      return [url];
    });
  const read = (selector: string, attribute: string): Array<string | null> =>
    [...page.querySelectorAll(selector)].map(element => element.getAttribute(attribute));
  const scripts = resolveNew([
    ...read('script[src]', 'src'),
    ...read('link[rel="modulepreload"]', 'href'),
    ...read('link[rel="preload"][as="script"]', 'href')
  ]);
  const documents = resolveNew([...text.matchAll(/(["'])([^"'\s]+\.json)\1/gi)].map(([, , path]) => path));
  return {
    scripts: scripts.sort((a, b) => rankOf(a) - rankOf(b)),
    documents: documents.filter(url => metadataWords.test(url))
  };
}

/** Where the data of a generated site usually is comes first. */
function rankOf(url: string): number {
  const text = url.toLowerCase();
  // `/nodes/` in the address gives 0, `/pages/` 1, `/site-data.js` 2; no match gives -1, which
  // becomes 3. The order counts because `fetchResourceTexts` reads just the first 20.
  const rank = [/\/nodes\//, /\/pages\//, /site-data|data\.js$/].findIndex(place => place.test(text));
  return rank < 0 ? 3 : rank;
}

/** Records in a script that name another script. */
export function extractScriptEntries(text: string): RawEntry[] {
  const entries = new Map<string, RawEntry>();
  // Matches innermost braces: of an object that holds another one, the inner one is the record.
  for (const [record] of text.matchAll(/\{[^{}]*\}/g)) {
    // Reads keys without quotes and values in double quotes, as in `{name:"Pen",url:"pen.js"}`.
    const read = (keys: string, value = '[^"]*'): string | undefined =>
      new RegExp(`(?:${keys})\\s*:\\s*"(${value})"`).exec(record)?.[1];
    const code = read('code|url|file|src|extensionURL', '[^"]*\\.js');
    if (!code || entries.has(code)) continue;
    const file = lastSegment(code);
    entries.set(code, {
      name: read('name') ?? prettifyFileName(file),
      description: read('description'),
      slug: file.replace(/\.js$/, ''),
      code,
      banner: read('banner|image|icon|thumbnail')
    });
  }
  return [...entries.values()];
}

export async function probeURL(url: string, fetchFn: FetchFunction, timeout: number): Promise<boolean> {
  try {
    return (await fetchFn(url, {signal: AbortSignal.timeout(Math.min(timeout, LONGEST_PROBE))})).ok;
  } catch {
    return false;
  }
}

/** Of the first ones, those that answer. */
export async function fetchResourceTexts(
  urls: readonly string[],
  fetchFn: FetchFunction,
  timeout: number
): Promise<string[]> {
  const texts = await Promise.all(
    urls.slice(0, MOST_RESOURCES).map(async url => {
      try {
        const response = await fetchFn(url, {signal: AbortSignal.timeout(timeout)});
        // An empty text stands for a failure and is filtered out below; the others keep the order
        // of `urls`.
        return response.ok ? await response.text() : '';
      } catch {
        return '';
      }
    })
  );
  return texts.filter(Boolean);
}
