/*
 * Turns short nested literals into a running project's sprites and block records. A script is
 * written as a list of blocks whose inputs may hold constants, reporter blocks or whole branches,
 * and `toRecords` flattens that nesting by calling itself for each input. `createSmallProject`
 * feeds the records into a sprite per entry, fills in the variables and adds the resulting targets
 * to the runtime, stage first.
 */
import {setOwn} from '../../common/empty-record';
import {randomId} from '../../common/random-id';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockRecord} from '../../project/records';
import {Sprite} from '../../project/sprite';
import {Variable} from '../../project/variable';
import {Runtime} from './runtime';

/** For tests: a block with its inputs and fields by name. Constants, blocks and branches tell themselves apart. */
export interface SmallBlock {
  opcode: string;
  id?: string;
  inputs?: Record<string, string | number | SmallBlock | SmallBlock[]>;
  fields?: Record<string, string | [name: string, id: string]>;
  mutation?: Record<string, any>;
}
export type SmallScript = SmallBlock[];

export function b(
  opcode: string,
  inputs?: SmallBlock['inputs'],
  fields?: SmallBlock['fields'],
  more?: Partial<SmallBlock>
): SmallBlock {
  return {opcode, inputs, fields, ...more};
}

/** Block records of a script, the top block first. */
export function toRecords(script: SmallScript, parent: string | null = null): BlockRecord[] {
  const records: BlockRecord[] = [];
  let previous: BlockRecord | null = null;
  for (const {opcode, id = randomId(), inputs = {}, fields = {}, mutation} of script) {
    const record: BlockRecord = {
      id,
      opcode,
      next: null,
      parent: previous?.id ?? parent,
      inputs: {},
      fields: {},
      shadow: false,
      topLevel: parent === null && !previous,
      x: 0,
      y: 0,
      ...(mutation && {mutation: {tagName: 'mutation', children: [], ...mutation}})
    };
    records.push(record);
    for (const [name, value] of Object.entries(inputs)) {
      const isConstant = typeof value !== 'object';
      // A constant becomes a one-block script: `STEPS: 4` gives a `text` block with `TEXT` "4",
      // marked as shadow below, and the input names its id as both block and shadow. A lone block
      // is wrapped into a list here, so that it takes the same way as a branch.
      const inner = toRecords(isConstant ? [b('text', {}, {TEXT: String(value)})] : [value].flat(), id);
      // An empty branch leaves no input at all.
      if (!inner.length) continue;
      if (isConstant) inner[0].shadow = true;
      setOwn(record.inputs, name, {name, block: inner[0].id, shadow: isConstant ? inner[0].id : null});
      records.push(...inner);
    }
    for (const [name, value] of Object.entries(fields)) {
      record.fields[name] = typeof value === 'string' ? {name, value} : {name, value: value[0], id: value[1]};
    }
    // The link forward can be set only now that the next block has its id, so the last block keeps
    // null.
    if (previous) previous.next = id;
    previous = record;
  }
  return records;
}

export interface SmallTarget {
  name: string;
  scripts?: SmallScript[];
  variables?: Record<string, any>;
}

/** A runtime with a stage and sprites; variables have their names as ids. */
export function createSmallProject(
  targets: SmallTarget[],
  runtime = new Runtime()
): {runtime: Runtime; targets: DrawableTarget[]} {
  // The stage comes first wherever the caller lists it, and exists even if left out. Entries are
  // looked up by name, so names must differ.
  const made = [{name: 'Stage'}, ...targets.filter(t => t.name !== 'Stage')].map((plain, i) => {
    const {name, scripts = [], variables = {}} = targets.find(t => t.name === plain.name) ?? (plain as SmallTarget);
    const sprite = new Sprite(null, runtime);
    sprite.name = name;
    for (const script of scripts) sprite.blocks.createBlocks(toRecords(script));
    const target = sprite.createClone(i === 0 ? 'background' : undefined);
    target.isStage = i === 0;
    for (const [id, value] of Object.entries(variables)) {
      // The string `message` stands for a broadcast, so no plain variable can start with that
      // value.
      const variable = new Variable(id, id, Array.isArray(value) ? 'list' : value === 'message' ? 'broadcast_msg' : '');
      if (variable.type !== 'broadcast_msg') variable.value = value;
      target.variables[id] = variable;
    }
    runtime.addTarget(target);
    return target;
  });
  runtime._editingTarget = made[1] ?? made[0];
  return {runtime, targets: made};
}
