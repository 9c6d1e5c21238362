/*
 * Finds extension entries in the text of a gallery. parseGalleryDocument tries the cheapest form
 * first: the text as JSON, then JSON blocks inside a page, then links to scripts. For links it
 * makes up a name and slug from the file name and lets the surrounding card override them. It
 * throws one of the galleryProblems when nothing is found. The helpers for links, cards and names
 * are exported for use by other readers of pages.
 */
import {defineMessages} from 'react-intl';
import {addresses} from '../../../../ui/desktop/brand';
import {unknownPicture} from '../../../base/extension-catalogue/catalogue';
import {resolveAddress} from './read-entry';

/** As the gallery's document or page has it: nobody has checked the fields. */
export type RawEntry = Record<string, any>;

/** What a reader's error says, so that the user can read it in another language. */
export const galleryProblems = defineMessages({
  noGallery: {
    id: 'zp.customExtensionGallery.noGallery',
    defaultMessage: 'The gallery does not contain valid JSON metadata or an HTML page.'
  },
  noLinks: {
    id: 'zp.customExtensionGallery.noLinks',
    defaultMessage: 'Could not find any extension links in the page.'
  },
  noExtensions: {
    id: 'zp.customExtensionGallery.noExtensions',
    defaultMessage: 'Could not find any extensions in the page or its resources.'
  },
  unreadableFile: {id: 'zp.customExtensionGallery.unreadableFile', defaultMessage: 'Failed to read file'}
});
/**
 * The error carries the default English message, so whoever shows it can find the matching entry
 * of galleryProblems by that text.
 */
export const galleryError = (problem: keyof typeof galleryProblems): Error =>
  new Error(galleryProblems[problem].defaultMessage);

/** In these parts of an address's query there may be the address of a script. */
const scriptKeys = ['extension', 'ext', 'url', 'src', 'js', 'file'];
/** What a website itself is made of lies here, or has such a name. */
const ownFolders = ['/static/', '/assets/', '/build/', '/dist/', '/vendor/', '/js/', '/scripts/', '/public/'];
/**
 * Compared with a path that isBundleScript has already put in lower case, which is why the pattern
 * needs no flag for case.
 */
const ownNames = /^(main|app|index|bundle|vendor|runtime|chunk)/;
/**
 * The order decides: the first selector that finds an ancestor wins, even if a later one would
 * find a closer element.
 */
const cardSelectors = [
  '.extension',
  '.ext-card',
  '.extensions .card',
  '[class*="extension-card"]',
  '[class*="extension "]',
  '[class*=" ext-"]',
  'article',
  '.card'
];

export const defaultIcon = addresses.oveltGallery ? `${addresses.oveltGallery}/images/unknown.svg` : unknownPicture;

/**
 * Looks at the first character that is not a space, nothing more. Broken JSON passes too, and
 * findExtensions then gives null for it.
 */
export const looksLikeJson = (text: string): boolean => /^\s*[{[]/.test(text);
export const looksLikePage = (text: string): boolean => /<!doctype html|<html[\s>]/i.test(text);

/** Throws when there are no extensions in it. */
export function parseGalleryDocument(text: string, base: string): RawEntry[] {
  const listed = looksLikeJson(text) && findExtensions(text);
  if (listed) return listed;
  if (!looksLikePage(text)) throw galleryError('noGallery');
  // The parsed page is inert: its scripts do not run. Its own notion of a base address would be
  // the editor's, so links are read as attributes and resolved against base.
  const page = new DOMParser().parseFromString(text, 'text/html');
  // A block that is not JSON, or holds no list, is passed over and the next one is tried.
  for (const script of page.querySelectorAll('script[type="application/json"]')) {
    const embedded = findExtensions(script.textContent);
    if (embedded) return embedded;
  }
  const links = findScriptLinks(page, base);
  if (links.size === 0) throw galleryError('noLinks');
  return [...links].map(([extensionURL, element]) => {
    // The slug is cut from the path, so a query after the file name does not end up in it.
    const slug = lastSegment(new URL(extensionURL).pathname).replace(/\.js$/i, '');
    const entry: RawEntry = {name: prettifyFileName(slug), slug, extensionURL, iconURL: defaultIcon};
    const card = cardSelectors.map(selector => element.closest(selector)).find(Boolean);
    // Fields the card lacks are removed first, otherwise their undefined values would wipe out the
    // name and icon made above.
    const shown = card ? Object.entries(readExtensionCard(card, base)).filter(([, value]) => value) : [];
    return {...entry, ...Object.fromEntries(shown)};
  });
}

function findExtensions(json: string): RawEntry[] | null {
  try {
    const value = JSON.parse(json);
    // The list may be the document itself or its extensions field. An empty list counts as none,
    // so an empty gallery ends in an error.
    return [value, value?.extensions].find(list => Array.isArray(list) && list.length > 0) ?? null;
  } catch {
    return null;
  }
}

/** Script addresses, each with the first element that names it. */
function findScriptLinks(page: Document, base: string): Map<string, Element> {
  const links = new Map<string, Element>();
  // The first element that names an address is kept. If a bare link comes before a card with the
  // same script, the card is not used and the name comes from the file: arms.js becomes Arms.
  const add = (url: string | null, element: Element): void => {
    if (url && !links.has(url)) links.set(url, element);
  };
  for (const element of page.querySelectorAll('a[href], [data-copy]')) {
    add(toExtensionScriptURL(element.getAttribute('href') || element.getAttribute('data-copy'), base), element);
  }
  // Script tags also load the website's own code, so they are filtered here; links above are taken
  // as they are.
  for (const script of page.querySelectorAll('script[src]')) {
    const url = toExtensionScriptURL(script.getAttribute('src'), base);
    if (url && !isBundleScript(url)) add(url, script);
  }
  return links;
}

/** The script that a link leads to, or names in its query. */
export function toExtensionScriptURL(value: string | null, base: string): string | null {
  const url = resolveAddress(value?.trim(), base);
  if (!url) return null;
  const {pathname, searchParams} = new URL(url);
  // The path is tested without the query, so arm.js?v=2 counts as a script and keeps its query in
  // the result.
  if (pathname.endsWith('.js')) return url;
  // The order of scriptKeys decides, not that of the query. For /editor?url=arms.js the result is
  // arms.js, resolved against the gallery and not against the link.
  const named = scriptKeys.map(key => searchParams.get(key)?.trim()).find(text => text?.endsWith('.js'));
  return resolveAddress(named, base) ?? null;
}

/** Whether a script belongs to the website that shows the gallery. */
export function isBundleScript(url: string): boolean {
  if (!URL.canParse(url)) return false;
  const path = new URL(url).pathname.toLowerCase();
  return ownFolders.some(folder => path.startsWith(folder)) || ownNames.test(lastSegment(path));
}

export function readExtensionCard(card: Element, base: string) {
  // Runs of spaces and line breaks become one space, and an empty text becomes undefined so that
  // the caller keeps its own value. Among several selectors the first match in the page wins, not
  // the first in the list.
  const read = (selector: string): string | undefined =>
    card.querySelector(selector)?.textContent?.replace(/\s+/g, ' ').trim() || undefined;
  return {
    name: read('h1, h2, h3, [class*="title"], [class*="name"]'),
    description: read('p, [class*="desc"]'),
    iconURL: resolveAddress(card.querySelector('img')?.getAttribute('src'), base)
  };
}

/**
 * Without a slash lastIndexOf gives -1, so the slice starts at 0 and the whole text is returned.
 */
export const lastSegment = (path: string): string => path.slice(path.lastIndexOf('/') + 1);

/** "my-coolExtension.js" is My Cool Extension. */
export const prettifyFileName = (name: string): string =>
  name
    .replace(/\.js$/i, '')
    .split(/[-_\s]+/)
    .filter(Boolean)
    .map(part => part.replace(/([a-z\d])([A-Z])/g, '$1 $2').replace(/^./, first => first.toUpperCase()))
    .join(' ');
