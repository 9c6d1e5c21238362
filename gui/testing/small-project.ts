/*
 * Builds small Scratch projects and hands them over as an object, as a zipped file, or loaded into
 * an open editor. `smallProject` fills in what the caller leaves out, and the two functions after
 * it work from its result. Scripts for it can be made with `block` and `forever`, and monitors
 * with the two monitor helpers.
 */
import {createHash} from 'node:crypto';
import type {Page} from 'playwright-core';
import {writeZip} from '../../storage/zip-archive';

const picture =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 40 40">' +
  '<circle cx="20" cy="20" r="20" fill="#f08030"/><path d="M20 20h18" stroke="#203040" stroke-width="3"/></svg>';
/**
 * The hash of the picture's text names the asset, so costumes, `files` and `loadSmallProject` go
 * on agreeing when the drawing is changed.
 */
const assetId = createHash('md5').update(picture).digest('hex');
const costume = (name: string) => ({
  assetId,
  name,
  md5ext: `${assetId}.svg`,
  dataFormat: 'svg',
  rotationCenterX: 20,
  rotationCenterY: 20
});

/** Every asset store has this empty drawing. */
const BLANK = 'cd21514d0531fdffb22204e0ec5ed84a';

type Scripts = Record<string, object>;

/** A block as project files hold it; one without a parent begins a script. */
export const block = (opcode: string, parent: string | null, next: string | null, inputs = {}, fields = {}) => ({
  opcode,
  next,
  parent,
  inputs,
  fields,
  shadow: false,
  topLevel: parent === null,
  x: 0,
  y: 0
});

/** The blocks that the green flag repeats for ever. */
export function forever(...bodies: Array<[opcode: string, inputs?: object, fields?: object]>): Scripts {
  // With two bodies, `body0` has `loop` as its parent and `body1` as its next; `body1` has `body0`
  // as its parent and null as its next. The ids are fixed, so of two results merged into one
  // object the later replaces the earlier.
  const scripts: Scripts = {
    flag: block('event_whenflagclicked', null, 'loop'),
    loop: block('control_forever', 'flag', null, {SUBSTACK: [2, 'body0']})
  };
  for (const [i, [opcode, inputs, fields]] of bodies.entries()) {
    const next = bodies[i + 1] ? `body${i + 1}` : null;
    scripts[`body${i}`] = block(opcode, i ? `body${i - 1}` : 'loop', next, inputs, fields);
  }
  return scripts;
}

export interface SmallProject {
  /** By id: name and value. */
  variables?: Record<string, [name: string, value: unknown, isCloud?: boolean]>;
  /**
   * By id: name and items.
   */
  lists?: Record<string, [string, unknown[]]>;
  monitors?: object[];
  /** Of the stage. */
  blocks?: Scripts;
  /** Orange discs, 40 wide. */
  sprites?: Array<{name: string; blocks?: Scripts; [member: string]: unknown}>;
  extensions?: string[];
  extensionURLs?: Record<string, string>;
}

const monitor = {spriteName: null, width: 0, height: 0, visible: true};
/**
 * The id has to be the one that the variable has in `variables`. `more` is spread last and can
 * replace each default, such as the place or the slider's range.
 */
export const variableMonitor = (id: string, name: string, more: object = {}) => ({
  ...monitor,
  id,
  mode: 'default',
  opcode: 'data_variable',
  params: {VARIABLE: name},
  value: 0,
  x: 5,
  y: 5,
  sliderMin: 0,
  sliderMax: 100,
  isDiscrete: true,
  ...more
});
export const listMonitor = (id: string, name: string, more: object = {}) => ({
  ...monitor,
  id,
  mode: 'list',
  opcode: 'data_listcontents',
  params: {LIST: name},
  value: [],
  x: 150,
  y: 5,
  ...more
});

const target = {
  variables: {},
  lists: {},
  broadcasts: {},
  comments: {},
  blocks: {},
  currentCostume: 0,
  sounds: [],
  volume: 100
};
/**
 * Its drawing is not among `files`, because asset stores have it already.
 */
const backdrop = {...costume('backdrop'), assetId: BLANK, md5ext: `${BLANK}.svg`};

const files = {[`${assetId}.svg`]: picture};

export function smallProject(given: SmallProject): object {
  const {
    variables = {},
    lists = {},
    monitors = [],
    blocks = {},
    sprites = [],
    extensions = [],
    extensionURLs = {}
  } = given;
  // Layers count up from the stage's 0, so the first sprite gets 1. The sprite's own members are
  // spread last: they may replace each default, such as the place or the costumes, and its
  // `blocks` take the place of the empty ones in `target`.
  return {
    targets: [
      {...target, isStage: true, name: 'Stage', layerOrder: 0, variables, lists, blocks, costumes: [backdrop]},
      ...sprites.map((sprite, i) => ({
        ...target,
        isStage: false,
        layerOrder: i + 1,
        visible: true,
        x: 0,
        y: 0,
        size: 100,
        direction: 90,
        draggable: false,
        rotationStyle: 'all around',
        costumes: [costume('disc')],
        ...sprite
      }))
    ],
    monitors,
    extensions,
    extensionURLs,
    meta: {semver: '3.0.0', vm: '0.1.0', agent: ''}
  };
}

/** The project as a file, with further files of its own. */
export function smallProjectFile(given: SmallProject, more: Record<string, Uint8Array> = {}): Promise<Uint8Array> {
  const texts = {'project.json': JSON.stringify(smallProject(given)), ...files};
  // The texts become bytes here, as the caller's further files already are.
  const encoded = Object.entries(texts).map(([name, text]) => [name, new TextEncoder().encode(text)] as const);
  return writeZip([...encoded, ...Object.entries(more)].map(([name, data]) => ({name, data, compression: 'DEFLATE'})));
}

/** Shows the project in the editor. */
export async function loadSmallProject(page: Page, given: SmallProject): Promise<void> {
  await page.evaluate(
    async ([json, name, svg]) => {
      // The project crosses into the page as JSON text, and the picture is encoded there. The
      // machine is started only when loading has finished.
      await window.vm!.loadProject(JSON.parse(json), {files: {[name]: new TextEncoder().encode(svg)}});
      window.vm!.start();
    },
    [JSON.stringify(smallProject(given)), `${assetId}.svg`, picture]
  );
}
