import {isRecord} from '../../common/empty-record';
import type {VM} from '../../vm/virtual-machine';

/** What a button does: it holds a key, or the mouse's. Keys have the names of the page's events, such as "ArrowUp". */
export type ButtonAction = {type: 'none'} | {type: 'key'; high: string} | {type: 'mousedown'};
/** What a stick does in one direction: keys for both of its ends, or it moves the pointer. */
export type AxisAction =
  | {type: 'none'}
  | {type: 'key'; high: string; low: string; deadZone?: number}
  | {type: 'virtual_cursor'; high: '+x' | '-x' | '+y' | '-y'; deadZone?: number};

/** By the numbers of the buttons and axes that browsers give to every common gamepad. */
export interface GamepadMapping {
  buttons: ButtonAction[];
  axes: AxisAction[];
}

const key = (high: string): ButtonAction => ({type: 'key', high});

/** The lower button jumps or shoots, the cross and the left stick are the arrow keys, the right stick is the mouse. */
export const defaultMapping = (): GamepadMapping => ({
  buttons: [
    key(' '),
    key('e'),
    key('x'),
    key('r'),
    {type: 'mousedown'},
    {type: 'mousedown'},
    {type: 'mousedown'},
    {type: 'mousedown'},
    key('Escape'),
    key('Enter'),
    key('Shift'),
    {type: 'mousedown'},
    key('ArrowUp'),
    key('ArrowDown'),
    key('ArrowLeft'),
    key('ArrowRight')
  ],
  axes: [
    {type: 'key', high: 'ArrowRight', low: 'ArrowLeft'},
    {type: 'key', high: 'ArrowDown', low: 'ArrowUp'},
    {type: 'virtual_cursor', high: '+x'},
    {type: 'virtual_cursor', high: '-y'}
  ]
});

/** Ends the line of a comment that holds the mapping of a project. */
export const MAPPING_MARKER = ' // _gamepad_';

/** What a comment says of it: null when it says nothing, or nothing that can be read. */
export function mappingIn(text: string): Partial<GamepadMapping> | null {
  const line = text.split('\n').find(each => each.endsWith(MAPPING_MARKER));
  if (!line) return null;
  try {
    const {buttons, axes} = JSON.parse(line.slice(0, -MAPPING_MARKER.length));
    return {
      ...(Array.isArray(buttons) && {buttons: buttons.filter(isRecord) as ButtonAction[]}),
      ...(Array.isArray(axes) && {axes: axes.filter(isRecord) as AxisAction[]})
    };
  } catch {
    return null;
  }
}

/** Of the project, or the usual one. */
export function readMapping({runtime}: VM): GamepadMapping {
  const comments = Object.values(runtime.getTargetForStage()?.comments ?? {});
  return Object.assign(defaultMapping(), ...comments.map(({text}) => mappingIn(text)));
}
