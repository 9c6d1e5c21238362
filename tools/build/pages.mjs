import {cp} from 'node:fs/promises';
import {root} from '../setup.mjs';
import {step} from './step.mjs';

const sources = ['common', 'platform', 'project', 'costume-image', 'storage', 'serialization', 'vm', 'ui', 'paint', 'gui',
  'settings', 'addons-page', 'static', 'vite.config.ts', 'tsconfig.json'];

/** The editor's pages: dist/editor. */
export function buildPages() {
  return step('pages', {
    inputs: sources,
    output: 'dist/editor',
    // Loaded only when there is something to build, which saves each start some time.
    async run() {
      await (await import('vite')).build({root, configFile: `${root}/vite.config.ts`, logLevel: 'warn'});
      // The block editor asks for its pictures and sounds by name.
      await cp(`${root}/static/blocks-media`, `${root}/dist/editor/static/blocks-media`, {recursive: true});
    }
  });
}
