import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {toWebUrl} from '../../platform/desktop-runtime';
import {addresses} from '../addresses';

/** What the application is installed with: the built main process, pages and offline data, side by side. */
export const applicationFolder: string =
  process.env.OVELT_APPLICATION_FOLDER ?? fileURLToPath(new URL('..', import.meta.url));

/** One scheme serves one folder. */
export interface Metadata {
  scheme: string;
  root: string;
  /** Another folder with files that the first one lacks. */
  moreFiles?: string;
  /** Every file is stored compressed, under its name and ".br". */
  brotli?: boolean;
  /** The editor's pages may show it in a frame. */
  embeddable?: boolean;
  directoryIndex?: string;
  defaultExtension?: string;
  csp?: string;
  /** Pages that hold addresses of the settings and the current language by name. */
  fillsIn?: boolean;
  /** The site that this folder is a copy of. Empty: there is none. */
  remoteFallback?: string;
}

const INLINE_ONLY = "default-src 'none'; style-src 'unsafe-inline'; script-src 'unsafe-inline'";
const GALLERY =
  "default-src 'none'; img-src 'self' data:; style-src 'unsafe-inline'; script-src 'self' 'unsafe-inline'";

/** The extension galleries: from their sites, the request filter, the redirects and the schemes all follow. */
export const galleries = [
  {scheme: 'zp-extensions', folder: 'dist-extensions', origin: addresses.zepharionGallery},
  {scheme: 'ov-extensions', folder: 'dist-ovelt-extensions', origin: addresses.oveltGallery},
  // The site holds more than its gallery, the offline copy does not.
  {scheme: 'xq-extensions', folder: 'dist-quenby-extensions', origin: addresses.quenbySite, stripPrefix: '/extensions'},
  {scheme: 'vn-extensions', folder: 'dist-vn-extensions', origin: addresses.pelmoraGallery},
  {scheme: 'wq-extensions', folder: 'dist-wq-extensions', origin: addresses.wexmoorGallery}
];

/** Servers whose assets may also lie in the offline library. */
export const assetOrigins: string[] = [
  addresses.scratchAssets,
  addresses.scratchAssetMirror,
  addresses.ownAssetMirror
].filter(Boolean);

/** The only web requests that a window is asked about. */
export const INTERCEPTED_URL_PATTERNS: string[] = [
  ...galleries.map(g => g.origin).filter(Boolean),
  ...assetOrigins
].map(origin => `${origin}/*`);

const rows: Array<Omit<Metadata, 'scheme' | 'root'> & {scheme: string; folder: string}> = [
  {
    scheme: 'zp-editor',
    folder: 'editor',
    moreFiles: join(applicationFolder, 'src-renderer/editor'),
    embeddable: true,
    fillsIn: true
  },
  {scheme: 'zp-privacy', folder: 'src-renderer/privacy', fillsIn: true, embeddable: true, csp: INLINE_ONLY},
  {scheme: 'zp-about', folder: 'src-renderer/about', fillsIn: true, embeddable: true, csp: INLINE_ONLY},
  {
    scheme: 'zp-packager',
    folder: 'packager',
    moreFiles: join(applicationFolder, 'src-renderer/packager'),
    embeddable: true
  },
  // Apart from the packager, whose stored settings are not for the projects that it shows.
  {scheme: 'zp-packager-preview', folder: 'src-renderer/packager-preview'},
  {scheme: 'zp-library', folder: 'dist-library-files', brotli: true, csp: "default-src 'none';"},
  ...galleries.map(({scheme, folder, origin, stripPrefix}) => ({
    scheme,
    folder,
    brotli: true,
    embeddable: true,
    directoryIndex: 'index.html',
    defaultExtension: '.html',
    csp: GALLERY,
    remoteFallback: origin && origin + (stripPrefix ?? '')
  })),
  {
    scheme: 'zp-update',
    folder: 'src-renderer/update',
    csp: `${INLINE_ONLY}; connect-src ${addresses.desktopSite || "'none'"}`
  },
  {scheme: 'zp-security-prompt', folder: 'src-renderer/security-prompt', csp: `${INLINE_ONLY};`},
  {scheme: 'zp-file-access', folder: 'src-renderer/file-access', csp: INLINE_ONLY},
  // The origin that holds what versions before data version 3 stored.
  {
    scheme: 'zp-legacy',
    folder: 'src-renderer/migrate',
    csp: `${INLINE_ONLY}; frame-src ${toWebUrl('zp-editor://.')} ${toWebUrl('zp-packager://.')}`
  }
];

export const FILE_SCHEMES: ReadonlyMap<string, Metadata> = new Map(
  rows.map(({folder, ...row}) => [row.scheme, {...row, root: join(applicationFolder, folder)}])
);

export const MIME_TYPES: Readonly<Record<string, string>> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.map': 'application/json',
  '.txt': 'text/plain',
  '.json': 'application/json',
  '.wav': 'audio/wav',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.cur': 'image/x-icon',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.ogg': 'audio/ogg',
  '.ttf': 'font/ttf',
  '.otf': 'font/otf',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
  '.hex': 'application/octet-stream',
  '.zip': 'application/zip',
  '.xml': 'text/xml',
  '.md': 'text/markdown',
  // What our own build adds.
  '.css': 'text/css',
  '.wasm': 'application/wasm',
  '.webp': 'image/webp',
  '.jpeg': 'image/jpeg'
};
