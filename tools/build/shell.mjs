import {existsSync} from 'node:fs';
import {build} from 'vite';
import {root} from '../setup.mjs';
import {step} from './step.mjs';

/** The main process: dist/src-main/main.js, for Node. */
export function buildShell() {
  return step('shell', {
    inputs: ['common', 'platform/desktop-runtime', 'src-main', 'src-bridges', 'src-renderer'],
    output: 'dist/src-main',
    run: async () => {
      if (!existsSync(`${root}/src-main/main.ts`)) return;
      await build({
        root,
        configFile: false,
        publicDir: false,
        logLevel: 'warn',
        build: {
          ssr: 'src-main/main.ts',
          outDir: 'dist/src-main',
          emptyOutDir: true,
          target: 'node20',
          rolldownOptions: {output: {entryFileNames: 'main.js'}}
        },
        ssr: {noExternal: true}
      });
    }
  });
}
