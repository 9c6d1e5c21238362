/*
 * Checks the pure helpers behind the sounds pane, mostly with tables of inputs and expected
 * results. Recordings and sound files are built in memory by two small makers, so nothing is read
 * from disk. Only the undo history is asynchronous, and its test plays the editor's part by
 * handing over the current step at each move.
 */
import {expect, it} from 'vitest';
import {sampleRateOf} from '../../base/media/sample-rate';
import {EditHistory} from './edit-history';
import {findSound} from './microphone-recorder';
import {formatProgress, formatSoundSize, formatSoundTime} from './sound-texts';

it.each([
  [0, '00:00.00'],
  [65.5, '01:05.50'],
  [75.5, '01:15.50'],
  [59.999, '01:00.00'],
  [6000, '100:00.00']
])('%d seconds read %s', (seconds, text) => expect(formatSoundTime(seconds)).toBe(text));

it('tells place and length within the selection, and sizes', () => {
  expect(formatProgress({selection: {start: 0.25, end: 0.75}, playhead: 0.5}, 4)).toBe('00:01.00 / 00:02.00');
  expect(formatProgress({selection: null, playhead: null}, 4)).toBe('00:00.00 / 00:04.00');
  expect([1e6, 1e7].map(formatSoundSize)).toEqual(['1000.00KB', '10.00MB']);
});

/**
 * Positions in loud count from 1: levels(10, 5, 6) is loud from 0.4 to 0.6 of the whole, of which
 * 0.3 to 0.8 is kept.
 */
const levels = (count: number, ...loud: number[]): number[] =>
  Array.from({length: count}, (_, i) => (loud.includes(i + 1) ? 0.8 : 0.05));

it.each([
  ['a sound in the middle, with a little around it', levels(10, 5, 6), {trimStart: 0.3, trimEnd: 0.8}],
  ['all of silence', Array<number>(10).fill(0), {trimStart: 0, trimEnd: 1}],
  ['all of a short one', levels(3, 2), {trimStart: 0, trimEnd: 1}]
])('of a recording is kept: %s', (_, heard, kept) => expect(findSound(heard)).toEqual(kept));

it('keeps 99 steps, the far ones outside the memory', async () => {
  const history = new EditHistory(100);
  const step = (value: number) => ({samples: Float32Array.of(value, value), sampleRate: 8000, selection: null});
  for (let i = 0; i < 120; i++) history.add(step(i));
  const undone: number[] = [];
  // Of the 120 steps added, 119 down to 21 come back. The last move hands over 22, which is why
  // redo offers 22 next.
  for (let now = step(120); history.has('undo');) {
    const before = (await history.read('undo'))!;
    history.move('undo', now);
    undone.push(before.samples[1]);
    now = before as typeof now;
  }
  expect(undone).toEqual(Array.from({length: 99}, (_, i) => 119 - i));
  expect((await history.read('redo'))!.samples).toEqual(Float32Array.of(22, 22));
  // A new step after undoing must drop all that could be redone.
  history.add(step(0));
  expect(history.has('redo')).toBe(false);
});

const file = (size: number, ...parts: Array<[at: number, bytes: string | number[]]>): Uint8Array => {
  const bytes = new Uint8Array(size);
  // Latin-1 writes one byte per character, so the offsets of later parts stay right.
  for (const [at, part] of parts) bytes.set(typeof part === 'string' ? Buffer.from(part, 'latin1') : part, at);
  return bytes;
};

it.each([
  ['Vorbis', file(64, [0, 'OggS'], [28, '\x01vorbis'], [40, [0x80, 0x3e, 0, 0]]), 16000],
  ['Opus', file(64, [0, 'OggS'], [28, 'OpusHead']), 48000],
  ['FLAC', file(64, [0, 'fLaC'], [18, [0x0a, 0xc4, 0x42]]), 44100],
  ['AAC', file(64, [0, [0xff, 0xf1, 0x5c]]), 22050],
  ['MP4', file(400, [4, 'ftyp'], [300, 'mp4a'], [311, [1]], [328, [0x7d, 0]]), 32000],
  ['something else', file(64, [0, 'what']), undefined]
])('reads the rate of %s', (_, bytes, rate) => expect(sampleRateOf(bytes)).toBe(rate));
