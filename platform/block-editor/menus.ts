/*
 * Makes the options of the blocks' drop-down menus from the state of the project. `bindMenus` sets
 * the one source that all menus share, `coreMenu` calls the maker of the named menu, and
 * `toOptions` turns the result into pairs of strings. Nothing read from the project is stored, so
 * each call shows it as it is then. Without a source the fixed entries remain and the lists from
 * the project are empty.
 */
import * as Blockly from 'blockly/core';
import {published} from './published';
import type {MenuSource} from '.';

export type Option = [text: string, value: string];

/** The entry of sound menus that is a command, not a sound. */
export const RECORD_SOUND = 'SOUND_RECORD';

let source: MenuSource | null = null;

/** The virtual machine whose sprites, costumes, sounds and variables the menus show. */
export function bindMenus(vm: MenuSource | null): void {
  source = vm;
}
export function menuSource(): MenuSource | null {
  return source;
}

/**
 * The text is looked up on each call and so follows the language; the value is the same in all of
 * them.
 */
const message = (key: string, value: string): Option => [Blockly.Msg[key], value];
/**
 * Names from the project serve as text and value alike, untranslated. A missing list counts as
 * empty.
 */
const named = (list: ReadonlyArray<{name: string}> | undefined): Option[] => (list ?? []).map(({name}) => [name, name]);
const target = (): any => source?.editingTarget ?? source?.runtime?.getEditingTarget?.();
const stage = (): any => source?.runtime?.getTargetForStage?.();

/** The project's sprites by name, without the one being edited unless it is asked for. */
function sprites(withSelf = false): Option[] {
  // Compared by identity, not by name. Clones are left out below, as only originals pass the
  // filter.
  const own = target();
  return named(
    (source?.runtime?.targets ?? [])
      .filter((other: any) => other.isOriginal && !other.isStage && (withSelf || other !== own))
      .map((other: any) => ({name: other.getName()}))
  );
}

const letters = [...'abcdefghijklmnopqrstuvwxyz0123456789'].map((key): Option => [key, key]);

/**
 * Functions instead of finished lists, because texts, project and edited target may differ at each
 * call.
 */
const menus: Record<string, (block: Blockly.Block | null) => Option[]> = {
  places: () => [message('MOTION_GOTO_RANDOM', '_random_'), message('MOTION_GOTO_POINTER', '_mouse_'), ...sprites()],
  directions: () => [
    message('MOTION_POINTTOWARDS_POINTER', '_mouse_'),
    message('MOTION_POINTTOWARDS_RANDOM', '_random_'),
    ...sprites()
  ],
  distances: () => [message('SENSING_DISTANCETO_POINTER', '_mouse_'), ...sprites()],
  touchables: () => [
    message('SENSING_TOUCHINGOBJECT_POINTER', '_mouse_'),
    message('SENSING_TOUCHINGOBJECT_EDGE', '_edge_'),
    ...sprites()
  ],
  // The stage gets no entry for itself. With no target known, the entry is there.
  cloneables: () => [...(target()?.isStage ? [] : [message('CONTROL_CREATECLONEOF_MYSELF', '_myself_')]), ...sprites()],
  objects: () => [message('SENSING_OF_STAGE', '_stage_'), ...sprites(true)],
  costumes: () => named(target()?.getCostumes()),
  // The command to record comes last, and only while the page has set a callback for it.
  sounds: () => [
    ...named(target()?.getSounds?.() ?? target()?.sprite?.sounds),
    ...(published.recordSoundCallback ? [message('SOUND_RECORD', RECORD_SOUND)] : [])
  ],
  backdropNames: () => named(stage()?.getCostumes()),
  backdrops: () => [
    ...named(stage()?.getCostumes()),
    message('LOOKS_NEXTBACKDROP', 'next backdrop'),
    message('LOOKS_PREVIOUSBACKDROP', 'previous backdrop'),
    message('LOOKS_RANDOMBACKDROP', 'random backdrop')
  ],
  keys: () => [
    message('KEY_SPACE', 'space'),
    message('KEY_UP', 'up arrow'),
    message('KEY_DOWN', 'down arrow'),
    message('KEY_RIGHT', 'right arrow'),
    message('KEY_LEFT', 'left arrow'),
    message('KEY_ANY', 'any'),
    ...letters
  ],
  stop: () => [
    message('CONTROL_STOP_ALL', 'all'),
    message('CONTROL_STOP_THIS', 'this script'),
    target()?.isStage
      ? message('CONTROL_STOP_OTHER_STAGE', 'other scripts in stage')
      : message('CONTROL_STOP_OTHER', 'other scripts in sprite')
  ],
  attributes: block => {
    // Without a block in the input, or with one that has no such field, the stage is assumed.
    const object = block?.getInputTargetBlock('OBJECT')?.getFieldValue('OBJECT') ?? '_stage_';
    // A name that no sprite has gives no owner: the fixed sprite attributes are still listed,
    // without variables.
    const owner = object === '_stage_' ? stage() : source?.runtime?.getSpriteTargetByName?.(object);
    const variables = Object.values<any>(owner?.variables ?? {}).filter(({type}) => type === '');
    return [...(object === '_stage_' ? stageAttributes() : spriteAttributes()), ...named(variables)];
  }
};

const stageAttributes = (): Option[] => [
  message('SENSING_OF_BACKDROPNUMBER', 'backdrop #'),
  message('SENSING_OF_BACKDROPNAME', 'backdrop name'),
  message('SENSING_OF_VOLUME', 'volume')
];
const spriteAttributes = (): Option[] => [
  message('SENSING_OF_XPOSITION', 'x position'),
  message('SENSING_OF_YPOSITION', 'y position'),
  message('SENSING_OF_DIRECTION', 'direction'),
  message('SENSING_OF_COSTUMENUMBER', 'costume #'),
  message('SENSING_OF_COSTUMENAME', 'costume name'),
  message('SENSING_OF_SIZE', 'size'),
  message('SENSING_OF_VOLUME', 'volume')
];

/**
 * The name has to be a key of `menus`, since there is no fallback for others.
 */
export function coreMenu(name: string, block: Blockly.Block | null): Option[] {
  return toOptions(menus[name](block));
}

/**
 * What a menu's maker gave as [text, value] pairs: extensions may give plain texts, records or numbers, and a menu
 * that is empty or fails still needs an entry.
 */
export function toOptions(items: unknown): Option[] {
  const options = (Array.isArray(items) ? items : []).map((item): Option => {
    const [text, value] = Array.isArray(item)
      ? item
      : item && typeof item === 'object'
        ? [item.text, item.value]
        : [item, item];
    // Only a null or undefined value is replaced by the text: 5 gives ["5", "5"], ["A"] gives
    // ["A", "A"], but {text: "A", value: 0} gives ["A", "0"].
    return [String(text), String(value ?? text)];
  });
  return options.length ? options : [['', '']];
}
