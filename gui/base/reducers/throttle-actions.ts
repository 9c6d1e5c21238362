/*
 * Redux middleware that passes actions without `meta.throttle` straight on and hands the others to
 * a throttled `next`, one for each action type.
 */
import type {Middleware, UnknownAction} from 'redux';
import {throttle} from '../throttle';

const DEFAULT_WINDOW = 300;

/** Thins out actions whose meta asks for it, each type by itself. */
export const throttleActions: Middleware = () => next => {
  const throttled = new Map<string, (action: UnknownAction) => void>();
  return action => {
    const {meta, type} = action as UnknownAction & {meta?: {throttle?: number | boolean}};
    if (!meta?.throttle) return next(action);
    const window = typeof meta.throttle === 'number' ? meta.throttle : DEFAULT_WINDOW;
    // The first action of a type fixes its window: after 100, a later 500 changes nothing.
    if (!throttled.has(type)) throttled.set(type, throttle(next, window));
    throttled.get(type)!(action as UnknownAction);
    return action;
  };
};
