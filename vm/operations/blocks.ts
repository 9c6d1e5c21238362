import {randomId} from '../../common/random-id';
import type {ScriptEdit} from '../../platform/block-editor/script-edits';
import {readList, type BlockContainer} from '../../project/block-container';
import {xmlToMutation} from '../../project/block-xml';
import type {BlockFrame} from '../../project/block-frame';
import type {Comment} from '../../project/comment';
import type {DrawableTarget} from '../../project/drawable-target';
import {assignFreshBlockIds} from '../../project/fresh-block-ids';
import type {MonitorFields} from '../../project/monitor-record';
import type {BlockMutation, BlockRecord} from '../../project/records';
import {getExtensionIdForOpcode} from '../../serialization/sb3/extension-id';
import {deserializeStandaloneBlocks, type StandaloneResult} from '../../serialization/sb3/read-project';
import type {StandaloneBlocks} from '../../serialization/sb3/write-project';
import type {VM} from '../virtual-machine';
import {announceWorkspace} from './targets';
import {carryVariables, joinBlocks} from './variables';

/** Applies what the block editor reports, to the edited target unless another one is named. */
export function editScript(vm: VM, edit: ScriptEdit, targetId?: string): void {
  const target = targetId ? vm.runtime.getTargetById(targetId) : vm.editingTarget;
  target?.blocks.blocklyListen(edit, target);
}

/** Of the palette's blocks: their check boxes show monitors. */
export function editMonitor({runtime}: VM, edit: ScriptEdit): void {
  runtime.monitorBlocks.blocklyListen(edit);
  // The file says which monitors are shown.
  if (edit.type === 'change' && edit.element === 'checkbox') runtime.emitProjectChanged();
}

/** Of a monitor on the stage: its place, its look and the range of its slider, as the user wants them. */
export function changeMonitor({runtime}: VM, id: string, change: Partial<MonitorFields>): void {
  runtime.requestUpdateMonitor({id, ...change});
  runtime.emitProjectChanged();
}

/** The copies as they stand in the target. */
export interface PlacedBlocks {
  blocks: BlockRecord[];
  frames: BlockFrame[];
  comments?: Comment[];
}

/** What made a comment, for whoever follows edits. */
export const commentEdit = ({id, x, y, ...comment}: Comment): ScriptEdit => ({
  type: 'comment_create',
  commentId: id,
  xy: x === null || y === null ? null : {x, y},
  ...comment
});

/** Copies scripts, with the frames and variables that belong to them, into a target. */
export async function shareBlocks(
  vm: VM,
  standalone: StandaloneBlocks,
  targetId: string,
  sourceTargetId?: string
): Promise<PlacedBlocks | null> {
  const {runtime} = vm;
  const target = runtime.getTargetById(targetId);
  if (!target) return null;
  const {extensionURLs, ...travelling} = deserializeStandaloneBlocks(standalone);
  const blocks: BlockRecord[] = travelling.blocks;
  const extensionIds = new Set(blocks.flatMap(block => getExtensionIdForOpcode(block.opcode) ?? []));
  const apply = runtime.keepChangeSource();
  const source = sourceTargetId ? runtime.getTargetById(sourceTargetId) : null;
  await vm.points.loadExtensions.run({extensionIDs: extensionIds, extensionURLs}, source ? 'own blocks' : 'addition');
  let placed: PlacedBlocks | null = null;
  apply(() => {
    // The project may have been loaded anew, and its next copy may have the same blocks but no place for the rest.
    if (runtime.getTargetById(targetId) === target) placed = placeBlocks(vm, travelling, target, source);
  });
  return placed;
}

function placeBlocks(
  {runtime}: VM,
  {blocks, frames, comments}: Omit<StandaloneResult, 'extensionURLs'>,
  target: DrawableTarget,
  source?: DrawableTarget | null
): PlacedBlocks {
  const oldIds = blocks.map(block => block.id);
  assignFreshBlockIds(blocks);
  // The comments that came along get ids of their own, too.
  for (const block of blocks) delete block.comment;
  // What a sprite defines is its own.
  if (!target.isStage) {
    for (const {opcode, mutation} of blocks)
      if (opcode === 'procedures_prototype' && mutation?.global) mutation.global = 'false';
  }
  const copies = Object.fromEntries(blocks.map(block => [block.id, block]));
  if (source) carryVariables(target.blocks.getAllVariableAndListReferences(copies, true), source, target, runtime);
  // The calls that are there go on with a definition that comes when the one they know is deleted.
  takeArgumentIds(target.blocks, blocks, 'procedures_prototype');
  target.blocks.createBlocks(blocks);
  target.blocks.updateTargetSpecificBlocks(target.isStage);
  joinCalls(target.blocks, blocks);
  joinBlocks(runtime, target, copies, !!source);
  return {
    blocks,
    frames: frames.map(({title, x, y, width, height, collapsed, blocks: members = []}) => {
      const held = (members as string[]).flatMap(id => blocks[oldIds.indexOf(id)]?.id ?? []);
      return target.createFrame(null, title, x, y, width, height, collapsed, held);
    }),
    comments: comments.flatMap(({blockId, text, x, y, width, height, minimized}) => {
      const block = blocks[oldIds.indexOf(blockId!)];
      if (!block) return [];
      const id = randomId();
      target.createComment(id, block.id, String(text), x, y, width, height, minimized);
      return target.comments[id];
    })
  };
}

/**
 * Calls that were added give their values to the arguments of the custom block of that name which counts here. They know
 * them by id, and another definition has other ids.
 */
export function joinCalls(blocks: BlockContainer, added: readonly BlockRecord[]): void {
  blocks.populateProcedureCache();
  takeArgumentIds(blocks, added, 'procedures_call');
  blocks.resetCache();
}

/** Names the arguments of custom blocks, and what stands in them, as the definitions that count here do. */
function takeArgumentIds(
  blocks: BlockContainer,
  added: readonly BlockRecord[],
  opcode: 'procedures_call' | 'procedures_prototype'
): void {
  for (const block of added) {
    const {mutation} = block;
    if (block.opcode !== opcode || !mutation) continue;
    const [, ids] = blocks.getProcedureParamNamesIdsAndDefaultsResolved(mutation.proccode) ?? [];
    if (!ids) continue;
    const before = readList(mutation.argumentids);
    const inputs = Object.values(block.inputs).map(input => ({
      ...input,
      name: ids[before.indexOf(input.name)] ?? input.name
    }));
    block.inputs = Object.fromEntries(inputs.map(input => [input.name, input]));
    mutation.argumentids = JSON.stringify(ids);
  }
}

/**
 * Follows an edit of a custom block that all sprites share: its definition on the stage, and every call. Those that the
 * code area shows may have changed before.
 */
export function updateGlobalProcedure(vm: VM, oldCode: string, mutationXml: string): void {
  const {runtime} = vm;
  const stage = runtime.getTargetForStage();
  const mutation = xmlToMutation(mutationXml);
  const codes = [oldCode, mutation.proccode];
  const prototypes = Object.values(stage?.blocks._blocks ?? {}).filter(
    block =>
      block.opcode === 'procedures_prototype' &&
      codes.includes(block.mutation?.proccode) &&
      [block.mutation!.global, mutation.global].some(isGlobal => String(isGlobal) === 'true')
  );
  const find = (code: string): BlockRecord | undefined => prototypes.find(block => block.mutation!.proccode === code);
  const edited = find(mutation.proccode);
  const former = find(oldCode);
  const prototype = edited ?? former;
  if (!stage || !prototype) return;
  // The calls stay with another definition that keeps the name.
  const calledCodes = edited && former && edited !== former ? [mutation.proccode] : codes;
  for (const {isOriginal, blocks} of runtime.targets) {
    if (!isOriginal) continue;
    // A sprite's own block of the same name is another one.
    const shared = calledCodes.filter(code => blocks === stage.blocks || blocks.getProcedureDefinition(code) === null);
    const calls = Object.values(blocks._blocks).filter(
      ({opcode, mutation: own}) => opcode === 'procedures_call' && shared.includes(own?.proccode)
    );
    const placeBeside = makeRoomBeside(blocks);
    for (const call of calls.sort(byId)) updateCall(blocks, call, mutation, placeBeside);
  }
  updateDefinition(stage.blocks, prototype, mutation);
  runtime.resetAllCaches();
  runtime.emitProjectChanged();
}

/** In a room, all have to find the same places for what becomes free. */
const byId = (a: BlockRecord, b: BlockRecord): number => (a.id < b.id ? -1 : 1);

function updateCall(
  blocks: BlockContainer,
  call: BlockRecord,
  mutation: BlockMutation,
  placeBeside: PlaceBeside
): void {
  const {return: kind} = call.mutation!;
  call.mutation = {...mutation, ...(kind !== undefined && {return: kind})};
  const ids: string[] = JSON.parse(mutation.argumentids);
  const defaults: string[] = JSON.parse(mutation.argumentdefaults);
  const kinds = kindsOf(mutation);
  freeInputs(blocks, call, ids, placeBeside);
  ids.forEach((id, i) => {
    if (call.inputs[id] || kinds[i] === '%b') return;
    if (kinds[i] === '%n') fillInput(blocks, call, id, 'math_number', 'NUM', defaults[i] || '1');
    else fillInput(blocks, call, id, 'text', 'TEXT', defaults[i] ?? '');
  });
}

const kindsOf = ({proccode}: BlockMutation): string[] => String(proccode).match(/(?<!\\)%[nbs]/g) ?? [];

/** Members of a shared project make the same block, so its id must not be a random one. */
function fillInput(
  blocks: BlockContainer,
  owner: BlockRecord,
  input: string,
  opcode: string,
  field: string,
  value: string
): void {
  const id = `${owner.id}${input}`;
  blocks.createBlock({
    id,
    opcode,
    next: null,
    parent: owner.id,
    inputs: {},
    shadow: true,
    topLevel: false,
    fields: {[field]: {name: field, value}}
  });
  owner.inputs[input] = {name: input, block: id, shadow: id};
}

function updateDefinition(blocks: BlockContainer, prototype: BlockRecord, mutation: BlockMutation): void {
  const before = {
    ids: JSON.parse(prototype.mutation!.argumentids) as string[],
    names: JSON.parse(prototype.mutation!.argumentnames) as string[]
  };
  const ids: string[] = JSON.parse(mutation.argumentids);
  const names: string[] = JSON.parse(mutation.argumentnames);
  prototype.mutation = mutation;
  for (const [name, {block}] of Object.entries(prototype.inputs)) {
    if (ids.includes(name)) continue;
    if (block) blocks.deleteBlock(block);
    delete prototype.inputs[name];
  }
  // All at once, for two arguments may have changed names.
  const renamed = new Map(ids.map((id, i) => [before.names[before.ids.indexOf(id)], names[i]]));
  const definition = blocks.getTopLevelScript(prototype.id);
  for (const {id, opcode, fields} of Object.values(blocks._blocks)) {
    const name = opcode.startsWith('argument_reporter_') && renamed.get(String(fields.VALUE?.value));
    if (typeof name === 'string' && blocks.getTopLevelScript(id) === definition) fields.VALUE.value = name;
  }
  const kinds = kindsOf(mutation);
  ids.forEach((id, i) => {
    if (before.ids.includes(id)) {
      // Two arguments may have had one name.
      const own = blocks.getBlock(prototype.inputs[id]?.block);
      if (own?.fields.VALUE) own.fields.VALUE.value = names[i];
      return;
    }
    const reporter = kinds[i] === '%b' ? 'argument_reporter_boolean' : 'argument_reporter_string_number';
    fillInput(blocks, prototype, id, reporter, 'VALUE', names[i]);
  });
}

/**
 * What the user put there lies beside the script from then on, as in the code area. The inputs stay in the record with
 * what was typed: undo shows them again.
 */
function freeInputs(
  blocks: BlockContainer,
  call: BlockRecord,
  keptIds: readonly string[],
  placeBeside: PlaceBeside
): void {
  for (const [name, input] of Object.entries(call.inputs)) {
    if (keptIds.includes(name) || !input.block || input.block === input.shadow) continue;
    const newCoordinate = placeBeside(call.id, input.block);
    blocks.moveBlock({id: input.block, oldParent: call.id, oldInput: name, newCoordinate});
    input.block = input.shadow;
  }
}

/** Removes extensions with their blocks; what the user built around and inside them stays. */
export function removeExtensions(vm: VM, ids: readonly string[]): void {
  const {runtime, extensionManager} = vm;
  const isGone = (block: BlockRecord): boolean => ids.includes(getExtensionIdForOpcode(block.opcode) ?? '');
  for (const target of runtime.targets) {
    const {isOriginal, blocks} = target;
    if (!isOriginal) continue;
    const placeBeside = makeRoomBeside(blocks);
    // Menus go with the blocks that hold them.
    const gone = Object.values(blocks._blocks).filter(block => isGone(block) && !block.shadow);
    for (const block of gone.sort(byId)) if (blocks.getBlock(block.id)) takeOut(blocks, block, placeBeside);
    target.dropLostComments();
  }
  for (const block of Object.values(runtime.monitorBlocks._blocks)) {
    if (!isGone(block)) continue;
    runtime.requestRemoveMonitor(block.id);
    runtime.monitorBlocks.deleteBlock(block.id);
  }
  for (const id of ids) extensionManager.removeExtension(id);
  announceWorkspace(vm);
}

/** Of the block editor's units. */
const ROW = 56;
const LETTER = 9;

/** Where a block goes that leaves the one with this id. */
type PlaceBeside = (id: string, freed: string) => {x: number; y: number};

/** Such blocks come one below the other, before their script, which they would cover. */
function makeRoomBeside(blocks: BlockContainer): PlaceBeside {
  const rows = new Map<string, number>();
  return (id, freed) => {
    const {x, y} = blocks.getScriptPlace(id);
    const row = rows.get(`${x} ${y}`) ?? 0;
    rows.set(`${x} ${y}`, row + 1);
    return {x: x - widthOf(blocks, freed) - ROW, y: y + row * ROW};
  };
}

/** Rather too much: most blocks say about as much as their opcodes. */
function widthOf(blocks: BlockContainer, id: string): number {
  const inside = new Set([id]);
  let width = 0;
  for (const each of inside) {
    const {opcode = '', fields = {}, inputs = {}} = blocks.getBlock(each) ?? {};
    const texts = [opcode.replace(/^[^_]*_?/, ''), ...Object.values(fields).map(({value}) => String(value))];
    width += ROW / 2 + texts.join('').length * LETTER;
    for (const {block} of Object.values(inputs)) if (block) inside.add(block);
  }
  return width;
}

/** Closes the gap with the stacks that the block held and the one below it. */
function takeOut(blocks: BlockContainer, block: BlockRecord, placeBeside: PlaceBeside): void {
  const place = blocks.getScriptPlace(block.id);
  const parent = blocks.getBlock(block.parent);
  const input = parent && Object.values(parent.inputs).find(({block: held}) => held === block.id);
  const stacks: string[] = [];
  for (const {name, block: held, shadow} of Object.values(block.inputs)) {
    if (!held || held === shadow) continue;
    const isStack = name.startsWith('SUBSTACK');
    const newCoordinate = isStack ? {...place} : placeBeside(block.id, held);
    blocks.moveBlock({id: held, oldParent: block.id, oldInput: name, newCoordinate});
    if (isStack) stacks.push(held);
  }
  if (block.next) {
    stacks.push(block.next);
    blocks.moveBlock({id: block.next, oldParent: block.id, newCoordinate: {...place}});
  }
  if (parent) blocks.moveBlock({id: block.id, oldParent: parent.id, oldInput: input?.name});
  // What was typed there before counts again, as the code area shows.
  if (input) input.block = input.shadow;
  blocks.deleteBlock(block.id);
  let [above, under] = [parent, input?.name];
  for (const first of stacks) {
    if (above) blocks.moveBlock({id: first, newParent: above.id, newInput: under});
    under = undefined;
    for (above = blocks.getBlock(first); above?.next;) above = blocks.getBlock(above.next);
  }
}

export function setVariableValue(vm: VM, targetId: string, variableId: string, value: any): boolean {
  const variable = findVariable(vm, targetId, variableId);
  if (!variable) return false;
  variable.value = value;
  if (variable.type === 'list') variable._monitorUpToDate = false;
  if (variable.isCloud) vm.runtime.ioDevices.cloud.requestUpdateVariable(variable.name, value);
  return true;
}

export function findVariable(vm: VM, targetId: string, variableId: string): DrawableTarget['variables'][string] | null {
  return vm.runtime.getTargetById(targetId)?.lookupVariableById(variableId) ?? null;
}
