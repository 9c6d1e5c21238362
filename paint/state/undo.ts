import {refuse, rules} from './rules';
import type {UndoState} from './types';

const MAX_STEPS = 100;

/** The entry at the pointer is the drawing as it is; the first one is the costume as it was opened. */
export const undo = rules<UndoState>(
  {stack: [], pointer: -1},
  {
    'undo/UNDO': state =>
      state.pointer <= 0 ? refuse(state, "Can't undo, undo stack is empty") : {...state, pointer: state.pointer - 1},
    'undo/REDO': state =>
      state.pointer <= -1 || state.pointer === state.stack.length - 1
        ? refuse(state, "Can't redo, redo stack is empty")
        : {...state, pointer: state.pointer + 1},
    'undo/SNAPSHOT': (state, {snapshot}) => {
      if (!snapshot) return refuse(state, "Couldn't create undo snapshot, no data provided");
      const stack = [...state.stack.slice(0, state.pointer + 1), snapshot].slice(-MAX_STEPS);
      return {stack, pointer: stack.length - 1};
    },
    'undo/CHANGE': (_, {undo: changed}) => changed,
    'undo/CLEAR': () => ({stack: [], pointer: -1})
  }
);
