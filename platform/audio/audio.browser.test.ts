/*
 * Tests the audio engine in a real browser, with the bench's page shared by all tests. Each test
 * sends one function into the page by `page.evaluate`, where it drives the engine through
 * `window.bench`, and gets back plain values that are compared out here. Such a function cannot
 * use variables of this module, and audio objects cannot be returned from it, so the results are
 * numbers, strings and lists. What a test replaces in the page is still there for the next one
 * unless it is put back.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, test} from 'vitest';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

/**
 * For types only: inside `page.evaluate` the name means the browser's window, with the opened
 * module as `bench`.
 */
declare const window: {bench: typeof import('.')};

let browser: BrowserBench;
let page: Page;
beforeAll(async () => {
  browser = await startBrowserBench();
  page = await browser.open('platform/audio/index.ts');
});
afterAll(() => browser.close());

test('pitch, volume and pan reach the speakers', async () => {
  const heard = await page.evaluate(async () => {
    const {AudioEngine} = window.bench;
    /** A tone of 440 Hz, loudness 1, played by a target; its frequency and the peaks on both sides. */
    const play = async (
      target: {volume: number; pitch: number; pan: number},
      master = 1,
      channels = 2
    ): Promise<{frequency: number; left: number; right: number}> => {
      // One second in stereo, rendered faster than it would play. An offline context renders only
      // once, so each case needs its own.
      const context = new OfflineAudioContext(2, 44_100, 44_100),
        engine = new AudioEngine(context as unknown as AudioContext);
      // Set before anything opens the engine's output, so the gain starts at this value; later it
      // would fade there and disturb the measured peaks.
      engine.masterVolume = master;
      const tone = context.createBuffer(channels, 44_100, 44_100);
      for (let side = 0; side < channels; side++)
        tone.getChannelData(side).forEach((_, i, samples) => {
          samples[i] = Math.sin((i / 44_100) * 440 * 2 * Math.PI);
        });
      const bank = engine.createBank(),
        player = engine.createSoundPlayer(tone);
      bank.addSoundPlayer(player);
      // Not awaited: the promise settles when the sound ends, and the clock of an offline context
      // stands still until rendering starts.
      void bank.playSound({id: 'cat', volume: target.volume, soundEffects: target}, player.id);
      // Listens from 0.1 to 0.4 seconds, past the start of the sound. An octave up, the tone lasts
      // only half a second and still fills this window.
      const result = await context.startRendering(),
        [left, right] = [0, 1].map(side => result.getChannelData(side).subarray(4410, 17_640));
      // Counts the rises through zero, one for each period. A silent side adds none.
      const crossings =
        left.filter((sample, i) => i && sample >= 0 && left[i - 1] < 0).length +
        right.filter((sample, i) => i && sample >= 0 && right[i - 1] < 0).length;
      const peak = (samples: Float32Array): number =>
        Number(samples.reduce((most, s) => Math.max(most, Math.abs(s)), 0).toFixed(2));
      // At 440 Hz each side rises 132 times in 0.3 seconds: 264 / 2 / 0.3 is 440. When one side is
      // silent the sum is not halved, so 66 rises on the left alone give 220. Rounding to tens
      // takes up a period cut off at the edge.
      return {
        frequency: Math.round(crossings / (peak(left) && peak(right) ? 2 : 1) / 0.3 / 10) * 10,
        left: peak(left),
        right: peak(right)
      };
    };
    return {
      plain: await play({volume: 100, pitch: 0, pan: 0}),
      mono: await play({volume: 100, pitch: 0, pan: 0}, 1, 1),
      monoRight: await play({volume: 100, pitch: 0, pan: 100}, 1, 1),
      octave: await play({volume: 50, pitch: 120, pan: 0}),
      left: await play({volume: 50, pitch: -120, pan: -100}),
      muted: await play({volume: 100, pitch: 0, pan: 0}, 0),
      odd: await play({volume: NaN, pitch: NaN, pan: Infinity})
    };
  });
  expect(heard.plain).toEqual({frequency: 440, left: 1, right: 1});
  expect(heard.octave).toEqual({frequency: 880, left: 0.5, right: 0.5});
  // Both sides of the tone are alike, so adding the right one to the left would give 1. The
  // expected 0.5 says that panning only takes the other side away.
  expect(heard.left).toEqual({frequency: 220, left: 0.5, right: 0});
  // A mono sound in the middle must come out at full loudness on both sides, not lowered as by an
  // equal-power panner.
  expect(heard.mono).toEqual(heard.plain);
  expect(heard.monoRight).toMatchObject({left: 0, right: 1});
  expect(heard.muted).toMatchObject({left: 0, right: 0});
  // Numbers that are not finite must act like volume 100, pitch 0 and pan 0.
  expect(heard.odd).toEqual(heard.plain);
});

test('waiting for a sound ends when it ends, is stopped, started again or cannot start', async () => {
  const log = await page.evaluate(async () => {
    const {AudioEngine} = window.bench;
    const engine = new AudioEngine(),
      bank = engine.createBank(),
      log: string[] = [];
    // A tenth of a second of silence; the skips below count on this length.
    const player = engine.createSoundPlayer(new AudioBuffer({length: 4410, sampleRate: 44_100}));
    bank.addSoundPlayer(player);
    player.addListener('stop', () => log.push('stop'));
    const cat = {id: 'cat', volume: 100},
      dog = {id: 'dog', volume: 100};
    const play = (name: string, target = cat): Promise<number> =>
      bank.playSound(target, player.id).then(() => log.push(name));
    await play('whole');
    // Both use the same player, so the second start ends the wait of the first. The expected log
    // has no "stop" between them, as the player goes on playing.
    const first = play('first'),
      second = play('second', dog);
    await first;
    // The player now plays for the dog, so stopping the cat's sounds must leave it alone. Only the
    // call without a target stops it.
    bank.stop(cat, player.id);
    bank.stopAllSounds(cat);
    log.push(`playing ${player.isPlaying}`);
    bank.stopAllSounds();
    await second;
    // Paused by the debugger: a step of the frame moves on, and the end of the sound ends the wait.
    await engine.audioContext.suspend();
    const paused = play('paused');
    player.skip(0.05);
    log.push(`paused ${player.isPlaying}`);
    // Together the skips make 0.11 seconds, more than the sound's 0.1. With the context suspended,
    // nothing but them can bring the end.
    player.skip(0.06);
    await paused;
    // A sound that the bank does not know must not leave the caller waiting.
    await bank.playSound(cat, 'unknown');
    bank.removeSound(player.id);
    // The state also shows that playing did not resume the context: once sound has come out, the
    // engine takes a suspension as meant.
    log.push(`left ${bank.players.size} ${engine.audioContext.state}`);
    engine.dispose();
    // Nobody has pressed anything yet.
    const silent = {state: 'suspended', resume: () => Promise.reject(new Error('not allowed'))};
    // Pretends that the browser refuses to start sound. Everything else goes to the real context,
    // with methods bound to it, because native methods refuse to run on a proxy.
    const context = new Proxy(new AudioContext(), {
      get: (target, name) => {
        const value = silent[name as 'state'] ?? target[name as keyof AudioContext];
        return typeof value === 'function' ? (value as () => unknown).bind(target) : value;
      }
    });
    await context.suspend();
    const early = new AudioEngine(context),
      waiting = early.createSoundPlayer(new AudioBuffer({length: 2205, sampleRate: 44_100}));
    waiting.play();
    // Must settle although the context never runs; otherwise the test hangs here and "early" is
    // never returned.
    await waiting.finished();
    return [...log, 'early'];
  });
  expect(log).toEqual([
    'stop',
    'whole',
    'first',
    'playing true',
    'stop',
    'second',
    'paused true',
    'stop',
    'paused',
    'left 0 suspended',
    'early'
  ]);
});

test('sound files keep their rate; what is no sound says so', async () => {
  const decoded = await page.evaluate(async () => {
    const {AudioEngine} = window.bench;
    const engine = new AudioEngine();
    // Builds a mono file at 11025 Hz around the given bytes. `long` writes the lowest byte first
    // and leaves the fourth at 0, enough for numbers below 2^24.
    const wav = (format: number, bits: number, data: number[]): Uint8Array => {
      const text = (value: string): number[] => [...value].map(c => c.charCodeAt(0)),
        long = (value: number): number[] => [value & 255, (value >> 8) & 255, (value >> 16) & 255, 0];
      const size = bits / 8 || 1;
      return new Uint8Array([
        ...text('RIFF'),
        ...long(36 + data.length),
        ...text('WAVEfmt '),
        ...long(16),
        format,
        0,
        1,
        0,
        ...long(11_025),
        ...long(11_025 * size),
        format === 17 ? 8 : size,
        0,
        bits,
        0,
        ...text('data'),
        ...long(data.length),
        ...data
      ]);
    };
    const read = async (data: Uint8Array): Promise<string> => {
      // `decodeAudioData` takes the buffer it is given away from its owner, which would leave this
      // array with length 0. The caller's bytes must survive.
      const before = data.length;
      try {
        const {sampleRate, length, numberOfChannels} = await engine.decodeSoundBuffer({data});
        return `${sampleRate} ${length} ${numberOfChannels}${data.length === before ? '' : ' emptied'}`;
      } catch (error) {
        return (error as Error).message;
      }
    };
    // Its samples are made at the first use, and then stay the same.
    const player = await engine.decodeSoundPlayer({data: wav(1, 16, Array(400).fill(1))});
    const {buffer} = player;
    return [
      `${buffer.sampleRate} ${buffer.length} ${buffer.getChannelData(0)[0] * 32_768} ${player.buffer === buffer}`,
      await read(wav(1, 16, Array(400).fill(1))),
      await read(wav(17, 4, [0, 0, 20, 0, 0x77, 0x77, 0x77, 0xa0])),
      await read(wav(1, 16, [])),
      await read(new Uint8Array()),
      await read(new Uint8Array([1, 2, 3, 4]))
    ];
  });
  // 400 bytes make 200 samples of 16 bits, and two bytes of 1 read as 257. The ADPCM block of 8
  // bytes holds one whole sample and eight of four bits, so 9. No data gives one sample rather
  // than an error; without a header the rate is the machine's own, hence the pattern.
  expect(decoded).toEqual([
    '11025 200 257 true',
    '11025 200 1',
    '11025 9 1',
    '11025 1 1',
    expect.stringMatching(/^\d+ 1 1$/),
    'The sound could not be read.'
  ]);
});

test('a microphone that was pulled out is asked for again, and so is one that comes later', async () => {
  const asked = await page.evaluate(async () => {
    const engine = new window.bench.AudioEngine();
    const {mediaDevices} = navigator;
    const ask = mediaDevices.getUserMedia.bind(mediaDevices);
    const streams: MediaStream[] = [];
    const counts: number[] = [];
    let count = 0;
    let isThere = true;
    // Counts each request, also those that fail. `ask` was bound beforehand, so it still reaches
    // the real microphone.
    mediaDevices.getUserMedia = async wanted => {
      count++;
      if (!isThere) throw new DOMException('none', 'NotFoundError');
      return streams[streams.push(await ask(wanted)) - 1];
    };
    /** A busy machine takes its time to open the microphone. */
    const read = async (answers = 0): Promise<void> => {
      // Polls at least 20 times, and longer until the wanted number of streams has been opened. So
      // many calls also show that waiting or failing does not make the engine ask again.
      for (let i = 0; i < 20 || streams.length < answers; i++) {
        engine.getLoudness();
        await new Promise(resolve => setTimeout(resolve, 20));
      }
      counts.push(count);
    };
    await read(1);
    isThere = false;
    // Sent by hand, because a track that a script stops does not fire `ended`.
    streams[0].getTracks()[0].dispatchEvent(new Event('ended'));
    await read();
    isThere = true;
    mediaDevices.dispatchEvent(new Event('devicechange'));
    await read();
    engine.releaseMicrophone();
    mediaDevices.getUserMedia = ask;
    return counts;
  });
  // One request at first, one after the track ended, which fails, and one more only when the
  // devices change.
  expect(asked).toEqual([1, 2, 3]);
});

test('loudness is heard once there is a microphone', async () => {
  const heard = await page.evaluate(async () => {
    const {AudioEngine} = window.bench;
    const engine = new AudioEngine(),
      changes: boolean[] = [];
    engine.onMicrophoneChange = listening => changes.push(listening);
    // The microphone opens later, so the first reading can only be -1.
    const first = engine.getLoudness();
    let loudest = 0;
    // The pretended microphone beeps once a second.
    for (const end = performance.now() + 5000; performance.now() < end && loudest < 5;) {
      await new Promise(resolve => setTimeout(resolve, 30));
      loudest = Math.max(loudest, engine.getLoudness());
    }
    engine.releaseMicrophone();
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('refused'));
    const refused = [engine.getLoudness()];
    // Gives the refusal time to arrive: the reading has to be -1 both before and after it. As
    // `changes` stays at two entries, a refusal reports nothing.
    await new Promise(resolve => setTimeout(resolve, 10));
    refused.push(engine.getLoudness());
    return {first, loudest, changes, refused};
  });
  expect(heard).toMatchObject({first: -1, changes: [true, false], refused: [-1, -1]});
  // The same 5 that ends the loop early, so running out of the five seconds fails here.
  expect(heard.loudest).toBeGreaterThanOrEqual(5);
  expect(heard.loudest).toBeLessThanOrEqual(100);
});
