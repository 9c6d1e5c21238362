/*
 * Decides whether a variable may change its scope, without changing anything itself. The answer is
 * null when it may, or else a text key with the targets to name.
 */
import type {CodeVariable, VariableScope} from '../../../../../platform/block-editor';
import type {DrawableTarget} from '../../../../../project/drawable-target';
import type {VM} from '../../../../../vm/virtual-machine';

/** Why a variable cannot get these owners, as a text of the addon and the names in it. */
export interface Refusal {
  key: string;
  targets: DrawableTarget[];
}

export function refusalOf(
  {runtime, editingTarget}: VM,
  variable: CodeVariable,
  {isLocal, isCloud}: VariableScope
): Refusal | null {
  const id = variable.getId();
  // Comes before the comparison of scopes, so this pair is refused even for a variable that is
  // local already.
  if (isLocal && isCloud) return {key: 'cant-convert-cloud', targets: []};
  if (isLocal === variable.isLocal) return null;
  // Clones are left out, so that a sprite is not named several times.
  const originals = runtime.targets.filter(target => target.isOriginal);
  if (isLocal) {
    if (editingTarget?.isStage) return {key: 'cant-convert-stage', targets: []};
    const users = originals.filter(({blocks}) => blocks.usesVariable(id));
    // Also true when no target uses the variable. Used by A and B while A is edited, both are
    // named; used by B alone, the key is the one for a single sprite.
    if (users.every(target => target === editingTarget)) return null;
    return {key: users.length > 1 ? 'cant-convert-to-local' : 'cant-convert-used-elsewhere', targets: users};
  }
  const owners = originals.filter(
    target =>
      target !== editingTarget &&
      Object.values(target.variables).some(({name, type}) => name === variable.name && type === variable.type)
  );
  // The type counts as well: a list and a plain variable of the same name do not stand in each
  // other's way.
  return owners.length ? {key: 'cant-convert-conflict', targets: owners} : null;
}
