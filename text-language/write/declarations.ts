/*
 * Builds the source lines that declare a target: first the stage's lines or the sprite's single
 * one, then variables, lists and the lines that the caller adds. Settings with their usual value
 * are left out, so a missing word stands for that value. Variables and lists carry their ids in
 * the text.
 */
import {CLOUD_SIGN} from '../../common/cloud-sign';
import type {ProjectEntry, TargetEntry} from '../../serialization/sb3/format';
import {bareOrQuoted, isIdentifier, numberText, quote} from './names';
import {isWritable} from './rest';

/** ` word value` unless the value is the usual one. */
const unless = (usual: number, word: string, value: unknown): string => {
  // Numbers in text form count too: a size of "100" is as usual as 100. Missing and non-numeric
  // values are dropped like usual ones.
  const isUsual = value === undefined || value === null || !Number.isFinite(Number(value)) || Number(value) === usual;
  return isUsual ? '' : ` ${word} ${numberText(value)}`;
};

/**
 * What the target and, for the stage, the whole project say of themselves, without scripts and media. The scripts
 * declare their own variables.
 */
export function declarations(
  project: ProjectEntry,
  target: TargetEntry,
  extensionPlaces: ReadonlyMap<string, string | null>,
  locals: ReadonlySet<string>,
  more: readonly string[]
): string[] {
  // Locals are matched by name, not by id, and lists are written even if a local has the same
  // name.
  return [
    ...(target.isStage ? stageLines(project, target, extensionPlaces) : [spriteLine(target)]),
    ...Object.entries(target.variables ?? {}).flatMap(([id, variable]) =>
      locals.has(variable[0]) ? [] : variableLine(id, variable, target.isStage)
    ),
    ...Object.entries(target.lists ?? {}).map(
      ([id, [name, items]]) => `var ${nameText(name)} = ${JSON.stringify(items ?? [])} id ${quote(id)};`
    ),
    ...more
  ];
}

const nameText = (name: string): string => bareOrQuoted(name, isIdentifier(name));

function stageLines(
  {meta}: ProjectEntry,
  {volume, tempo, videoState, videoTransparency, textToSpeechLanguage}: TargetEntry,
  extensionPlaces: ReadonlyMap<string, string | null>
): string[] {
  const video = typeof videoState === 'string' && videoState !== 'on' ? videoState : null;
  // Each piece brings its own leading space, so an empty string means that all is usual and the
  // stage line is dropped.
  const properties =
    unless(100, 'volume', volume) +
    unless(60, 'tempo', tempo) +
    (video === null ? '' : ` video ${bareOrQuoted(video, /^[a-z]+$/.test(video))}`) +
    unless(50, 'transparency', videoTransparency) +
    (typeof textToSpeechLanguage === 'string' ? ` tts ${quote(textToSpeechLanguage)}` : '');
  const {name, url} = meta?.platform ?? {};
  return [
    ...(properties ? [`stage${properties};`] : []),
    ...(name ? [`platform ${quote(name)}${url ? ` from ${quote(url)}` : ''};`] : []),
    ...Array.from(extensionPlaces, ([id, place]) => `use ${quote(id)}${place === null ? '' : ` from ${quote(place)}`};`)
  ];
}

function spriteLine(sprite: TargetEntry): string {
  const {name, x, y, size, direction, visible, draggable, rotationStyle, volume, layerOrder} = sprite;
  // NaN equals nothing, itself included, so a layer with any finite number is written, even 0.
  return `sprite ${quote(name)}${[
    x || y ? ` at ${numberText(x)},${numberText(y)}` : '',
    unless(100, 'size', size),
    unless(90, 'direction', direction),
    visible === false ? ' hidden' : '',
    draggable === true ? ' draggable' : '',
    rotationStyle && rotationStyle !== 'all around' ? ` rotation ${quote(rotationStyle)}` : '',
    unless(100, 'volume', volume),
    unless(NaN, 'layer', layerOrder)
  ].join('')};`;
}

function variableLine(
  id: string,
  [name, value, isCloud]: TargetEntry['variables'][string],
  isOfStage: boolean
): string {
  // The word "cloud" replaces the sign, which is cut from the name. A sprite's variable keeps the
  // sign and becomes a plain var, whatever its flag says.
  const isInCloud = isCloud && isOfStage && name.startsWith(CLOUD_SIGN);
  const start = isInCloud ? `cloud ${nameText(name.slice(CLOUD_SIGN.length))}` : `var ${nameText(name)}`;
  return `${start} = ${valueText(value)} id ${quote(id)};`;
}

function valueText(value: unknown): string {
  // Bare numbers stay apart from quoted text: 5 and "5" differ. NaN and the infinities fall
  // through to the last line.
  if (typeof value === 'number' && Number.isFinite(value)) return String(value);
  if (typeof value === 'boolean') return String(value);
  if (typeof value === 'object' && value !== null) return `json(${JSON.stringify(value)})`;
  return quote(isWritable(value) ? String(value) : '');
}
