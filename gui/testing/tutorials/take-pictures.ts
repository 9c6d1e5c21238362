/*
 * Drives the built editor in a browser and turns what it shows into small WebP pictures for the
 * tutorials, in a folder for each language. Two pages work together: the editor is loaded with
 * blocks and photographed, and a board of the picture's size lays the cut-outs out as HTML and is
 * photographed in turn. Cut-outs travel between them as data URLs inside HTML strings, until
 * `#save` writes the result to disk. The steps must run one after the other, because each `#show`
 * replaces the project that the picture methods then measure.
 */
import {mkdirSync, writeFileSync} from 'node:fs';
import {join} from 'node:path';
import type {Locator, Page} from 'playwright-core';
import {startBuiltPage} from '../built-page';
import {projectBlocks} from './project-blocks';
import {languages, tutorials, type Language, type StepBlock} from './scripts';

/**
 * In CSS pixels. Both pages have a device scale factor of 2, so the files get 768 by 496 pixels.
 */
const WIDTH = 384;
const HEIGHT = 248;
/**
 * The id of the one variable that scripts may use. The blocks and the stage's list of variables
 * must have the same one.
 */
const VARIABLE = 'variable';
/** Blocks as small as this can still be read. */
const READABLE = 0.75;
const GROUND = '#f9f9f9';
/** Which category was used last means nothing in a picture. What is cut out stands on the picture's own ground. */
const plain = `
  .categorySelected { background: none !important; }
  .categorySelected * { font-weight: normal !important; letter-spacing: normal !important; }
  .blocklyToolboxDiv, .blocklySvg { background: ${GROUND} !important; }
  .blocklyMainBackground { fill: none !important; }`;

/**
 * In CSS pixels from the top left corner of the viewport, as Playwright measures elements and cuts
 * out screenshots.
 */
interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Takes the pictures of all tutorials, or of the named ones, in the built editor, into a folder for each language. */
export async function takePictures(folder: string, wanted: readonly string[]): Promise<void> {
  const built = await startBuiltPage();
  try {
    for (const language of Object.keys(languages) as Language[]) {
      mkdirSync(join(folder, language), {recursive: true});
      const editor = await built.open({
        viewport: {width: 1700, height: 1000},
        deviceScaleFactor: 2,
        query: `?locale=${language}`
      });
      const board = await built.browser.newPage({viewport: {width: WIDTH, height: HEIGHT}, deviceScaleFactor: 2});
      await new Pictures(editor, board, language, join(folder, language)).take(wanted);
      await board.close();
      await editor.close();
    }
  } finally {
    // Runs also when a picture fails; the error still reaches the caller.
    await built.close();
  }
}

class Pictures {
  constructor(
    readonly editor: Page,
    readonly board: Page,
    readonly language: Language,
    readonly folder: string
  ) {}

  async take(wanted: readonly string[]): Promise<void> {
    // An empty list means everything. `clicks` is a name of its own beside those of the tutorials.
    if (wanted.length === 0 || wanted.includes('clicks')) await this.#clicks();
    for (const [name, {scripts, steps, result, cover}] of Object.entries(tutorials)) {
      if (wanted.length > 0 && !wanted.includes(name)) continue;
      // The scripts must name a sound that the project has, so its name is read from the loaded
      // project. `#show` leaves the sounds as they are.
      const sound = await this.editor.evaluate(() => window.vm!.runtime.targets.at(-1)!.getSounds()[0].name);
      const all = scripts(languages[this.language], sound);
      for (const step of steps) {
        await this.#show(all, step);
        await this.#save(`${name}-${step}`, await this.#scriptPicture());
      }
      // Infinity lies past the number of any step.
      await this.#show(all, Infinity);
      await this.#save(`${name}-run`, await this.#resultPicture(result));
      // The cover is taken only once, from the English editor, and gets the tutorial's bare name.
      if (this.language !== 'en') continue;
      await this.#show(cover.scripts, Infinity);
      await this.#run(2500);
      const stage = await this.#shot(await this.#stage());
      // Multiplying turns the white of the stage into the cover's colour and leaves black as it
      // is.
      await this.#save(
        name,
        `<body style="background: ${cover.color}">
        <img style="width: ${cover.zoom * 100}%; mix-blend-mode: multiply" src="${stage}">`
      );
    }
  }

  /** What to press, one after the other. */
  async #clicks(): Promise<void> {
    const {editor} = this;
    const {pen, music, makeVariable, score} = languages[this.language];
    const dialog = editor.locator('.modal-window');
    const close = dialog.locator('.addon-window-btn-close');

    const button = editor.locator('[data-extension-button]');
    // Taken before the click, because the dialog then opens over the page.
    const addExtension = await this.#clickPicture(button);
    await button.click();
    // The tiles are photographed but not pressed, so the dialog stays open for both rounds.
    for (const [name, text] of [
      ['add-pen', pen],
      ['add-music', music]
    ]) {
      const tile = dialog
        .locator('article')
        .filter({has: editor.getByText(text, {exact: true})})
        .first();
      const choose = await this.#clickPicture(tile, 0.8);
      await this.#save(name, rows(addExtension + arrow, choose + arrow + (await this.#clickPicture(close))));
    }
    // Locators search anew at each use: `dialog` and `close` find this window here and the one for
    // the variable's name further down.
    await close.click();

    const category = await this.#categoryPicture('variables');
    await editor.locator('.scratchCategoryId-variables').click();
    const make = editor.locator('.blocklyFlyoutButton', {hasText: makeVariable});
    const makePicture = await this.#clickPicture(make);
    await make.click();
    await dialog.locator('input[type="text"], input:not([type])').first().fill(score);
    const ok = await this.#clickPicture(dialog.locator('.button-primary'), 0.66, dialog);
    await this.#save('make-variable', rows(category + arrow + makePicture + arrow, ok));
    // Closed without pressing OK, so no variable is made.
    await close.click();
  }

  /** With a ring around it, alone or in what it is a part of. */
  async #clickPicture(target: Locator, scale = 1, whole = target): Promise<string> {
    // Comes first: the surrounding part is measured only once the target has stopped moving.
    const box = await this.#restingBox(target);
    const clip = (await whole.boundingBox())!;
    const radius = await whole.evaluate(element => parseFloat(getComputedStyle(element).borderRadius));
    return ringed(await this.#shot(clip), clip, box, scale, radius);
  }

  /** What scrolls or opens comes to rest. */
  async #restingBox(target: Locator): Promise<Box> {
    // Returns when two measurements 400 ms apart are equal, so it waits at least once. An
    // invisible element has no box and keeps the loop going; there is no limit on the number of
    // rounds.
    for (let last = ''; ;) {
      const box = await target.boundingBox();
      if (box && last === JSON.stringify(box)) return box;
      last = JSON.stringify(box);
      await this.editor.waitForTimeout(400);
    }
  }

  /**
   * Takes the open project as JSON, puts other blocks into its first sprite and loads it again, so
   * costumes and sounds stay. Afterwards the script stands at full size beside the palette, where
   * the picture methods expect it.
   */
  async #show(scripts: StepBlock[][], step: number): Promise<void> {
    const {score} = languages[this.language];
    const blocks = projectBlocks(scripts, step, {[score]: VARIABLE});
    // This function runs in the browser and cannot see the constants of this module, so all it
    // needs is handed over as arguments. The "VARIABLE" that it searches for is the name of a
    // block's field, not the constant.
    await this.editor.evaluate(
      async ([json, id, name]) => {
        const vm = window.vm!;
        vm.stopAll();
        const project = JSON.parse(vm.toJSON());
        const sprite = project.targets[1];
        // A former run may have moved or turned the sprite or changed its costume.
        Object.assign(sprite, {blocks: JSON.parse(json), x: 0, y: 0, direction: 90, currentCostume: 0});
        project.targets[0].variables = json.includes('"VARIABLE"') ? {[id]: [name, 0]} : {};
        project.monitors = [];
        // Opcodes begin with their extension: a block "pen_penDown" puts `pen` on the list.
        project.extensions = ['pen', 'music'].filter(extension => json.includes(`"${extension}_`));
        await vm.loadProject(project);
        vm.start();
      },
      [JSON.stringify(blocks), VARIABLE, score]
    );
    await this.editor.waitForTimeout(700);
    await this.editor.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      // In its usual size the text would be hard to read.
      workspace.setScale(1);
      const palette = document.querySelector('.blocklyFlyout')!.getBoundingClientRect();
      const first = workspace.getTopBlocks(true)[0].getSvgRoot().getBoundingClientRect();
      // How far the first block is from its place, 30 pixels right of the palette's edge and below
      // its top. With the edge at 310 and the block at 500, dx is -160 and the script moves left.
      // Measured after the scaling, which shifts the blocks.
      const [dx, dy] = [palette.right + 30 - first.left, palette.top + 30 - first.top];
      workspace.scroll(workspace.scrollX + dx, workspace.scrollY + dy);
    });
    await this.editor.waitForTimeout(300);
  }

  /** The script with what is new outlined, and the categories that it comes from. */
  async #scriptPicture(): Promise<string> {
    // Everything is measured in one call, in viewport pixels, and the helpers stand inside because
    // only this function reaches the page.
    const {script, added, tops, categories} = await this.editor.evaluate(() => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      // The smallest rectangle around all the blocks. It needs at least one, since the minimum of
      // nothing is Infinity; a step therefore has to add a block.
      const boxOf = (blocks: any[]): Box => {
        const boxes = blocks.map(block => block.getSvgRoot().getBoundingClientRect());
        const [x, y] = [Math.min(...boxes.map(box => box.left)), Math.min(...boxes.map(box => box.top))];
        return {
          x,
          y,
          width: Math.max(...boxes.map(box => box.right)) - x,
          height: Math.max(...boxes.map(box => box.bottom)) - y
        };
      };
      const categoryOf = (type: string): string | undefined =>
        workspace
          .getToolbox()
          .getToolboxItems()
          .find(({json: {contents = [], custom}}: any) => {
            // Some categories have no fixed list: a callback makes their blocks from the state of
            // the workspace.
            const changing = custom ? workspace.getToolboxCategoryCallback(custom)(workspace) : [];
            const listed = [...contents.map(({blockxml}: any) => blockxml), ...changing];
            return listed.some(xml => xml?.getAttribute?.('type') === type);
          })?.json.id;
      const all = workspace.getAllBlocks(true);
      const fresh = all.filter((block: any) => block.id.startsWith('new'));
      for (const block of fresh) {
        // Only the block's own outline: blocks nested in it have paths of their own deeper down.
        const path = block.getSvgRoot().querySelector(':scope > path');
        Object.assign(path.style, {stroke: '#1d2a44', strokeWidth: '4'});
      }
      const top = workspace.getTopBlocks(true);
      const tops = [];
      // Follows the first script from block to block without entering loops or inputs, so a
      // shortened picture cannot begin inside one.
      for (let block = top[0]; block; block = block.getNextBlock())
        tops.push(block.getSvgRoot().getBoundingClientRect().top);
      // Scripts that begin with a new block are shown alone. Without any, those that contain a new
      // block are shown.
      const freshTop = top.filter((block: any) => block.id.startsWith('new'));
      return {
        script: boxOf(
          freshTop.length
            ? freshTop
            : top.filter((block: any) => block.getDescendants(false).some((child: any) => fresh.includes(child)))
        ),
        added: boxOf(fresh),
        tops,
        categories: [...new Set(fresh.flatMap(({type}: any) => categoryOf(type) ?? []))] as string[]
      };
    });
    const chips = [];
    for (const category of categories) chips.push(await this.#categoryPicture(category));
    // Leaves room for the outline, half of whose 4 pixels lies outside the block.
    const margin = 6;
    const clip = {
      x: script.x - margin,
      y: script.y - margin,
      width: script.width + 2 * margin,
      height: script.height + 2 * margin
    };
    // 110 pixels of the width are kept for the categories and the arrow, which leaves 274 by 232.
    const room = {width: WIDTH - 110, height: HEIGHT - 16};
    const scaleFrom = (top: number): number =>
      Math.min(1, room.width / clip.width, room.height / (clip.y + clip.height - top));
    // Of a long script only the end with what is new, from a whole block on, where that can then be read better.
    const starts = [clip.y, ...tops.filter(top => top > script.y && top <= added.y + 1).map(top => top - margin)];
    // The readable size, or what the latest start reaches if that is less, so `find` always has a
    // match. For a script 600 high, starts at 0, 200 and 320 give 0.39, 0.58 and 0.83: the third
    // is taken. Without the third, the limit drops to 0.58 and the second is.
    const wanted = Math.min(READABLE, scaleFrom(starts.at(-1)!));
    const start = starts.find(top => scaleFrom(top) >= wanted)!;
    if (start > clip.y) await this.#hideBlocksAbove(start);
    const shown = {...clip, y: start, height: clip.y + clip.height - start};
    return `${column(chips)}<img style="width: ${clip.width * scaleFrom(start)}px" src="${await this.#shot(shown)}">`;
  }

  /** Else their lower edges would show above the first block of the picture. */
  async #hideBlocksAbove(edge: number): Promise<void> {
    await this.editor.evaluate(y => {
      const [first] = (window as any).ScratchBlocks.getMainWorkspace().getTopBlocks(true);
      // Each block's element contains those that follow it, and they would inherit `hidden`. That
      // is why the later ones are set to `visible` expressly.
      for (let block = first; block; block = block.getNextBlock()) {
        const root = block.getSvgRoot();
        root.style.visibility = root.getBoundingClientRect().top < y ? 'hidden' : 'visible';
      }
    }, edge);
  }

  async #categoryPicture(id: string): Promise<string> {
    const box = (await this.editor.locator(`.scratchCategoryId-${id}`).boundingBox())!;
    // The screenshot has two pixels for each CSS pixel; without a width it would appear twice as
    // large.
    return `<img style="width: ${box.width}px" src="${await this.#shot(box)}">`;
  }

  async #resultPicture({after, keys, typed, isClicked}: (typeof tutorials)[string]['result']): Promise<string> {
    const flag = (await this.editor.locator('[class*="green-flag"]').first().boundingBox())!;
    const start = keys
      ? keys.map(key => `<kbd>${key}</kbd>`)
      : [`<span><img style="width: ${flag.width * 1.6}px" src="${await this.#shot(flag)}"></span>`];
    // With keys the flag is not pressed, and the stage is taken as it stands after loading.
    if (!keys) await this.#run(after);
    if (typed) {
      await this.editor.locator('[class*="question"] input').fill(languages[this.language][typed]);
      await this.editor.keyboard.press('Enter');
      await this.editor.waitForTimeout(500);
    }
    // Scripts are stopped and the sprite gets a fixed place, so that it cannot move between being
    // measured and being photographed.
    if (isClicked) {
      await this.editor.evaluate(() => {
        window.vm!.stopAll();
        window.vm!.runtime.targets[1].setXY(90, 50);
      });
      await this.editor.waitForTimeout(500);
    }
    const stage = await this.#stage();
    const {left, right, top, bottom} = await this.editor.evaluate(() => {
      return {...window.vm!.runtime.targets[1].getBounds()!};
    });
    // From stage coordinates, with the origin in the centre and y pointing up, to page pixels.
    // This takes one stage unit as one pixel. On a stage of 480 by 360 at (1200, 100), left 60 and
    // top 90 become x 1500 and y 190.
    const bird = {
      x: stage.x + stage.width / 2 + left,
      y: stage.y + stage.height / 2 - top,
      width: right - left,
      height: top - bottom
    };
    const picture = await this.#shot(stage);
    // For a stage of 480 by 360 the width decides: 274 / 480 = 0.57 is less than 228 / 360 = 0.63.
    const scale = Math.min((HEIGHT - 20) / stage.height, (WIDTH - 110) / stage.width);
    return column(start) + ringed(picture, stage, isClicked ? bird : null, scale, 8);
  }

  /**
   * Waits for a fixed time, not for the scripts to end: some may still be running in the picture.
   */
  async #run(time: number): Promise<void> {
    await this.editor.evaluate(() => window.vm!.greenFlag());
    await this.editor.waitForTimeout(time);
  }

  async #stage(): Promise<Box> {
    return (await this.editor.locator('canvas').first().boundingBox())!;
  }

  /**
   * Playwright applies the style only while it takes the screenshot, so the editor itself keeps
   * its look.
   */
  async #shot(clip: Box): Promise<string> {
    return `data:image/png;base64,${(await this.editor.screenshot({clip, style: plain})).toString('base64')}`;
  }

  async #save(name: string, html: string): Promise<void> {
    await this.board.setContent(`<style>${sheet}</style>${html}`);
    const png = (await this.board.screenshot()).toString('base64');
    // Playwright's screenshots are PNG or JPEG, so the browser's canvas does the conversion to
    // WebP.
    const webp = await this.board.evaluate(async text => {
      const picture = new Image();
      picture.src = `data:image/png;base64,${text}`;
      // Before this the picture has no size yet, and the canvas would be empty.
      await picture.decode();
      const canvas = Object.assign(document.createElement('canvas'), {width: picture.width, height: picture.height});
      canvas.getContext('2d')!.drawImage(picture, 0, 0);
      return canvas.toDataURL('image/webp', 0.85);
    }, png);
    writeFileSync(join(this.folder, `${name}.webp`), Buffer.from(webp.split(',')[1], 'base64'));
  }
}

/** A part of the page, with a ring around a part of that. */
function ringed(picture: string, clip: Box, box: Box | null, scale: number, radius: number): string {
  // The ring stands 6 pixels outside the box on each side, whatever the scale. A box 20 pixels
  // from the clip's left and 40 wide gets, at scale 0.5, left 10 - 6 = 4 and width 20 + 12 = 32.
  // Without a box there is no ring.
  const ring =
    box &&
    `<i style="left: ${(box.x - clip.x) * scale - 6}px; top: ${(box.y - clip.y) * scale - 6}px;
    width: ${box.width * scale + 12}px; height: ${box.height * scale + 12}px"></i>`;
  const size = `width: ${clip.width * scale}px; border-radius: ${radius * scale}px`;
  return `<div class="part"><img style="${size}" src="${picture}">${ring ?? ''}</div>`;
}

const arrow = `<svg width="18" height="18" viewBox="0 0 24 24" fill="none" stroke="#575e75" stroke-width="3"
  stroke-linecap="round" stroke-linejoin="round"><path d="M4 12h15M13 6l6 6-6 6"/></svg>`;

/** One step below the other. */
const rows = (...steps: string[]): string =>
  `<div class="rows">${steps.map(step => `<div>${step}</div>`).join('')}</div>`;

/** What is needed first. */
const column = (pictures: readonly string[]): string => `<div class="column">${pictures.join('')}</div>${arrow}`;

const sheet = `
  body { position: relative; display: flex; align-items: center; justify-content: center; gap: 8px; height: ${HEIGHT}px;
    margin: 0; overflow: hidden; background: ${GROUND}; font: bold 15px Helvetica, Arial, sans-serif; color: #3a4155; }
  .part { position: relative; }
  .part img { display: block; box-shadow: 0 0 0 1px #c9d2e0; }
  .rows { display: grid; gap: 16px; justify-items: center; }
  .rows > div { display: flex; align-items: center; gap: 14px; }
  i { position: absolute; border: 4px solid #e2541b; border-radius: 12px; box-sizing: border-box; }
  .column { display: grid; justify-items: center; gap: 4px; min-width: 60px; }
  .column span { padding: 4px; border: 4px solid #e2541b; border-radius: 12px; background: #e5f0ff; }
  kbd { padding: 8px 14px; border: 1px solid #99a0b3; border-bottom-width: 4px; border-radius: 8px; background: #fff; }`;
