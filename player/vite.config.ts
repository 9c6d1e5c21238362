import {join, relative} from 'node:path';
import {defineConfig, parseSync, type Plugin} from 'vite';
// @ts-expect-error A tool without types.
import {collectMessages, translations} from '../tools/messages.mjs';
import {scopedClassName} from '../vite.config';

const root = join(import.meta.dirname, '..');

/** What players need less of than the editor, and what stands here in its place. */
const standIns: Record<string, string> = {
  'node_modules/@zip.js/zip.js/lib/core/streams/aes-crypto-stream.js': 'zip-encryption.ts',
  'node_modules/@zip.js/zip.js/lib/core/streams/zip-crypto-stream.js': 'zip-encryption.ts',
  'costume-image/font-files.ts': 'font-files.ts',
  'serialization/schemas/validators.ts': 'validators.ts',
  'storage/default-assets.ts': 'default-assets.ts',
  'vm/extensions/worker-factory.ts': 'worker-factory.ts'
};

const smallerParts: Plugin = {
  name: 'smaller-parts',
  enforce: 'pre',
  async resolveId(source, importer, options) {
    if (!source.startsWith('.') || !importer) return null;
    const found = await this.resolve(source, importer, {...options, skipSelf: true});
    const standIn = found && standIns[relative(root, found.id)];
    return standIn ? join(root, 'player/scaffolding/stand-ins', standIn) : null;
  }
};

const name = 'player-texts';
const chineseTexts: Plugin = {
  name,
  resolveId: id => (id === name ? `\0${name}` : null),
  load(id) {
    if (id !== `\0${name}`) return null;
    const chinese: Map<string, string> = translations('zh-cn');
    const used: Map<string, unknown> = collectMessages(['player']);
    return `export default ${JSON.stringify(Object.fromEntries([...used.keys()].map(key => [key, chinese.get(key)])))};`;
  }
};

/** Pages hold the script in themselves: styles come with it, and no text of it may look like a tag to them. */
const oneScript: Plugin = {
  name: 'one-script',
  enforce: 'post',
  generateBundle(_, bundle) {
    let styles = '';
    for (const [file, part] of Object.entries(bundle)) {
      if (part.type !== 'asset') continue;
      styles += part.source;
      delete bundle[file];
    }
    for (const part of Object.values(bundle)) {
      if (part.type !== 'chunk') continue;
      const addStyles = `{const s=document.createElement("style");s.textContent=${JSON.stringify(styles)};document.head.prepend(s)}`;
      part.code = (styles && addStyles) + part.code;
      part.code = part.code.replace(/<(?=\/?script|!--)/gi, '\\x3c');
      // A single letter beyond ASCII doubles the memory of the whole script, and browsers read it more slowly.
      part.code = part.code.replace(/[^\0-\x7f]/g, unit => `\\u${unit.charCodeAt(0).toString(16).padStart(4, '0')}`);
      const {errors} = parseSync(part.fileName, part.code);
      if (errors.length) throw new Error(`The player does not survive its way into a page: ${errors[0].message}`);
    }
  }
};

export default defineConfig({
  root,
  publicDir: false,
  logLevel: 'warn',
  plugins: [smallerParts, chineseTexts, oneScript],
  // Its own decoders and workers are for archives of other kinds than packaged projects.
  resolve: {alias: {'@zip.js/zip.js': '@zip.js/zip.js/lib/zip-core-custom.js'}},
  css: {modules: {generateScopedName: scopedClassName}},
  define: {'process.env.NODE_ENV': '"production"', 'import.meta.url': 'location.href'},
  build: {
    target: ['chrome111', 'firefox121', 'safari17'],
    outDir: 'dist/player',
    emptyOutDir: false,
    cssCodeSplit: false,
    assetsInlineLimit: 1e9,
    reportCompressedSize: false,
    rolldownOptions: {checks: {pluginTimings: false}}
  }
});
