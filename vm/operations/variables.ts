import {unusedName} from '../../common/names';
import type {VariableUses} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import {VariableReferences} from '../../project/variable-references';
import {Variable} from '../../project/variable';
import type {Runtime} from '../engine/runtime';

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
  joinBlocks(runtime, target, uses);
}

/**
 * Blocks that come from elsewhere name variables by ids that this project may not have, or have for something else.
 * Afterwards each of them means a variable of the target or of the stage, by name where the id does not help.
 */
export function joinBlocks(runtime: Runtime, target: DrawableTarget, uses = usesIn(target)): void {
  joinGlobals(runtime, uses, id => Object.hasOwn(target.variables, id));
  target.blocks.resetCache();
}

/** Blocks may name a variable that was deleted while another sprite was being edited. They bring it back. */
export function restoreVariables(runtime: Runtime, target: DrawableTarget): void {
  const hasChanged = joinGlobals(runtime, usesIn(target), id => !!target.lookupVariableById(id));
  if (hasChanged) target.blocks.resetCache();
}

const usesIn = ({blocks}: DrawableTarget): VariableUses => blocks.getAllVariableAndListReferences(null, true);

/** Two variables of one id would share a monitor, and follow each other's names. */
const isIdTaken = ({targets}: Runtime, id: string, except: DrawableTarget): boolean =>
  targets.some(other => other.isOriginal && other !== except && Object.hasOwn(other.variables, id));

/** Gives fields that name an unknown variable one of the stage. Answers whether there were any. */
function joinGlobals(runtime: Runtime, uses: VariableUses, isKnown: (id: string) => boolean): boolean {
  const stage = runtime.getTargetForStage();
  if (!stage) return false;
  let hasChanged = false;
  for (const [id, references] of Object.entries(uses)) {
    // Damaged fields have no id.
    if (isKnown(id) || !references.some(({referencingField}) => referencingField.id === id)) continue;
    const [{referencingField, type}] = references;
    const name = referencingField.value;
    const present = Object.hasOwn(stage.variables, id) ? stage.variables[id] : undefined;
    let variable = present?.type === type ? present : stage.lookupVariableByNameAndType(name, type);
    variable ??= stage.addVariable(present || isIdTaken(runtime, id, stage) ? null : id, name, type);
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
