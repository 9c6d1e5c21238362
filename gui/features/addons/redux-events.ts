import type {UnknownAction} from 'redux';
import {AddonHooks} from '../../base/addon-hooks';

const events = new EventTarget();
let isListening = false;

/** Tells of every action after its dispatch has returned, so that a listener may dispatch others. */
function initialize(): void {
  if (isListening) return;
  isListening = true;
  AddonHooks.appStateReducer = (action, prev, next) => {
    queueMicrotask(() => events.dispatchEvent(new CustomEvent('statechanged', {detail: {action, prev, next}})));
  };
}

/** The editor's store, for addons. */
export const redux = {
  get state(): any {
    return AddonHooks.appStateStore?.getState();
  },
  dispatch: (action: UnknownAction): unknown => AddonHooks.appStateStore?.dispatch(action),
  initialize,
  addEventListener: events.addEventListener.bind(events) as (
    type: 'statechanged',
    listener: (event: any) => void
  ) => void,
  removeEventListener: events.removeEventListener.bind(events) as (
    type: 'statechanged',
    listener: (event: any) => void
  ) => void
};
