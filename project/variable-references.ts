/*
 * Gathers the uses of variables in several targets into one record keyed by id, and points such
 * uses at another id. The rewrite assigns to the field objects held in the uses.
 */
import {emptyRecord} from '../common/empty-record';
import type {VariableUse, VariableUses} from './block-container';
import type {Target} from './target';

/** The block fields that name variables, lists and broadcast messages, over several targets at once. */
export class VariableReferences {
  static getAllVarRefsForTargets(targets: readonly Target[], includeBroadcasts: boolean): VariableUses {
    return targets
      .map(target => target.blocks.getAllVariableAndListReferences(null, includeBroadcasts))
      .reduce(VariableReferences._mergeVarRefObjects, emptyRecord());
  }

  static _mergeVarRefObjects(all: VariableUses, next: VariableUses): VariableUses {
    // The first list for an id is taken over as it stands. A later one goes through concat, which
    // makes a new array, so no target's own list grows.
    for (const id of Object.keys(next)) all[id] = Object.hasOwn(all, id) ? all[id].concat(next[id]) : next[id];
    return all;
  }

  static updateVariableIdentifiers(uses: readonly VariableUse[], newId: string, newName?: string): void {
    for (const {referencingField} of uses) {
      referencingField.id = newId;
      // Without a name, or with an empty one, the field keeps its old value.
      if (newName) referencingField.value = newName;
    }
  }
}
