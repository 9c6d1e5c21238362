import type {UnknownAction} from 'redux';

/** A reducer with one function per action type; every other action leaves the state as it is. */
export function reducerTable<S>(initialState: S, table: Record<string, (state: S, action: any) => S>) {
  return (state: S = initialState, action: UnknownAction): S =>
    Object.hasOwn(table, action.type) ? table[action.type](state, action) : state;
}

/** A copy without the named members. */
export function without<T extends object, K extends keyof T>(record: T, ...keys: K[]): Omit<T, K> {
  const copy = {...record};
  for (const key of keys) delete copy[key];
  return copy;
}
