/*
 * Runs the VM with a real renderer in a browser page and checks what becomes of costumes from edit
 * to stage, archive and copy. Setup loads a project of a stage and one sprite into `window.vm`,
 * and the tests share that page, so each starts from the project that the one before has left.
 * What stands inside `page.evaluate` runs in the page: it sees none of the variables out here, and
 * only plain data comes back for the assertions.
 */
import {afterAll, beforeAll, expect, it} from 'vitest';
import type {Page} from 'playwright-core';
import {startBrowserBench, type BrowserBench} from '../../testing/browser';
import type {VM} from '../virtual-machine';

declare const window: {bench: typeof import('../../tools/project/play'); vm: VM};

let bench: BrowserBench;
let page: Page;
beforeAll(async () => {
  bench = await startBrowserBench();
  page = await bench.open('tools/project/play.ts', {width: 480, height: 360});
  // The stage and the sprite both get this list, so each starts with exactly one costume. The
  // later count of stage costumes, from 1 to 2, depends on that.
  const costumes = [
    {
      name: 'blank',
      assetId: 'cd21514d0531fdffb22204e0ec5ed84a',
      dataFormat: 'svg',
      md5ext: 'cd21514d0531fdffb22204e0ec5ed84a.svg',
      rotationCenterX: 0,
      rotationCenterY: 0
    }
  ];
  const target = {
    variables: {},
    lists: {},
    broadcasts: {},
    blocks: {},
    comments: {},
    currentCostume: 0,
    costumes,
    sounds: [],
    volume: 100
  };
  const project = JSON.stringify({
    monitors: [],
    extensions: [],
    meta: {semver: '3.0.0', vm: '0.2.0', agent: ''},
    targets: [
      {
        ...target,
        isStage: true,
        name: 'Stage',
        layerOrder: 0,
        tempo: 60,
        videoTransparency: 50,
        videoState: 'on',
        textToSpeechLanguage: null
      },
      {
        ...target,
        isStage: false,
        name: 'Cat',
        layerOrder: 1,
        visible: true,
        x: 0,
        y: 0,
        size: 100,
        direction: 90,
        draggable: false,
        rotationStyle: 'all around'
      }
    ]
  });
  // The project goes in as an argument, since the function cannot reach `project` from inside the
  // page.
  await page.evaluate(async text => {
    window.vm = await window.bench.play(new TextEncoder().encode(text).buffer);
  }, project);
});
afterAll(() => bench.close());

/** The colour in the middle of the stage. */
async function centre(): Promise<number[]> {
  // The page is 480 by 360, so 240, 180 is its middle. Drawing before the skin is ready could show
  // the picture of an earlier costume. Alpha is left out of the result.
  return page.evaluate(async () => {
    const {renderer} = window.vm;
    await renderer!.whenSkinReady(window.vm.editingTarget!.getCurrentCostume().skinId!);
    renderer!.draw();
    return Array.from(renderer!.extractColor(240, 180, 1).data.subarray(0, 3));
  });
}

it('shows edited costumes at once, saves them and takes them along', async () => {
  await page.evaluate(() => {
    const svg =
      '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><rect width="40" height="40" fill="#f00"/></svg>';
    // The centre 20, 20 of a 40 by 40 picture puts its middle on the sprite's position, which is
    // the point that `centre` reads.
    window.vm.updateSvg(0, svg, 20, 20);
  });
  expect(await centre()).toEqual([255, 0, 0]);

  const copied = await page.evaluate(async () => {
    const {vm} = window;
    await vm.duplicateCostume(0);
    const pixels = new ImageData(8, 8);
    // Four bytes make a pixel, so each step writes one in opaque blue.
    for (let i = 0; i < pixels.data.length; i += 4) pixels.data.set([0, 0, 255, 255], i);
    vm.updateBitmap(1, pixels, 4, 4, 2);
    // The PNG is encoded after updateBitmap has returned. Without this wait, `md5` and the asset
    // could still be those from before the drawing.
    await vm.whenEncoded();
    return vm.editingTarget!.getCostumes().map(({name, dataFormat, bitmapResolution, md5, asset}) => ({
      name,
      dataFormat,
      bitmapResolution,
      stored: md5 === `${asset!.assetId}.${dataFormat}`
    }));
  });
  expect(copied).toEqual([
    {name: 'blank', dataFormat: 'svg', bitmapResolution: 1, stored: true},
    {name: 'blank2', dataFormat: 'png', bitmapResolution: 2, stored: true}
  ]);
  expect(await centre()).toEqual([0, 0, 255]);

  const images = await page.evaluate(async () => {
    // Of 64 bytes, every fourth from the first is 0 and the rest are 255: 16 opaque cyan pixels, a
    // colour not used before. Nothing waits for the encoder between this edit and the save.
    const {vm} = window;
    // Who saves in the same turn gets the picture, too.
    vm.updateBitmap(
      1,
      new ImageData(
        new Uint8ClampedArray(64).fill(255).map((value, i) => (i % 4 ? value : 0)),
        4
      ),
      2,
      2,
      2
    );
    const bytes = await vm.saveProjectSb3('arraybuffer');
    await vm.loadProject(bytes);
    await vm.duplicateSprite(vm.editingTarget!.id);
    // Thirty characters are enough to tell the formats apart: the prefix of a PNG data URL takes
    // 22 and leaves 8 of its data.
    return vm.runtime.targets[2].getCostumes().map((_, i) => vm.getCostume(i)!.slice(0, 30));
  });
  expect(images).toEqual(['<svg xmlns="http://www.w3.org/', 'data:image/png;base64,iVBORw0K']);
  expect(await centre()).toEqual([0, 255, 255]);
});

it("tells the user's edits from those of others that wait for their costume", async () => {
  const changes = await page.evaluate(async () => {
    const {vm} = window;
    const [stage, cat] = vm.runtime.targets;
    const seen: string[] = [];
    vm.on('PROJECT_CHANGED', source => seen.push(`${source}: ${cat.getName()}, ${stage.getCostumes().length}`));
    const costume = stage.getCostumes()[0];
    // Not awaited yet, so that the renaming falls into the time in which the costume is loading.
    // Awaiting it here would leave no overlap to test.
    const remote = vm.withChangeSource('replay', () => vm.addCostume(costume.md5, costume, stage.id));
    vm.renameSprite(cat.id, 'Tiger');
    await remote;
    return seen;
  });
  expect(changes).toEqual(['user: Tiger, 1', 'replay: Tiger, 2']);
});

it('shows a large project before all its drawings are decoded, and lets scripts wait for them', async () => {
  const result = await page.evaluate(async () => {
    const {vm} = window;
    const count = 300;
    // The number in the id makes each of the 300 files different.
    const drawing = (i: number): string =>
      `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40"><rect id="r${i}" width="40" height="40"/></svg>`;
    const id = (i: number): string => String(i).padStart(32, '0');
    const files = Object.fromEntries(
      Array.from({length: count}, (_, i) => [
        `${id(i)}.svg`,
        new TextEncoder().encode(i === 100 ? drawing(i).replace('/>', '>') : drawing(i))
      ])
    );
    const costume = (i: number): object => ({
      name: `c${i}`,
      assetId: id(i),
      dataFormat: 'svg',
      md5ext: `${id(i)}.svg`,
      rotationCenterX: 20,
      rotationCenterY: 20
    });
    const block = (opcode: string, more: object): object => ({
      opcode,
      next: null,
      parent: null,
      inputs: {},
      fields: {},
      shadow: false,
      topLevel: false,
      ...more
    });
    // The script switches to c299, the last costume, and only then stores whether Cat touches Dog.
    // Both stand at 0, 0 with squares of 40, so the answer is true once the drawings are there.
    const blocks = {
      flag: block('event_whenflagclicked', {next: 'wear', topLevel: true, x: 0, y: 0}),
      wear: block('looks_switchcostumeto', {parent: 'flag', next: 'note', inputs: {COSTUME: [1, 'menu']}}),
      menu: block('looks_costume', {parent: 'wear', shadow: true, fields: {COSTUME: [`c${count - 1}`, null]}}),
      note: block('data_setvariableto', {
        parent: 'wear',
        inputs: {VALUE: [3, 'touching', [10, '']]},
        fields: {VARIABLE: ['hit', 'hit']}
      }),
      touching: block('sensing_touchingobject', {parent: 'note', inputs: {TOUCHINGOBJECTMENU: [1, 'whom']}}),
      whom: block('sensing_touchingobjectmenu', {
        parent: 'touching',
        shadow: true,
        fields: {TOUCHINGOBJECTMENU: ['Dog', null]}
      })
    };
    const target = (name: string, costumes: object[], more: object): object => ({
      isStage: false,
      name,
      variables: {},
      lists: {},
      broadcasts: {},
      blocks: {},
      comments: {},
      currentCostume: 0,
      costumes,
      sounds: [],
      volume: 100,
      visible: true,
      x: 0,
      y: 0,
      ...more
    });
    const costumes = Array.from({length: count}, (_, i) => costume(i));
    const project = {
      monitors: [],
      extensions: [],
      meta: {semver: '3.0.0'},
      targets: [
        target('Stage', [costume(0)], {isStage: true, layerOrder: 0, variables: {hit: ['hit', '']}}),
        target('Dog', [costume(0)], {layerOrder: 1}),
        target('Cat', costumes, {layerOrder: 2, blocks})
      ]
    };
    await vm.loadProject(project, {files, isShownEarly: true});
    const cat = vm.runtime.getSpriteTargetByName('Cat')!;
    const isBroken = (): boolean => Boolean(cat.getCostumes()[100].broken);
    // Taken before anything else is awaited, while costumes are still outstanding and number 100
    // has not yet turned out to be broken.
    const early = {isWaiting: vm.runtime.laterCostumes !== null, isBroken: isBroken()};
    vm.greenFlag();
    const hit = vm.runtime.getTargetForStage()!.variables.hit;
    // Looks every 20 milliseconds, at most 500 times, so a script that never gets on fails the
    // assertion after about ten seconds.
    for (let i = 0; i < 500 && hit.value === ''; i++) await new Promise(resolve => setTimeout(resolve, 20));
    const broken = cat.getCostumes().filter(one => one.broken).length;
    return {early, hit: hit.value, isBroken: isBroken(), broken};
  });
  expect(result).toEqual({early: {isWaiting: true, isBroken: false}, hit: true, isBroken: true, broken: 1});
});

it('brings a deleted sprite back to where it was, also beyond the edge of the stage', async () => {
  const place = await page.evaluate(async () => {
    const {vm} = window;
    const sprite = vm.runtime.targets.find(({isStage}) => !isStage)!;
    Object.assign(sprite, {x: 4000, y: -3000});
    // deleteSprite returns the function that undoes it, which is called at once.
    await vm.deleteSprite(sprite.id)!();
    return [vm.editingTarget!.x, vm.editingTarget!.y];
  });
  expect(place).toEqual([4000, -3000]);
});
