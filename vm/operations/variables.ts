import {unusedName} from '../../common/names';
import type {VariableUses} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockRecord} from '../../project/records';
import {VariableReferences} from '../../project/variable-references';
import {Variable} from '../../project/variable';
import type {Runtime} from '../engine/runtime';
import {originalsOf} from './originals';

/**
 * Gives the variables of a new sprite ids that no other one has, and names that the stage's do not have. A sprite that
 * belonged to this project keeps its names, by which "of" blocks know them.
 */
export function joinSprite(runtime: Runtime, target: DrawableTarget, isOwn: boolean): void {
  const stage = runtime.getTargetForStage();
  if (!stage || target === stage) return;
  const uses = usesIn(target);
  for (const variable of Object.values(target.variables)) {
    const names = Object.values(stage.variables)
      .filter(other => other.type === variable.type)
      .map(other => other.name);
    const name = isOwn ? variable.name : unusedName(variable.name, names);
    const isTaken = isIdTaken(runtime, variable.id, target);
    if (name === variable.name && !isTaken) continue;
    const {id} = variable;
    variable.name = name;
    if (isTaken) {
      delete target.variables[id];
      variable.id = new Variable(null, name, variable.type).id;
      target.variables[variable.id] = variable;
    }
    VariableReferences.updateVariableIdentifiers(Object.hasOwn(uses, id) ? uses[id] : [], variable.id, name);
  }
  // All other variables that it uses were for all sprites, also where it has one of the same name.
  for (const id of Object.keys(uses)) if (Object.hasOwn(target.variables, id)) delete uses[id];
  joinVariables(runtime, stage, uses, isOwn);
  // They may have other names now than when the sprite was deleted.
  for (const [id, references] of isOwn ? Object.entries(uses) : []) {
    if (Object.hasOwn(stage.variables, id))
      VariableReferences.updateVariableIdentifiers(references, id, stage.variables[id].name);
  }
  target.blocks.resetCache();
}

/** Blocks that were added to the target use variables that it sees. `isOwn` says that they belonged to this project. */
export function joinBlocks(
  runtime: Runtime,
  target: DrawableTarget,
  added: Record<string, BlockRecord>,
  isOwn: boolean
): void {
  joinVariables(runtime, target, target.blocks.getAllVariableAndListReferences(added, true), isOwn);
  target.blocks.resetCache();
}

/**
 * Blocks may name a variable that was deleted while another sprite was being edited. They bring it back. Answers whether
 * there was one.
 */
export function restoreVariables(runtime: Runtime, target: DrawableTarget): boolean {
  const hasChanged = joinVariables(runtime, target, usesIn(target), true);
  if (hasChanged) target.blocks.resetCache();
  return hasChanged;
}

/** A block of the palette may offer a variable that nobody has made yet. To run, it needs that, as it would in a script. */
export function makeOffered(runtime: Runtime, target: DrawableTarget, blockId: string): void {
  const {flyoutBlocks} = runtime;
  const block = flyoutBlocks.getBlock(blockId);
  if (block && joinVariables(runtime, target, flyoutBlocks.getAllVariableAndListReferences({[blockId]: block}), true))
    runtime.emit('VARIABLE_RETURNED');
}

/** Before the project is written, which would forget the values of such variables. */
export function restoreDeletedVariables(runtime: Runtime): void {
  if (!runtime.hasDeletedVariables) return;
  runtime.hasDeletedVariables = false;
  const changed = originalsOf(runtime).filter(target => restoreVariables(runtime, target));
  if (changed.length) runtime.emit('VARIABLE_RETURNED');
}

const usesIn = ({blocks}: DrawableTarget): VariableUses => blocks.getAllVariableAndListReferences(null, true);

/** Two variables of one id would share a monitor, and follow each other's names. */
const isIdTaken = ({targets}: Runtime, id: string, except: DrawableTarget): boolean =>
  targets.some(other => other.isOriginal && other !== except && Object.hasOwn(other.variables, id));

/**
 * Gives fields whose variable the target does not see one of the same name, if need be a new one for all sprites. Answers
 * whether there were any. Most projects have the same id for their first variable, so that of another project counts
 * only together with the name.
 */
function joinVariables(runtime: Runtime, target: DrawableTarget, uses: VariableUses, isOwn: boolean): boolean {
  const stage = runtime.getTargetForStage();
  if (!stage) return false;
  let hasChanged = false;
  for (const [id, references] of Object.entries(uses)) {
    // Damaged fields have no id.
    if (!references.some(({referencingField}) => referencingField.id === id)) continue;
    const [{referencingField, type}] = references;
    const name = String(referencingField.value);
    const present = target.lookupVariableById(id);
    if (present && (isOwn || (present.type === type && present.name === name))) continue;
    const isFree = !present && !isIdTaken(runtime, id, stage) && (isOwn || !stage.hasDeletedVariable(id));
    const variable =
      (type === Variable.BROADCAST_MESSAGE_TYPE
        ? stage.lookupBroadcastMsg(null, name)
        : target.lookupVariableByNameAndType(name, type)) ?? stage.addVariable(isFree ? id : null, name, type);
    VariableReferences.updateVariableIdentifiers(references, variable.id, variable.name);
    hasChanged = true;
  }
  return hasChanged;
}

/** Blocks that are copied from one target to another take along the local variables that they name. */
export function carryVariables(
  references: VariableUses,
  source: DrawableTarget,
  target: DrawableTarget,
  runtime: Runtime
): void {
  const stage = runtime.getTargetForStage()!;
  for (const [id, uses] of Object.entries(references)) {
    if (source === target || source.isStage || !Object.hasOwn(source.variables, id)) continue;
    const {name, type} = source.variables[id];
    const nameThere = target.isStage ? `Stage: ${name}` : name;
    let variable =
      target.lookupVariableByNameAndType(name, type, !target.isStage) ??
      target.lookupVariableByNameAndType(nameThere, type, true);
    if (!variable) {
      const taken = Object.values({...stage.variables, ...target.variables})
        .filter(v => v.type === type)
        .map(v => v.name);
      variable = new Variable(null, unusedName(nameThere, taken), type);
      target.variables[variable.id] = variable;
    }
    VariableReferences.updateVariableIdentifiers(uses, variable.id, variable.name);
  }
}
