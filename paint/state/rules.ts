import {paintLog} from '../log';
import type {PaintAction} from './actions';

export type Reducer<S> = (state: S | undefined, action: any) => S;

/** One function per action, named by its type without "scratch-paint/"; all others leave the state as it is. */
export type Rules<S> = Record<string, (state: S, action: any) => S>;

export function rules<S>(initial: S, table: Rules<S>): Reducer<S> {
  return (state = initial, action: PaintAction) => {
    const name = action.type.replace(/^scratch-paint\//, '');
    return name !== action.type && Object.hasOwn(table, name) ? table[name](state, action) : state;
  };
}

/** Says why a value was refused. The state stays. */
export function refuse<S>(state: S, warning: string, ...values: unknown[]): S {
  paintLog.warn(warning, ...values);
  return state;
}

/** A rule for a number: null counts as 0, everything else that is no number is refused. */
export const number =
  <S>(field: string, warning: string, set: (state: S, value: number) => S) =>
  (state: S, action: PaintAction): S => {
    const value = action[field] as number;
    return value === undefined || Number.isNaN(Number(value))
      ? refuse(state, warning + value)
      : set(state, Number(value));
  };

/** A rule for a value that is stored when the test accepts it. */
export const checked =
  <S>(
    field: string,
    accepts: (value: any) => boolean,
    warning: string,
    set: (state: S, value: any) => S = (_, value) => value
  ) =>
  (state: S, action: PaintAction): S =>
    accepts(action[field]) ? set(state, action[field]) : refuse(state, warning + String(action[field]));
