import {emptyRecord} from '../common/empty-record';
import type {DrawableTarget} from '../project/drawable-target';
import {VariableReferences} from '../project/variable-references';

const NAMES: Record<string, string> = {'<': 'lt', '>': 'gt', '&': 'amp', "'": 'apos', '"': 'quot'};
const UNSAFE = /[<>&'"]/;

/** Ids pass through XML, and some of its readers undo the escapes of these five. */
export function replaceUnsafeChars(id: unknown): string {
  return String(id).replace(/[<>&'"]/g, c => NAMES[c]);
}

/** Gives variables with such ids new ones, in every block that names them too. Answers old id to new id. */
export function replaceUnsafeVariableIds(targets: readonly DrawableTarget[]): Map<string, string> {
  const renamed = new Map<string, string>();
  const unsafe = new Set(targets.flatMap(target => Object.keys(target.variables)).filter(id => UNSAFE.test(id)));
  if (!unsafe.size) return renamed;
  const taken = new Set(targets.flatMap(target => Object.keys(target.variables)));
  const uses = VariableReferences.getAllVarRefsForTargets(targets, true);
  for (const id of unsafe) {
    const wanted = replaceUnsafeChars(id);
    let newId = wanted;
    for (let i = 2; taken.has(newId); i++) newId = wanted + i;
    taken.add(newId);
    renamed.set(id, newId);
    if (Object.hasOwn(uses, id)) VariableReferences.updateVariableIdentifiers(uses[id], newId);
  }
  for (const target of targets) {
    const variables: typeof target.variables = emptyRecord();
    for (const [id, variable] of Object.entries(target.variables)) {
      const newId = renamed.get(id);
      if (newId) variable.id = newId;
      variables[newId ?? id] = variable;
    }
    target.variables = variables;
  }
  return renamed;
}
