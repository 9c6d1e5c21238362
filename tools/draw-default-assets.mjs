// node tools/draw-default-assets.mjs: draws static/default-assets anew.
// They stand in for costumes and sounds that are missing or damaged, and make up the project of a new window.
import {mkdirSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import {chromium} from 'playwright-core';
import {renderWav, sounds} from '../static/library/sounds.mjs';
import {root} from './setup.mjs';

const folder = join(root, 'static', 'default-assets');
const TEAL = '#5c9999';
const NAMESPACE = 'xmlns="http://www.w3.org/2000/svg"';

/**
 * The shapes lie in coordinates that start at 112,52, and the group moves them back: the square
 * from 112 to 368 lands on 0 to 256. Text positions need the same offset, so x = 135 shows at 23.
 */
function damagedPicture() {
  // Font size stays 40 and the scale sets the real height: 1.28107 gives about 51 units, 0.24619
  // about 10.
  const line = (text, x, y, scale) =>
    `<text transform="translate(${x},${y}) scale(${scale},${scale})" font-size="40" ` +
    `xml:space="preserve" fill="#ffffff" stroke="none" font-family="Sans Serif" text-anchor="start">${text}</text>`;
  return (
    `<svg version="1.1" ${NAMESPACE} width="256" height="256" viewBox="0,0,256,256">` +
    '<g transform="translate(-112,-52)">' +
    `<path d="M112,308v-256h256v256z" fill="${TEAL}" stroke="none"/>` +
    line('文件损坏', 135.0258, 106.78038, 1.28107) +
    line('文件已损坏，请检查导入的文件', 123.48837, 282.29887, 0.41092) +
    line('File corrupted', 144.27481, 144.26875, 0.71668) +
    line('The file is corrupted, please check the imported file.', 119.36047, 300.05218, 0.24619) +
    '</g></svg><!--rotationCenter:128:127.99999999999997-->'
  );
}

/** A framed landscape that is torn in two. */
const tornPicture = `<svg ${NAMESPACE} width="512" height="512" viewBox="0 0 512 512">
  <defs><clipPath id="halves">
    <path d="M72 112h196l-30 62 44 40-52 46 36 54-28 86H72z M300 112h140v288H270l28-86-36-54 52-46-44-40z"/>
  </clipPath></defs>
  <rect x="16" y="16" width="480" height="480" rx="56" fill="${TEAL}"/>
  <g clip-path="url(#halves)">
    <rect x="72" y="112" width="368" height="288" rx="28" fill="#ffffff"/>
    <circle cx="152" cy="186" r="30" fill="#ffc857"/>
    <path d="M96 376l92-118 62 74 66-98 100 142z" fill="#9cc9c2"/>
  </g>
</svg>`;

/** 7.3 seconds of silence: RIFF PCM, one channel, 11025 samples a second of one byte. */
function silence() {
  const rate = 11025;
  // 11025 × 7.3 is 80482.5. Halving, rounding and doubling makes it 80482, an even count, as chunk
  // adds no padding byte. Unsigned 8-bit samples rest at 128, not at 0.
  const samples = Buffer.alloc(Math.round((rate * 7.3) / 2) * 2, 128);
  // A RIFF chunk is a four-letter id, the length as a little-endian number, then the data. Data of
  // odd length would need a padding byte, which is not written here, so callers pass even lengths.
  const chunk = (id, data) => {
    const size = Buffer.alloc(4);
    size.writeUInt32LE(data.length);
    return Buffer.concat([Buffer.from(id), size, data]);
  };
  // In order: PCM, channels, samples a second, bytes a second, bytes a frame, bits a sample. Bytes
  // a second equal the rate only because a frame is one byte; another channel or sample width
  // changes the last four fields together.
  const format = Buffer.alloc(16);
  format.writeUInt16LE(1, 0);
  format.writeUInt16LE(1, 2);
  format.writeUInt32LE(rate, 4);
  format.writeUInt32LE(rate, 8);
  format.writeUInt16LE(1, 12);
  format.writeUInt16LE(8, 14);
  const info = Buffer.concat([Buffer.from('INFO'), chunk('INAM', Buffer.from('Silence\0'))]);
  return chunk(
    'RIFF',
    Buffer.concat([Buffer.from('WAVE'), chunk('fmt ', format), chunk('LIST', info), chunk('data', samples)])
  );
}

/**
 * The viewport has the size of the drawing and the body no margin, so the screenshot is exactly
 * the picture. Without omitBackground the corners outside the rounded square would turn white.
 */
async function rasterise(svg) {
  const browser = await chromium.launch({executablePath: process.env.OVELT_BROWSER ?? '/usr/bin/chromium'});
  const page = await browser.newPage({viewport: {width: 512, height: 512}});
  await page.setContent(`<body style="margin:0">${svg}`);
  const png = await page.screenshot({omitBackground: true});
  await browser.close();
  return png;
}

mkdirSync(folder, {recursive: true});
const write = (name, data) => writeFileSync(join(folder, name), data);
write('vector.svg', damagedPicture());
write('bitmap.png', await rasterise(tornPicture));
write('sound.wav', silence());
write('blank.svg', `<svg version="1.1" ${NAMESPACE} width="0" height="0" viewBox="0 0 0 0"></svg>`);
write(
  'backdrop.svg',
  `<svg version="1.1" ${NAMESPACE} width="480" height="360" viewBox="0,0,480,360">` +
    '<path d="M0,360v-360h480v360z" fill="#ffffff"/></svg>'
);
/**
 * The first entry is the name that find compares; the second is skipped.
 */
const [, , seconds, wave] = sounds.find(([name]) => name === 'pop');
write('pop.wav', renderWav(seconds, wave).wav);
