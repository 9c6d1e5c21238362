/*
 * Carries out what the variable manager does to variables: creating, renaming, deleting, setting
 * values and switching monitors. Creating, renaming and deleting go through the code workspace,
 * while values and monitors go straight to the VM. Failures that the user can understand are
 * thrown as VariableManagerError with a translated message, so callers can show that kind and let
 * others pass.
 */
import {Cast} from '../../../common/cast';
import {CLOUD_SIGN} from '../../../common/cloud-sign';
import type {CodeWorkspace} from '../../../platform/block-editor';
import {pageText} from '../../../ui/locales/page-text';
import {mainWorkspace} from '../../base/workspace/main-workspace';
import type {VM} from '../../../vm/virtual-machine';
import {originals, type Scope, type VariableRecord} from './records';

/** The message is for the user. */
export class VariableManagerError extends Error {}

/**
 * A function and not a constant, so that the message is translated when it is needed.
 */
const missing = (): VariableManagerError =>
  new VariableManagerError(
    pageText({id: 'vn.variableManager.errorMissing', defaultMessage: 'The variable no longer exists.'})
  );

/** Names and variables themselves change by way of the code area, which can take it back. */
function workspace(): CodeWorkspace {
  // There may be no workspace yet; then nothing can be changed this way and the user is told what
  // to do first.
  const main = mainWorkspace();
  if (main) return main;
  throw new VariableManagerError(
    pageText({
      id: 'vn.variableManager.errorWorkspaceNotReady',
      defaultMessage: 'Open the Variables category once before changing this value.'
    })
  );
}

/**
 * For a cloud variable a typed cloud sign is removed before the proper prefix is added, so it
 * never doubles: “ ☁ score ” becomes “score” and then CLOUD_SIGN + “score”. A sign alone gives the
 * empty string, which validName refuses.
 */
export function normalizeVariableName(text: string, isCloud: boolean): string {
  const name = text.trim();
  if (!isCloud) return name;
  const plain = name.replace(/^☁\s*/, '').trim();
  return plain && CLOUD_SIGN + plain;
}

interface Named {
  /**
   * Absent for a variable that is yet to be created; there is then no entry of its own to leave
   * out of the comparison.
   */
  id?: string;
  name: string;
  type: 'variable' | 'list';
  scope: Scope;
}

/** The name as it will be; fails when there is none or another one of that kind has it. */
function validName(others: readonly Named[], {id, name: typed, type, scope}: Named, isCloud: boolean): string {
  const name = normalizeVariableName(typed, isCloud);
  if (!name) {
    throw new VariableManagerError(
      pageText({id: 'vn.variableManager.errorNameRequired', defaultMessage: 'Enter a name.'})
    );
  }
  // Case is ignored, so “Score” collides with “score”. A list and a variable may share a name.
  // When renaming, the variable itself is skipped by its id, so that changing just the case of its
  // name works.
  const isTaken = others.some(
    other =>
      (!id || other.id !== id) &&
      other.type === type &&
      other.scope === scope &&
      other.name.toLowerCase() === name.toLowerCase()
  );
  if (isTaken) {
    throw new VariableManagerError(
      pageText({id: 'vn.variableManager.errorNameTaken', defaultMessage: 'That name is already in use.'})
    );
  }
  return name;
}

export interface NewVariable {
  name: string;
  type: 'variable' | 'list';
  scope: Scope;
  isCloud: boolean;
}

/** Answers the id. */
export function createProjectVariable(vm: VM, records: readonly VariableRecord[], wanted: NewVariable): string {
  const {type, scope} = wanted;
  // The wish for a cloud variable is dropped without an error when it is for one sprite or a list.
  const isCloud = wanted.isCloud && scope === 'global' && type === 'variable';
  // A variable for all sprites would be hidden by one of the same name in any of them.
  const others: readonly Named[] =
    scope === 'local'
      ? records
      : originals(vm).flatMap(target =>
          Object.values(target.variables).map(({name, type: kind}): Named => ({
            name,
            type: kind === 'list' ? 'list' : 'variable',
            scope
          }))
        );
  // For a global variable, those of all original targets were entered as if global, so that the
  // comparison of scopes in validName counts every one of them.
  const name = validName(others, {name: wanted.name, type, scope}, isCloud);
  return workspace()
    .createVariable(name, type === 'list' ? 'list' : '', null, scope === 'local', isCloud)
    .getId();
}

export function renameProjectVariable(records: readonly VariableRecord[], record: VariableRecord, text: string): void {
  const name = validName(records, {...record, name: text}, record.isCloud);
  // The check comes first, so an empty name fails even here; an unchanged one causes no rename.
  if (name !== record.name) workspace().renameVariableById(record.id, name);
}

export const deleteProjectVariable = ({id}: VariableRecord): void => workspace().deleteVariableById(id);

export function setVariableRecordValue(vm: VM, {targetId, id}: VariableRecord, value: string | unknown[]): void {
  // A falsy answer is taken to mean that the variable is gone. The project is reported as changed
  // after the value was set.
  if (!vm.setVariableValue(targetId, id, value)) throw missing();
  vm.runtime.emitProjectChanged();
}

/** Changes the list as it is now, which may be another one than was shown. */
export function changeList(
  vm: VM,
  {targetId, id}: VariableRecord,
  change: (items: unknown[]) => void,
  maxLength: number
): void {
  const variable = vm.runtime.getTargetById(targetId)?.variables[id];
  if (!Array.isArray(variable?.value)) throw missing();
  // The change is made to a copy, so a list that turns out too large leaves the stored one as it
  // was.
  const items = [...variable.value];
  change(items);
  // The limit counts the characters of all items as text: ['ab', 12] has 4. A list of exactly
  // maxLength passes.
  let length = 0;
  for (const item of items) length += Cast.toString(item).length;
  if (length > maxLength) {
    throw new VariableManagerError(
      pageText(
        {
          id: 'vn.variableManager.errorTooLarge',
          defaultMessage: 'This list is larger than the {limit} character editing limit.'
        },
        {limit: maxLength.toLocaleString()}
      )
    );
  }
  vm.setVariableValue(targetId, id, items);
  vm.runtime.emitProjectChanged();
}

export function setVariableMonitorVisible(vm: VM, {id}: VariableRecord, isVisible: boolean): void {
  // Without a monitor block there is nothing to switch, and the call ends quietly.
  if (!vm.runtime.monitorBlocks.getBlock(id)) return;
  // The VM gets an event in the form of a ticked or cleared checkbox.
  vm.monitorBlockListener({type: 'change', element: 'checkbox', blockId: id, newValue: isVisible});
}
