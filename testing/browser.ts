import {mkdtempSync, rmSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {fileURLToPath} from 'node:url';
import {chromium, type Browser, type Page} from 'playwright-core';
import {createServer, type ViteDevServer} from 'vite';
import {findBrowser} from '../platform/desktop-runtime/find-browser';

const root = fileURLToPath(new URL('..', import.meta.url));

/** One headless browser and one module server for a test file. */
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

export async function startBrowserBench(options: {args?: string[]} = {}): Promise<BrowserBench> {
  const server = await startModuleServer();
  const browser = await chromium.launch({
    executablePath: findBrowser(),
    args: ['--enable-unsafe-swiftshader', '--autoplay-policy=no-user-gesture-required',
      '--disable-background-networking', '--disable-component-update', '--disable-sync', ...(options.args ?? [])]
  });
  const address = server.httpServer!.address() as {port: number};
  const url = `http://localhost:${address.port}/`;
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
      await server.close();
      rmSync(server.config.cacheDir, {recursive: true, force: true, maxRetries: 5});
    }
  };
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
    plugins: [{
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
    }]
  });
  await server.listen();
  return server;
}
