/*
 * Tries built-in extensions in a real browser, where canvas, sound and ImageData exist. One bench
 * and one page serve all tests. What is given to `page.evaluate` runs inside that page, so it
 * takes its tools from `window.bench`, can use nothing from this module's scope and returns plain
 * data, which is checked out here. Most tests make a VM of their own and drive its steps or clock
 * by hand, so that results don't depend on the machine's speed.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';

/**
 * Stands for the page's window inside the evaluated functions; this module itself never reads it.
 */
declare const window: any;

let bench: BrowserBench;
let page: Page;

beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('vm/extensions/test-page.ts');
});

// If the bench fails to start there is nothing to close, and that first error should be the one
// reported.
afterAll(() => bench?.close());

it('a project draws with every pen block', async () => {
  const colors = await page.evaluate(() => {
    const {b, createSmallProject, StageRenderer, VM} = window.bench;
    const canvas = document.createElement('canvas');
    document.body.append(canvas);
    const renderer = new StageRenderer(canvas, -240, 240, -180, 180);
    renderer.resize(480, 360);
    const vm = new VM();
    vm.attachRenderer(renderer);
    vm.extensionManager.loadExtensionIdSync('pen');
    // The script draws one line per colour and lifts the pen between the rows. Color 100/3 of 100
    // is a third of the circle, green. Hue runs to 200 instead, so 400/3 is two thirds, blue, and
    // 200/3 more closes the circle at red, which shade 0 darkens to 42.
    const pen = (opcode: string, inputs = {}) => b(`pen_${opcode}`, inputs);
    const go = (X: number, Y: number) => b('motion_gotoxy', {X, Y});
    const {
      targets: [, sprite]
    } = createSmallProject(
      [
        {
          name: 'A',
          scripts: [
            [
              b('event_whenflagclicked'),
              go(0, -100),
              pen('penDown'),
              go(50, -100),
              pen('penUp'),
              pen('clear'),
              pen('setPenSizeTo', {SIZE: 9}),
              pen('changePenSizeBy', {SIZE: 1}),
              pen('setPenColorToColor', {COLOR: '#ff0000'}),
              go(-200, 100),
              pen('penDown'),
              go(-100, 100),
              pen('setPenColorParamTo', {COLOR_PARAM: 'color', VALUE: 100 / 3}),
              go(0, 100),
              pen('changePenColorParamBy', {COLOR_PARAM: 'brightness', VALUE: -50}),
              go(100, 100),
              pen('penUp'),
              pen('setPenHueToNumber', {HUE: 400 / 3}),
              pen('setPenShadeToNumber', {SHADE: 50}),
              go(-200, 50),
              pen('penDown'),
              go(-100, 50),
              pen('changePenHueBy', {HUE: 200 / 3}),
              pen('changePenShadeBy', {SHADE: -50}),
              go(0, 50),
              pen('penUp'),
              pen('drawTriangle', {X0: -200, Y0: -150, X1: -100, Y1: -150, X2: -150, Y2: -50}),
              pen('printText', {TEXT: '███', X: 60, Y: -100}),
              go(150, 0),
              pen('stamp'),
              go(0, 0)
            ]
          ]
        }
      ],
      vm.runtime
    );
    const picture = new ImageData(20, 20);
    // The bytes lie in memory lowest first: 00 ff ff ff, which is red 0, green 255, blue 255 and
    // opaque. That cyan appears nowhere else in the drawing, so only the stamp can put it there.
    new Uint32Array(picture.data.buffer).fill(0xffffff00 | 0);
    // Turning about its middle, the 20 by 20 picture covers the point where the sprite stands,
    // which is the point looked at.
    const skin = renderer.createBitmapSkin(picture, 1, [10, 10]);
    renderer.updateDrawableSkinId(sprite.drawableID, skin);
    vm.greenFlag();
    for (let i = 0; i < 3; i++) vm.runtime._step();
    renderer.draw();
    const at = (x: number, y: number) => {
      // The stage has its origin in the middle with y upwards, the canvas at the top left with y
      // downwards: (-150, 100) becomes (90, 80).
      const {color} = renderer.extractColor(x + 240, 180 - y, 1);
      return [color.r, color.g, color.b];
    };
    const drawn = {
      erased: at(25, -100),
      red: at(-150, 100),
      green: at(-50, 100),
      dark: at(50, 100),
      blue: at(-150, 50),
      shaded: at(-50, 50),
      triangle: at(-150, -130),
      text: at(60, -100),
      stamp: at(150, 0)
    };
    // Sizes 0 and 5000 come out as 1 and 1200 with the limits, and unchanged without them.
    const sizes = [true, false].map(miscLimits => {
      vm.setRuntimeOptions({miscLimits});
      return [0, 5000].map(SIZE => {
        vm.runtime.getOpcodeFunction('pen_setPenSizeTo')({SIZE}, {target: sprite});
        return sprite.getCustomState('Scratch.pen').penAttributes.diameter;
      });
    });
    // Removing the extension takes its pictures along, and the pens that are still down.
    vm.runtime.getOpcodeFunction('pen_penDown')({}, {target: sprite});
    vm.extensionManager.removeExtension('pen');
    // The pen was last set to 5000, wider than the stage, so a single line drawn by these moves
    // would colour the point that must be white again.
    sprite.setXY(-200, 100);
    sprite.setXY(0, 0);
    renderer.draw();
    return {...drawn, sizes, removed: at(-150, 100)};
  });
  // A precision of -1 allows a difference below 5, enough for rounding in the renderer.
  const near = (wanted: number[]) => wanted.map(value => expect.closeTo(value, -1));
  expect(colors).toEqual({
    erased: near([255, 255, 255]),
    red: near([255, 0, 0]),
    green: near([0, 255, 0]),
    dark: near([0, 127, 0]),
    blue: near([0, 0, 255]),
    shaded: near([42, 0, 0]),
    triangle: near([42, 0, 0]),
    text: near([42, 0, 0]),
    stamp: near([0, 255, 255]),
    sizes: [
      [1, 1200],
      [0, 5000]
    ],
    removed: near([255, 255, 255])
  });
});

it('every instrument plays its note and lets it fade', async () => {
  const heard = await page.evaluate(async () => {
    const {instruments, playNote} = window.bench;
    return Promise.all(
      instruments.map(async (instrument: any) => {
        // Renders one and a half seconds into memory, without a loudspeaker and without waiting
        // that long.
        const context = new OfflineAudioContext(1, 44100 * 1.5, 44100);
        playNote(context.destination, instrument, 69, 0.4);
        const samples = (await context.startRendering()).getChannelData(0);
        // Starts at 0.2 seconds, after the onset, and takes about 93 milliseconds.
        const part = samples.slice(8820, 8820 + 4096);
        // Compares the sound with itself moved by `lag` samples; it is most alike when moved by
        // one full wave. Dividing by the number of pairs keeps long lags, which have fewer,
        // comparable with short ones.
        const likeness = (lag: number) =>
          part.reduce((sum, sample, i) => sum + (i + lag < part.length ? sample * part[i + lag] : 0), 0) /
          (part.length - lag);
        let best = 60;
        // Lags from 60 to 179 stand for 735 down to 246 Hz. Note 69 is 440 Hz, a lag of about 100,
        // while the octaves above and below, at 50 and 200, lie outside and can't be mistaken for
        // it.
        for (let lag = 60; lag < 180; lag++) if (likeness(lag) > likeness(best)) best = lag;
        return {
          name: instrument.name,
          pitch: 44100 / best,
          peak: samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0),
          end: samples.subarray(-4410).reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
        };
      })
    );
  });
  // Without this an empty list would pass, as the loop would check nothing.
  expect(heard.length).toBe(21);
  for (const {name, pitch, peak, end} of heard) {
    // A lag is a whole number, so the pitch comes in steps: 99 gives 445.5 Hz and 101 gives 436.6,
    // both within the 8 allowed. The name is compared along so that a failure shows which
    // instrument it was.
    expect([name, Math.abs(pitch - 440) < 8, peak > 0.1 && peak < 0.8, end < 0.01], `${name} ${pitch} ${peak}`).toEqual(
      [name, true, true, true]
    );
  }
});

it('a tune with drums follows the tempo, and stops with the project', async () => {
  const result = await page.evaluate(async () => {
    const {b, createSmallProject, until, VM} = window.bench;
    const audioContext = new AudioContext();
    // A browser may hold back sound until the user has clicked, so the context is started
    // explicitly.
    await audioContext.resume();
    const inputNode = new GainNode(audioContext);
    const analyser = new AnalyserNode(audioContext, {fftSize: 2048});
    inputNode.connect(analyser).connect(audioContext.destination);
    // The highest peak among the last 2048 samples that went through.
    const loudness = () => {
      const samples = new Float32Array(2048);
      analyser.getFloatTimeDomainData(samples);
      return samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
    };
    const vm = new VM();
    vm.extensionManager.loadExtensionIdSync('music');
    let now = 0;
    // The runtime's time now moves only when the test says so, while the sound itself plays in
    // real time.
    vm.runtime.updateCurrentMSecs = () => {
      vm.runtime.currentMSecs = now;
    };
    const beats: number[] = [];
    // Writes the project's timer into the list, which shows when the block before it ended.
    const note = () => b('data_addtolist', {ITEM: b('sensing_timer')}, {LIST: ['log', 'log']});
    const {
      targets: [stage]
    } = createSmallProject(
      [
        {name: 'Stage', variables: {log: beats}},
        {
          name: 'A',
          scripts: [
            [
              b('event_whenflagclicked'),
              b('music_setTempo', {TEMPO: 60}),
              b('music_setInstrument', {INSTRUMENT: 3}),
              b('music_playDrumForBeats', {DRUM: 2, BEATS: 1}),
              note(),
              b('music_changeTempo', {TEMPO: 60}),
              b('music_playNoteForBeats', {NOTE: 60, BEATS: 1}),
              note(),
              b('music_restForBeats', {BEATS: 2}),
              note(),
              b('music_setTempo', {TEMPO: 9999}),
              b('data_addtolist', {ITEM: b('music_getTempo')}, {LIST: ['log', 'log']}),
              b('music_playNoteForBeats', {NOTE: 60, BEATS: 100})
            ]
          ]
        }
      ],
      vm.runtime
    );
    vm.runtime.audioEngine = {audioContext, inputNode};
    vm.greenFlag();
    // Forty steps of 100 milliseconds. The last note is 100 beats at tempo 500, 12 seconds, so it
    // is still playing when the project is stopped.
    for (; now < 4000; now += 100) vm.runtime._step();
    await until(() => loudness() > 0.05);
    vm.stopAll();
    await until(() => loudness() < 0.001);
    return stage.variables.log.value;
  });
  // A beat at tempo 60 ends at 1 second, one at 120 half a second later, and two beats of rest at
  // 120 last until 2.5. The tempo of 9999 is held at 500.
  expect(result.map((value: number) => Math.round(value * 10) / 10)).toEqual([1, 1.5, 2.5, 500]);
});

it("the camera's picture moves", async () => {
  const motions = await page.evaluate(async () => {
    const {createSmallProject, until, VM} = window.bench;
    const vm = new VM();
    vm.extensionManager.securityManager.canRecordVideo = () => true;
    const {
      targets: [stage]
    } = createSmallProject([{name: 'A'}], vm.runtime);
    let shift = 0;
    const asked: string[] = [];
    vm.setVideoProvider({
      videoReady: true,
      enableVideo: async () => {
        asked.push('on');
      },
      disableVideo: () => asked.push('off'),
      getFrame({dimensions: [width, height]}: any) {
        const frame = new ImageData(width, height);
        for (let y = 0; y < height; y++) {
          for (let x = 0; x < width; x++) {
            // A pattern of waves that moves right as `shift` grows. It stays between 8 and 248, so
            // no value is cut off at the ends of a byte.
            const grey = 128 + 60 * Math.sin((x - shift) / 5) + 60 * Math.sin(y / 6);
            frame.data.set([grey, grey, grey, 255], 4 * (y * width + x));
          }
        }
        return frame;
      }
    });
    vm.extensionManager.loadExtensionIdSync('videoSensing');
    await until(() => asked.length);
    const run = (opcode: string, args: object, target = stage) =>
      vm.runtime.getOpcodeFunction(`videoSensing_${opcode}`)(args, {target});
    // A wide stage shows the picture in its middle only.
    vm.setStageSize(960, 360);
    // Stands at x 300 to 400, beside the picture, so its motion has to be 0 even while the stage
    // sees some.
    const beside = {getBounds: () => ({left: 300, right: 400, top: 50, bottom: -50})};
    const measure = () => [
      run('videoOn', {ATTRIBUTE: 'motion', SUBJECT: 'Stage'}),
      run('videoOn', {ATTRIBUTE: 'direction', SUBJECT: 'Stage'}),
      run('videoOn', {ATTRIBUTE: 'motion', SUBJECT: 'this sprite'}, beside)
    ];
    const results = [];
    // The first picture has none before it to be compared with, so its result is skipped below.
    // Then come one at rest, one moved right, one moved left and one at rest again.
    for (const move of [0, 0, 2, -2, 0]) {
      shift += move;
      vm.runtime.currentMSecs += 50;
      vm.runtime.emit('AFTER_EXECUTE');
      results.push(measure());
    }
    // The last picture did not move, so a threshold of 10 must not be passed.
    const fires = run('whenMotionGreaterThan', {REFERENCE: 10});
    run('videoToggle', {VIDEO_STATE: 'off'});
    // Another project, which has none of these blocks.
    stage.videoState = 'on';
    vm.runtime.emit('PROJECT_LOADED');
    // A mark between what loading does and what the blocks do afterwards: the expected list has
    // the camera coming on only after it, when `measure` runs blocks again.
    asked.push('loaded');
    measure();
    await until(() => asked.at(-1) === 'on');
    return {results, fires, asked};
  });
  const [, still, right, left, rest] = motions.results;
  expect([still, rest]).toEqual([
    [0, 0, 0],
    [0, 0, 0]
  ]);
  expect([right[2], left[2]]).toEqual([0, 0]);
  // Right is direction 90 and left is -90, as for sprites.
  expect([right[0] > 30, Math.abs(right[1] - 90) < 5, left[0] > 30, Math.abs(left[1] + 90) < 5]).toEqual([
    true,
    true,
    true,
    true
  ]);
  expect(motions).toMatchObject({fires: false, asked: ['on', 'off', 'off', 'loaded', 'on']});
});

it('keys of the board start scripts again and again, and in order', async () => {
  const result = await page.evaluate(() => {
    const {b, createSmallProject, VM} = window.bench;
    const vm = new VM();
    vm.extensionManager.loadExtensionIdSync('makeymakey');
    const change = (name: string) => b('data_changevariableby', {VALUE: 1}, {VARIABLE: [name, name]});
    const {
      targets: [stage]
    } = createSmallProject(
      [
        {name: 'Stage', variables: {held: 0, code: 0}},
        {
          name: 'A',
          scripts: [
            [b('makeymakey_whenMakeyKeyPressed', {KEY: 'SPACE'}), change('held')],
            [b('makeymakey_whenCodePressed', {SEQUENCE: 'UP DOWN'}), change('code')]
          ]
        }
      ],
      vm.runtime
    );
    // Sends keys the way the page does, as a press or, with `isDown` false, a release.
    const press = (key: string, keyCode: number, isDown = true) => vm.postIOData('keyboard', {key, keyCode, isDown});
    for (let i = 0; i < 4; i++) vm.runtime._step();
    press(' ', 32);
    // The key stays down for ten steps, in which the script is expected to start five times, not
    // just once.
    for (let i = 0; i < 10; i++) vm.runtime._step();
    press(' ', 32, false);
    // Up and then down, in the order the block names. Both stay pressed for the ten steps that
    // follow, and still the sequence counts once.
    press('ArrowUp', 38);
    press('ArrowDown', 40);
    for (let i = 0; i < 10; i++) vm.runtime._step();
    return [stage.variables.held.value, stage.variables.code.value];
  });
  expect(result).toEqual([5, 1]);
});

it('speech ends though the system has no voice, and texts stay as they are without a translator', async () => {
  const result = await page.evaluate(async () => {
    const {createSmallProject, VM} = window.bench;
    const vm = new VM();
    const {
      targets: [stage]
    } = createSmallProject([{name: 'A'}], vm.runtime);
    for (const id of ['text2speech', 'translate']) vm.extensionManager.loadExtensionIdSync(id);
    const run = (opcode: string, args: object = {}) => vm.runtime.getOpcodeFunction(opcode)(args, {target: stage});
    run('text2speech_setVoiceBlock', {VOICE: 'squeak'});
    run('text2speech_setLanguageBlock', {LANGUAGE: 'Spanish'});
    const speaking = run('text2speech_speakAndWaitBlock', {WORDS: 'hola'});
    // Should the speech never end by itself, stopping the project has to end it; otherwise the
    // wait below would hang until the test runs out of time.
    setTimeout(() => vm.stopAll(), 100);
    await speaking;
    // The results are put in without waiting, so both translate blocks must give plain texts here:
    // a promise inside the list would not arrive as its text.
    return [
      stage.textToSpeechLanguage,
      run('translate_getTranslate', {WORDS: 'hello', LANGUAGE: 'es'}),
      run('translate_getViewerLanguage')
    ];
  });
  // The language was set by its name, "Spanish", and is stored as the code "es".
  expect(result).toEqual(['es', 'hello', 'English']);
});
