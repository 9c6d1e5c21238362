import {galleries} from './scheme-table';

interface ExtensionLibraryRule {
  scheme: string;
  /** A part of the site's paths that the offline folder does not have. */
  stripPrefix?: string;
}

export const EXTENSION_LIBRARY_ORIGINS: ReadonlyMap<string, ExtensionLibraryRule> = new Map(
  galleries.filter(g => g.origin).map(({origin, scheme, stripPrefix}) => [origin, {scheme, stripPrefix}])
);

/** The offline address of a gallery's page, script or image. */
export function getExtensionLibraryRedirect(
  url: string,
  origins: ReadonlyMap<string, ExtensionLibraryRule> = EXTENSION_LIBRARY_ORIGINS
): string | undefined {
  if (!URL.canParse(url)) return undefined;
  const {origin, pathname} = new URL(url);
  const rule = origins.get(origin);
  if (!rule) return undefined;
  const {stripPrefix = ''} = rule;
  const path = pathname.startsWith(stripPrefix) ? pathname.slice(stripPrefix.length) : pathname;
  return `${rule.scheme}://.${path.startsWith('/') ? '' : '/'}${path}`;
}
