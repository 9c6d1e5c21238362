import {build} from 'vite';
import {root} from '../setup.mjs';
import {step} from './step.mjs';

const sources = ['common', 'platform', 'project', 'costume-image', 'storage', 'serialization', 'vm', 'paint', 'gui',
  'settings', 'addons-page', 'static', 'vite.config.ts', 'tsconfig.json'];

/** The editor's pages: dist/editor. */
export function buildPages() {
  return step('pages', {
    inputs: sources,
    output: 'dist/editor',
    run: () => build({root, configFile: `${root}/vite.config.ts`, logLevel: 'warn'})
  });
}
