import {looksLikeJson, looksLikePage, parseGalleryDocument, type RawEntry} from './parse-gallery-document';
import {scrapeGalleryPage, type FetchFunction} from './scrape-gallery-page';

const DEFAULT_TIMEOUT = 10_000;

/** Reads the gallery at an address: a JSON document, or a page of the web that shows extensions. */
export async function fetchGalleryItems(
  url: string,
  {fetchFn = fetch, timeout = DEFAULT_TIMEOUT}: {fetchFn?: FetchFunction; timeout?: number} = {}
): Promise<RawEntry[]> {
  const response = await fetchFn(url, {signal: AbortSignal.timeout(timeout)});
  if (!response.ok) throw new Error(`HTTP status ${response.status}`);
  const text = await response.text();
  const base = response.url || url;
  if (looksLikeJson(text) || !looksLikePage(text)) return parseGalleryDocument(text, base);
  try {
    return parseGalleryDocument(text, base);
  } catch {
    return scrapeGalleryPage(text, base, fetchFn, timeout);
  }
}
