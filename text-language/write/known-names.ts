import type {TargetEntry} from '../../serialization/sb3/format';
import {LIST, VARIABLE} from '../slots';
import {activeOf} from './block-shapes';

/** The variables and lists that a target's scripts can mean. */
export interface KnownNames {
  /** Name → id: the project's, and over them the target's own. */
  variables: Map<string, string>;
  lists: Map<string, string>;
  /** All their ids. A reference with another one goes by its name. */
  ids: Set<string>;
}

/**
 * Damaged and pasted blocks name variables that nobody made. The editor makes them when a script runs; here they are made
 * at once, since the text has to declare them.
 */
export function findNames(target: TargetEntry, stage: TargetEntry | undefined): KnownNames {
  const owners = stage && stage !== target ? [stage, target] : [target];
  const names: KnownNames = {
    variables: idsByName(owners.map(({variables}) => variables)),
    lists: idsByName(owners.map(({lists}) => lists)),
    ids: new Set(owners.flatMap(({variables, lists}) => [...Object.keys(variables ?? {}), ...Object.keys(lists ?? {})]))
  };
  const make = (kind: 'variables' | 'lists', name: unknown, id: unknown): void => {
    if (typeof name !== 'string' || names[kind].has(name) || names.ids.has(id as string)) return;
    const made = String(id || name);
    target[kind] ??= {};
    target[kind][made] = kind === 'lists' ? [name, []] : ([name, 0] as never);
    names[kind].set(name, made);
    names.ids.add(made);
  };
  const look = (value: unknown): void => {
    if (!Array.isArray(value)) return;
    if (value[0] === VARIABLE) make('variables', value[1], value[2]);
    else if (value[0] === LIST) make('lists', value[1], value[2]);
  };
  for (const id in target.blocks) {
    const block = target.blocks[id];
    if (Array.isArray(block)) {
      look(block);
      continue;
    }
    const {VARIABLE: variable, LIST: list} = block.fields ?? {};
    if (variable) make('variables', variable[0], variable[1]);
    if (list) make('lists', list[0], list[1]);
    for (const key in block.inputs) look(activeOf(block.inputs[key]));
  }
  return names;
}

function idsByName(records: Array<Record<string, unknown[]> | undefined>): Map<string, string> {
  const ids = new Map<string, string>();
  for (const record of records) {
    const own = new Set<string>();
    for (const [id, entry] of Object.entries(record ?? {})) {
      const name = entry?.[0];
      if (typeof name !== 'string' || own.has(name)) continue;
      own.add(name);
      ids.set(name, id);
    }
  }
  return ids;
}
