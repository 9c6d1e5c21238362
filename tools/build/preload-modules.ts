import {relative} from 'node:path/posix';
import type {Plugin} from 'vite';

/**
 * The browser fetches and compiles these lazily imported modules beside the page's own script, so that they are there
 * when it asks for them.
 */
export function preloadModules(modules: readonly string[]): Plugin {
  return {
    name: 'preload-modules',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, {bundle, path}) {
        const folder = path.slice(1, path.lastIndexOf('/'));
        return Object.values(bundle ?? {}).flatMap(chunk => {
          if (chunk.type !== 'chunk' || !modules.some(module => chunk.facadeModuleId?.endsWith(module))) return [];
          const href = relative(folder, chunk.fileName);
          return {tag: 'link', attrs: {rel: 'modulepreload', crossorigin: true, href}, injectTo: 'head'};
        });
      }
    }
  };
}
