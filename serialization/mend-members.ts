import {splitFirst} from '../common/names';

/** Damaged projects, in which anything may be anything. */
type Json = any;
/** The value as it must be; undefined when nothing can be made of it, and the member goes. */
type Mend = (value: Json) => Json;
type Members = Record<string, Mend>;

const isRecord = (value: Json): boolean => typeof value === 'object' && value !== null && !Array.isArray(value);

/** A number, also one that was written as text. */
export const number: Mend = value => {
  const read = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof read === 'number' && Number.isFinite(read) ? read : undefined;
};
const whole: Mend = value => (number(value) === undefined ? undefined : Math.round(number(value)));
const from =
  (least: number): Mend =>
  value =>
    whole(value) === undefined ? undefined : Math.max(least, whole(value));
const text: Mend = value => {
  if (value === null) return undefined;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
};
const link: Mend = value => (typeof value === 'string' || typeof value === 'number' ? String(value) : null);
const flag: Mend = value => (value === 'false' ? false : Boolean(value));
const flagText: Mend = value => String(flag(value));
/** What is there, but of another kind, may be all that somebody has of their work: nothing is put in its place. */
const list: Mend = value => value ?? [];
const record: Mend = value => value ?? {};
const matching =
  (pattern: RegExp): Mend =>
  value =>
    pattern.test(value) ? value : undefined;
const places = {x: number, y: number};

const META: Members = {vm: matching(/^\d+\.\d+\.\d+($|-)/), agent: text, origin: text};
const TARGET: Members = {
  size: number,
  direction: number,
  volume: number,
  tempo: number,
  videoTransparency: number,
  currentCostume: from(0),
  layerOrder: whole,
  isStage: flag,
  visible: flag,
  draggable: flag
};
const ASSET: Members = {
  assetId: matching(/^[a-f0-9]{32}$/i),
  md5ext: matching(/^[a-f0-9]{32}\.[a-z0-9]+$/i),
  bitmapResolution: whole,
  rotationCenterX: number,
  rotationCenterY: number,
  rate: whole,
  sampleCount: whole
};
const BLOCK: Members = {
  ...places,
  next: link,
  parent: link,
  comment: text,
  shadow: flag,
  topLevel: flag,
  inputs: record,
  fields: record
};
const MUTATION: Members = {
  tagName: () => 'mutation',
  children: list,
  proccode: text,
  argumentids: text,
  warp: flagText,
  hasnext: flagText
};
const COMMENT: Members = {...places, width: number, height: number, blockId: link, minimized: flag, text};
const SCRATCH_2: Members = {
  costumes: list,
  children: list,
  penLayerMD5: value => (typeof value === 'string' ? value : null),
  currentCostumeIndex: value => Math.max(0, number(value) ?? 0),
  tempoBPM: value => number(value) ?? 60,
  videoAlpha: value => Math.min(1, Math.max(0, number(value) ?? 0.5)),
  penLayerID: () => -1
};

/**
 * Brings single members of a project or sprite to the kind that the format asks for, in place: numbers that came as
 * text or as nothing, empty parts that were left out. Where sprites stand, colours, and what is wrong with the project
 * as a whole are left to the repair.
 */
export function mendMembers(root: Json): void {
  if (!isRecord(root)) return;
  if ('objName' in root) {
    complete(root, SCRATCH_2);
  } else if (Array.isArray(root.targets)) {
    root.targets = root.targets.filter(isRecord);
    for (const target of root.targets) mendTarget(target);
    // Without any mark, the name tells which one is the stage.
    if (!root.targets.some((target: Json) => target.isStage)) {
      for (const target of root.targets) target.isStage = target.name === 'Stage';
    }
    root.meta = {...root.meta, semver: '3.0.0'};
    mend(root.meta, META);
    complete(root, {
      monitors: value => list(value).filter((monitor: Json) => typeof monitor?.opcode === 'string'),
      extensions: value => list(value).filter((id: Json) => typeof id === 'string')
    });
  } else if ('costumes' in root) {
    mendTarget(root);
  }
}

function mendTarget(target: Json): void {
  mend(target, TARGET);
  target.isStage ??= false;
  if (typeof target.name !== 'string' || target.name === '_stage_') target.name = text(target.name) ?? 'Sprite';
  complete(target, {
    costumes: list,
    sounds: list,
    blocks: record,
    variables: record,
    lists: record,
    broadcasts: record,
    comments: record
  });
  for (const asset of [...target.costumes, ...target.sounds].filter(isRecord)) {
    mend(asset, ASSET);
    if (!asset.assetId && asset.md5ext) asset.assetId = splitFirst(asset.md5ext, '.')[0];
  }
  mendEach(target.blocks, mendBlock);
  mendEach(target.comments, comment => {
    if (!isRecord(comment)) return undefined;
    mend(comment, COMMENT);
    comment.text ??= '';
    return comment;
  });
  mendEach(target.broadcasts, text);
  mendEach(target.variables, variable =>
    Array.isArray(variable) && variable[2] !== true ? variable.slice(0, 2) : variable
  );
}

function mendBlock(block: Json): Json {
  // Of the short forms, only reporters of variables and lists lie on a workspace.
  if (Array.isArray(block)) return block[0] === 12 || block[0] === 13 ? block : undefined;
  if (!isRecord(block) || typeof block.opcode !== 'string') return undefined;
  mend(block, BLOCK);
  complete(block, {inputs: record, fields: record});
  if (isRecord(block.mutation)) mend(block.mutation, MUTATION);
  else delete block.mutation;
  mendEach(block.fields, value => (Array.isArray(value) ? value : undefined));
  mendEach(block.inputs, value => (Array.isArray(value) ? mendInput(value) : undefined));
  return block;
}

function mendInput([relation, ...values]: Json[]): Json[] {
  return [
    [1, 2, 3].includes(number(relation)) ? number(relation) : values.length > 1 ? 3 : 2,
    ...values.map(value => {
      if (!Array.isArray(value) || !(value[0] >= 4 && value[0] <= 13)) return link(value);
      return value[0] <= 10 ? value.slice(0, 2) : value;
    })
  ];
}

/** The members that are there. */
function mend(holder: Json, members: Members): void {
  for (const name of Object.keys(members)) {
    if (!Object.hasOwn(holder, name)) continue;
    const value = members[name](holder[name]);
    if (value === undefined) delete holder[name];
    else holder[name] = value;
  }
}

/** All of the members, be they there or not. */
function complete(holder: Json, members: Members): void {
  for (const name of Object.keys(members)) holder[name] = members[name](holder[name]);
}

function mendEach(holder: Json, change: Mend): void {
  mend(holder, Object.fromEntries(Object.keys(holder).map(name => [name, change])));
}
