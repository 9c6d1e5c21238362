// node tools/make-fonts.mjs: makes static/default-assets/fonts anew, the font families that costumes can name.
// Each is the Latin part of an openly licensed font, as a TrueType file with its licence beside it. The one that
// drawings have unless told otherwise knows all letters of Europe: what it lacks, browsers show in a font with serifs.
import {execFileSync} from 'node:child_process';
import {copyFileSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync} from 'node:fs';
import {createRequire} from 'node:module';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {inflateSync} from 'node:zlib';
import {root} from './setup.mjs';

/**
 * Family name to package name and weight. The family also gives the file name, in lower case with
 * hyphens: 'Bits and Bytes' becomes bits-and-bytes.ttf.
 */
const fonts = {
  'Sans Serif': ['noto-sans', 500],
  Serif: ['source-serif-4', 400],
  Handwriting: ['handlee', 400],
  Marker: ['permanent-marker', 400],
  Curly: ['lobster', 400],
  Pixel: ['pixelify-sans', 400],
  Scratch: ['titan-one', 400],
  Technological: ['tomorrow', 500],
  Bubbly: ['chewy', 400],
  'Bits and Bytes': ['silkscreen', 400],
  Playful: ['fredoka', 500],
  Arcade: ['vt323', 400],
  Archivo: ['archivo', 500],
  'Archivo Black': ['archivo-black', 400]
};

/** WOFF is TrueType with packed tables and another directory. */
function toTrueType(woff) {
  // The WOFF header is 44 bytes long with the number of tables at byte 12. Entries of 20 bytes
  // follow: tag, offset, packed length, full length, checksum.
  const count = woff.readUInt16BE(12);
  const tables = Array.from({length: count}, (_, i) => {
    const at = 44 + 20 * i;
    const [offset, packed, length] = [4, 8, 12].map(d => woff.readUInt32BE(at + d));
    // A table that packing would not shorten is stored as it is, with both lengths equal;
    // inflating it would fail.
    const data = woff.subarray(offset, offset + packed);
    return {
      tag: woff.subarray(at, at + 4),
      checksum: woff.subarray(at + 16, at + 20),
      data: packed < length ? inflateSync(data) : data
    };
  });
  const header = Buffer.alloc(12 + 16 * count);
  // The search fields of the directory come from the largest power of two within the count. For 14
  // tables: power 3, range 16 × 8 = 128, rest 16 × 6 = 96.
  const power = Math.floor(Math.log2(count));
  // Bytes 4 to 8 of a WOFF name the kind of font inside, which is how a TrueType file begins.
  woff.copy(header, 0, 4, 8);
  [count, 16 * 2 ** power, power, 16 * (count - 2 ** power)].forEach((value, i) =>
    header.writeUInt16BE(value, 4 + 2 * i)
  );
  const parts = [header];
  let offset = header.length;
  tables.forEach(({tag, checksum, data}, i) => {
    const at = 12 + 16 * i;
    tag.copy(header, at);
    checksum.copy(header, at + 4);
    header.writeUInt32BE(offset, at + 8);
    header.writeUInt32BE(data.length, at + 12);
    // Tables start at multiples of four: 10 bytes get 2 of padding, 8 get none. The directory
    // keeps the unpadded length, while the offset counts the padding too.
    parts.push(data, Buffer.alloc(-data.length & 3));
    offset += data.length + (-data.length & 3);
  });
  return Buffer.concat(parts);
}

/** First and last characters: Latin with its extensions, Greek, Cyrillic, and signs. */
const EUROPE = [
  [0x20, 0x7e],
  [0xa0, 0x17f],
  [0x192, 0x192],
  [0x218, 0x21b],
  [0x2c6, 0x2dd],
  [0x300, 0x30c],
  [0x370, 0x3ff],
  [0x400, 0x45f],
  [0x490, 0x4ff],
  [0x1e80, 0x1ef9],
  [0x2010, 0x2044],
  [0x20a0, 0x20bf],
  [0x2122, 0x2122],
  [0x2190, 0x2193],
  [0x2212, 0x2212],
  [0x221a, 0x221e],
  [0x2248, 0x2265]
];

function europeanPart(font) {
  const text = EUROPE.flatMap(([first, last]) =>
    Array.from({length: last - first + 1}, (_, i) => String.fromCodePoint(first + i))
  ).join('');
  // The package is installed only in the temporary folder, so it is resolved from there. That
  // makes this function usable only after the npm install below.
  const subsetFont = createRequire(join(work, 'package.json'))('subset-font');
  const bytes = readFileSync(join(work, 'node_modules', font));
  return subsetFont(bytes, text, {targetFormat: 'sfnt', noLayoutClosure: true});
}

const work = mkdtempSync(join(tmpdir(), 'fonts-'));
const target = join(root, 'static', 'default-assets', 'fonts');
// Keeps npm in this folder; without a package.json it could choose a parent folder to install
// into.
writeFileSync(join(work, 'package.json'), '{}');
const packages = [
  'subset-font',
  '@expo-google-fonts/noto-sans',
  ...Object.values(fonts).map(([name]) => `@fontsource/${name}`)
];
execFileSync('npm', ['install', '--no-audit', '--no-fund', ...packages], {cwd: work, stdio: 'inherit'});
mkdirSync(target, {recursive: true});
for (const [family, [name, weight]] of Object.entries(fonts)) {
  const folder = join(work, 'node_modules', '@fontsource', name);
  const file = family.toLowerCase().replaceAll(' ', '-');
  writeFileSync(
    join(target, `${file}.ttf`),
    toTrueType(readFileSync(join(folder, 'files', `${name}-latin-${weight}-normal.woff`)))
  );
  copyFileSync(join(folder, 'LICENSE'), join(target, `${file}.LICENSE.txt`));
}
// Replaces the Latin-only sans-serif.ttf that the loop has just written, so this must come after
// it. The licence from the loop stays.
writeFileSync(
  join(target, 'sans-serif.ttf'),
  await europeanPart('@expo-google-fonts/noto-sans/500Medium/NotoSans_500Medium.ttf')
);
rmSync(work, {recursive: true});
