/*
 * Serves the built editor from disk on a local port and opens it in a browser for tests.
 * `startBuiltPage` starts the server, then the browser, and returns one object for both; its pages
 * get their files by way of `readServed`. Whoever starts it has to call `close`, or both go on
 * running.
 */
import {readFile} from 'node:fs/promises';
import {createServer} from 'node:http';
import type {AddressInfo} from 'node:net';
import {basename, extname, join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {brotliDecompressSync} from 'node:zlib';
import type {Browser, BrowserContextOptions, Page} from 'playwright-core';
import {openBrowser} from '../../testing/browser';

const built = fileURLToPath(new URL('../../dist/editor', import.meta.url));
const library = fileURLToPath(new URL('../../dist/dist-library-files', import.meta.url));
const types: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm'
};

export interface OpenOptions extends BrowserContextOptions {
  /** Of the page address, with its question mark. */
  query?: string;
  /** Runs before the page's own scripts. */
  before?: (() => void) | {content: string};
}

/** The editor's built page, as a plain browser shows it. */
export interface BuiltPage {
  readonly browser: Browser;
  readonly url: string;
  /** Resolves when the default project is shown. */
  open(options?: OpenOptions): Promise<Page>;
  close(): Promise<void>;
}

/**
 * Library files lie compressed in one flat folder: `/library/a/b.svg` is read from `b.svg.br` and
 * unpacked here, so the browser gets plain bytes.
 */
const readServed = async (path: string): Promise<Buffer> =>
  path.startsWith('/library/')
    ? brotliDecompressSync(await readFile(join(library, `${basename(path)}.br`)))
    : readFile(join(built, path));

export async function startBuiltPage(): Promise<BuiltPage> {
  const server = createServer(async (request, response) => {
    const path = new URL(request.url!, 'http://x').pathname;
    // A file that cannot be read becomes null and so a 404. An empty file is still a Buffer, which
    // is truthy, and gets 200.
    const body = await readServed(path).catch(() => null);
    const type = types[extname(path)] ?? 'application/octet-stream';
    response.writeHead(body ? 200 : 404, {'content-type': type}).end(body);
  });
  // Port 0 lets the system pick a free one, so the address can be read only after listening has
  // begun.
  await new Promise<void>(resolve => server.listen(0, 'localhost', resolve));
  const url = `http://localhost:${(server.address() as AddressInfo).port}/gui/gui.html`;
  const browser = await openBrowser();
  return {
    browser,
    url,
    async open({query = '', before, ...options} = {}) {
      const page = await browser.newPage({viewport: {width: 1280, height: 800}, ...options});
      // This has to be registered before `goto`, or the page's own scripts would run first.
      if (before) await page.addInitScript(before);
      await page.goto(url + query);
      await page.waitForFunction(() =>
        window.ReduxStore?.getState().scratchGui.projectState.loadingState.startsWith('SHOWING')
      );
      return page;
    },
    async close() {
      await browser.close();
      server.close();
    }
  };
}
