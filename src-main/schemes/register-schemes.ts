/*
 * Answers requests to the application's own schemes with files from each scheme's folder. A
 * request's URL is first turned into a checked path and a MIME type, then the file cache supplies
 * the contents, placeholders are filled in where the scheme asks for it, and the headers are built
 * from the scheme's record. Whatever throws along the way ends in one place, as a 400 page that
 * describes the error.
 */
import {extname, join, relative, sep} from 'node:path';
import {toWebUrl, type SchemeService} from '../../platform/desktop-runtime';
import {messageForPage} from '../../common/message-for-page';
import {xmlEscape} from '../../common/xml-escape';
import {addresses} from '../addresses';
import {runtimeVersion} from '../desktop';
import {getLocale} from '../l10n/translate';
import {getDist, getPlatform} from '../platform-facts';
import {build} from '../product';
import {shownAddress} from '../shown-address';
import {getTheme} from '../theme';
import {resolveBrotliData, resolvePlainFileData} from './file-cache';
import {FILE_SCHEMES, MIME_TYPES, type Metadata} from './scheme-table';

type Answer = Awaited<ReturnType<SchemeService['answer']>>;

/** The application's own addresses, for the desktop runtime. */
export const schemeServices: SchemeService[] = [...FILE_SCHEMES.values()].map(record => ({
  name: record.scheme,
  answer: url => answerRequest(record, url)
}));

export async function answerRequest(record: Metadata, url: URL): Promise<Answer> {
  try {
    const {path, type} = resolveRequest(record, url);
    // Both loaders take the path as resolveRequest returns it; the Brotli one adds ".br" itself,
    // so the type still comes from the real extension.
    const stored = await (record.brotli ? resolveBrotliData : resolvePlainFileData)(record, path);
    const body = record.fillsIn && type === 'text/html' ? fillIn(stored) : stored;
    const headers = {...getBaseProtocolHeaders(record), 'content-type': sniffContentType(body, type)};
    return {status: 200, headers, body};
  } catch (error) {
    console.error(`${shownAddress(url.href)}: ${String(error)}`);
    // The later key wins: the scheme's own policy gives way to one that lets the error page load
    // nothing.
    const headers = {
      ...getBaseProtocolHeaders(record),
      'content-type': 'text/html',
      'content-security-policy': "default-src 'none'"
    };
    return {status: 400, headers, body: Buffer.from(createErrorPageHTML(shownAddress(url.href), error))};
  }
}

/** "address:website" stands for that address, "page:locale" and "page:theme" for how the editor looks. */
function fillIn(page: Buffer): Buffer {
  // The pattern lets through just these two kinds, so the lookup by kind cannot miss. Names must
  // be own properties: "page:locale" is replaced, while "page:constructor" stays as written
  // instead of picking up something inherited.
  const facts: Record<string, Readonly<Record<string, string>>> = {
    address: addresses,
    page: {locale: getLocale(), theme: getTheme() ?? ''}
  };
  // Style sheets have the same form: ".if-address:has(…)".
  return Buffer.from(
    page
      .toString('utf8')
      .replace(/\b(address|page):(\w+)/g, (text, kind: string, name: string) =>
        Object.hasOwn(facts[kind], name) ? xmlEscape(facts[kind][name]) : text
      )
  );
}

/** The file that a request means, below the scheme's folder, with "/" between its parts. */
export function resolveRequest(record: Metadata, url: URL): {path: string; type: string} {
  // "/" and "/addons/" count as folders. With a directoryIndex of "index.html" the second becomes
  // "/addons/index.html"; without one it has no extension unless defaultExtension adds it.
  const isFolder = url.pathname === '' || url.pathname.endsWith('/');
  // Everything that could still change where the path leads happens before the check.
  let path = decodeURIComponent(
    url.pathname + (isFolder && record.directoryIndex ? record.directoryIndex : '')
  ).replaceAll('\\', '/');
  if (!extname(path) && record.defaultExtension) path += record.defaultExtension;
  const file = join(record.root, path);
  // The separator is part of the comparison, as otherwise a root of "/app/static" would also admit
  // "/app/static-old/a.js".
  if (!file.startsWith(record.root + sep) || file.includes('\0')) throw new Error('Path traversal blocked');
  const extension = extname(file);
  if (!Object.hasOwn(MIME_TYPES, extension)) throw new Error(`Invalid file extension: ${extension}`);
  // Built from the joined path rather than the requested one, so different spellings of one file
  // share a single key in the file cache.
  return {path: relative(record.root, file).replaceAll(sep, '/'), type: MIME_TYPES[extension]};
}

/** The editor, and the page that moves old data. A page that runs a stranger's game would have its clicks land here. */
const FRAMING = `frame-ancestors ${toWebUrl('zp-editor://.')} ${toWebUrl('zp-legacy://.')}`;

export function getBaseProtocolHeaders({csp, embeddable}: Metadata): Record<string, string> {
  // Missing parts drop out, so the header is left away when neither exists. Embeddable schemes
  // name who may frame them; the others get X-Frame-Options: DENY below.
  const policy = [csp, embeddable && FRAMING].filter(Boolean).join('; ');
  return {
    'x-content-type-options': 'nosniff',
    'access-control-allow-origin': '*',
    'access-control-allow-methods': 'GET, POST, PUT, DELETE, PATCH, OPTIONS',
    'access-control-allow-headers': 'Content-Type, Authorization, X-Requested-With',
    'access-control-max-age': '86400',
    ...(policy && {'content-security-policy': policy}),
    ...(!embeddable && {'x-frame-options': 'DENY'})
  };
}

/** Library assets keep the name that projects know them by, also where a smaller format has taken its place. */
export function sniffContentType(body: Buffer, fallback: string): string {
  // Twelve bytes are what the longest test needs: "RIFF", four bytes of size, then "WEBP".
  if (body.length < 12) return fallback;
  // Latin-1 gives one character per byte, so "\x89" below matches that very byte; UTF-8 decoding
  // would have replaced it.
  const start = body.toString('latin1', 0, 12);
  if (/^RIFF[^]{4}WEBP/.test(start)) return 'image/webp';
  if (start.startsWith('OggS')) return 'audio/ogg';
  if (start.startsWith('fLaC')) return 'audio/flac';
  if (start.startsWith('\x89PNG')) return 'image/png';
  return fallback;
}

/**
 * The URL, the error and the facts are escaped because they land inside HTML and can contain text
 * taken from the request.
 */
function createErrorPageHTML(url: string, error: unknown): string {
  const link = (address: string, text: string): string =>
    address ? `<a href="${xmlEscape(address)}" target="_blank" rel="noreferrer">${text}</a>` : text;
  const facts = [
    `Version ${build.version}`,
    `Chromium ${runtimeVersion()}`,
    `Platform ${getPlatform()} ${process.arch}`,
    `Distribution ${getDist()}`
  ].join(', ');
  // An empty address stays empty instead of becoming a bare "mailto:", and link then shows the
  // text alone.
  const mail = addresses.supportEmail && `mailto:${addresses.supportEmail}`;
  return `<!doctype html>
<html lang="en">
<head>
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <title>Protocol handler error</title>
</head>
<body bgcolor="white" text="black">
  <h1>Protocol handler error</h1>
  <p>If you can see this page, ${link(addresses.issueTracker, 'please open a GitHub issue')} or
    ${link(mail, 'email us')} with all the information below.</p>
  <pre>${xmlEscape(`${(error as Error).name}: ${messageForPage(error)}`)}</pre>
  <pre>URL: ${xmlEscape(url)}</pre>
  <pre>${xmlEscape(facts)}</pre>
</body>
</html>
`;
}
