import {mkdtempSync, rmSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {chromium, type Browser, type BrowserServer, type Page} from 'playwright-core';
import {createServer, type ViteDevServer} from 'vite';
import {findBrowser} from '../platform/desktop-runtime/find-browser';

const root = fileURLToPath(new URL('..', import.meta.url));

const LAUNCH = {
  executablePath: findBrowser(),
  args: [
    '--enable-unsafe-swiftshader',
    '--autoplay-policy=no-user-gesture-required',
    '--use-fake-device-for-media-stream',
    '--use-fake-ui-for-media-stream',
    '--js-flags=--expose-gc',
    '--enable-precise-memory-info',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync'
  ]
};

/** What test files share: starting a browser and preparing the packages takes longer than most of them. */
interface Shared {
  browser: string;
  modules: string;
}
const readShared = (): Shared | null => JSON.parse(process.env.OVELT_SHARED_BROWSER ?? 'null');

/** Vitest calls this once for a run, and in the end what it answers. */
export default async function shareBrowser(): Promise<(() => Promise<void>) | undefined> {
  if (readShared()) return undefined;
  const server: BrowserServer = await chromium.launchServer(LAUNCH);
  const modules = await startModuleServer();
  process.env.OVELT_SHARED_BROWSER = JSON.stringify({browser: server.wsEndpoint(), modules: urlOf(modules)});
  return async () => {
    delete process.env.OVELT_SHARED_BROWSER;
    await server.close();
    await stopModuleServer(modules);
  };
}

/** A headless browser. Each page of `newPage` has a profile of its own. */
export function openBrowser(): Promise<Browser> {
  const shared = readShared();
  return shared ? chromium.connect(shared.browser) : chromium.launch(LAUNCH);
}

/** A headless browser, and a server for the repository's modules. */
export interface BrowserBench {
  readonly browser: Browser;
  /** Address of the module server; its pages are a secure context. */
  readonly url: string;
  /**
   * Opens a blank page and loads a module of the repository into it. What the module exports is then found in the
   * page as `window.bench`, for use in `page.evaluate`.
   */
  open(module: string, size?: {width: number; height: number}): Promise<Page>;
  close(): Promise<void>;
}

export async function startBrowserBench(): Promise<BrowserBench> {
  const browser = await openBrowser();
  const own = readShared() ? null : await startModuleServer();
  const url = own ? urlOf(own) : readShared()!.modules;
  return {
    browser,
    url,
    async open(module, size = {width: 1280, height: 800}) {
      const page = await browser.newPage({viewport: size});
      page.on('pageerror', error => console.error('page error:', error));
      await page.goto(`${url}__bench?module=${encodeURIComponent(module)}`);
      await page.waitForFunction(() => 'bench' in window || 'benchError' in window, undefined, {timeout: 90_000});
      const error = await page.evaluate(() => (window as {benchError?: string}).benchError);
      if (error) throw new Error(error);
      return page;
    },
    async close() {
      await browser.close();
      if (own) await stopModuleServer(own);
    }
  };
}

const urlOf = ({httpServer}: ViteDevServer): string =>
  `http://localhost:${(httpServer!.address() as {port: number}).port}/`;

async function stopModuleServer(server: ViteDevServer): Promise<void> {
  await server.close();
  rmSync(server.config.cacheDir, {recursive: true, force: true, maxRetries: 5});
}

async function startModuleServer(): Promise<ViteDevServer> {
  const server = await createServer({
    root,
    configFile: `${root}/vite.config.ts`,
    base: '/',
    // A folder of its own: two servers that share one would throw away each other's prepared packages.
    cacheDir: mkdtempSync(join(tmpdir(), 'ovelt-modules-')),
    server: {port: 0, strictPort: false, host: 'localhost', hmr: false, watch: null},
    appType: 'custom',
    logLevel: 'error',
    plugins: [
      {
        name: 'bench-page',
        configureServer(s) {
          s.middlewares.use('/__bench', (request, response) => {
            const module = new URL(request.url ?? '', 'http://x').searchParams.get('module') ?? '';
            response.setHeader('content-type', 'text/html');
            response.end(`<!doctype html><meta charset="utf-8"><body><script type="module">
            import('/' + ${JSON.stringify(module)}).then(m => { window.bench = m; }, e => { window.benchError = String(e && e.stack || e); });
          </script>`);
          });
        }
      }
    ]
  });
  await server.listen();
  return server;
}
