import {createHash} from 'node:crypto';
import {basename} from 'node:path';
import {fileURLToPath} from 'node:url';
import react from '@vitejs/plugin-react';
import {defineConfig, type Plugin} from 'vite';
import {bundledText} from './tools/build/bundled-text';
import {englishMessages} from './tools/build/english-messages';
import {preloadModules} from './tools/build/preload-modules';

/**
 * Class names keep their sheet's name and their local name, because addons and the looks select by those two;
 * only the five last characters are free.
 */
export function scopedClassName(local: string, file: string): string {
  const sheet = basename(file.split('?')[0]).replace(/\.module\.css$/, '');
  const hash = createHash('md5').update(`${sheet}/${local}`).digest('hex').slice(0, 5);
  return `${sheet}_${local}_${hash}`;
}

/** Every browser that shows the pages reads the smaller of the two forms in which font packages bring their files. */
const onlySmallFonts: Plugin = {
  name: 'only-small-fonts',
  enforce: 'pre',
  transform: {
    filter: {id: /@fontsource\/.*\.css$/},
    handler: code => code.replace(/, url\([^)]*\) format\('woff'\)/g, '')
  }
};

/**
 * Git's library compresses through streams, or with tables for large files: that takes it 3 ms for each of thousands of
 * small objects.
 */
const quickSmallObjects: Plugin = {
  name: 'quick-small-objects',
  transform: {
    filter: {id: /isomorphic-git\/index\.js/},
    handler: code =>
      code.replace(
        /return supportsCompressionStream\s+\? browserDeflate\(buffer\)/,
        'if (buffer.length < 4096) return pako.deflate(buffer, {windowBits: 12, memLevel: 5});\n$&'
      )
  }
};

/** The pages of the application: every HTML file below keeps its path under dist/editor. */
export default defineConfig({
  base: './',
  plugins: [
    react(),
    bundledText(),
    englishMessages(),
    preloadModules(['platform/block-editor/library.ts']),
    onlySmallFonts,
    quickSmallObjects
  ],
  publicDir: false,
  resolve: {
    // Only the terminal's shell asks for it.
    alias: {
      'node:zlib': fileURLToPath(new URL('gui/features/source-editor/terminal/no-compression.ts', import.meta.url))
    }
  },
  css: {modules: {generateScopedName: scopedClassName}},
  define: {
    'process.env.NODE_ENV': '"production"',
    /** Of the web font service; without one its public list is read. */
    'process.env.GOOGLE_FONTS_API_KEY': JSON.stringify(process.env.GOOGLE_FONTS_API_KEY ?? '')
  },
  worker: {format: 'es'},
  build: {
    target: 'chrome120',
    // Older targets would have light-dark() rewritten into something that registered colours cannot hold.
    cssTarget: 'chrome125',
    outDir: 'dist/editor',
    emptyOutDir: true,
    assetsInlineLimit: 2048,
    chunkSizeWarningLimit: 4000,
    reportCompressedSize: false,
    rolldownOptions: {input: ['gui/gui.html', 'settings/settings.html', 'addons-page/addons.html']}
  }
});
