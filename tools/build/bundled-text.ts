import {build, type Plugin, type Rollup} from 'vite';

const suffix = '?bundled';

/** `import source from './x.ts?bundled'` gives the text of one classic script that holds the module and all it imports. */
export function bundledText(): Plugin {
  return {
    name: 'bundled-text',
    async load(id) {
      if (!id.endsWith(suffix)) return null;
      const [{output}] = (await build({
        configFile: false,
        publicDir: false,
        logLevel: 'warn',
        build: {
          write: false,
          target: 'chrome120',
          lib: {entry: id.slice(0, -suffix.length), formats: ['iife'], name: 'bundled'}
        }
      })) as Rollup.RollupOutput[];
      return `export default ${JSON.stringify(output[0].code)};`;
    }
  };
}
