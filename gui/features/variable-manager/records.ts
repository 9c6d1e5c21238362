import {Cast} from '../../../common/cast';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {Variable} from '../../../project/variable';
import type {VM} from '../../../vm/virtual-machine';

export type Scope = 'local' | 'global';
type Scalar = string | number | boolean;

/** A variable or list as the window shows it. Its value is a copy, so that changes can be told. */
export interface VariableRecord {
  id: string;
  name: string;
  type: 'variable' | 'list';
  scope: Scope;
  targetId: string;
  targetName: string;
  isCloud: boolean;
  value: Scalar | readonly Scalar[];
  /** Blocks that name it. */
  uses: number;
  /** Of them, those of the edited sprite or stage. */
  ownUses: number;
  isMonitorShown: boolean;
  /** The palette has its monitor, which can then be switched. */
  hasMonitor: boolean;
}

/** For searches. */
const texts = new WeakMap<VariableRecord, string>();

export const originals = (vm: VM): DrawableTarget[] => vm.runtime.targets.filter(target => target.isOriginal);

/** What the edited sprite can use, by name. */
export function collectRecords(vm: VM): VariableRecord[] {
  const {runtime, editingTarget} = vm;
  const stage = runtime.getTargetForStage();
  const uses = countUses(originals(vm));
  const ownUses = countUses(editingTarget ? [editingTarget] : []);
  const owners = [...new Set([editingTarget, stage])].filter(target => target !== null && target !== undefined);
  const records = owners.flatMap(owner =>
    Object.values(owner.variables).flatMap((variable): VariableRecord[] => {
      const {id, name, type, isCloud} = variable;
      if (type === 'broadcast_msg') return [];
      return [
        {
          id,
          name,
          isCloud,
          value: copyValue(variable),
          targetId: owner.id,
          targetName: owner.getName(),
          type: type === 'list' ? 'list' : 'variable',
          scope: owner === stage ? 'global' : 'local',
          uses: (uses.get(id) ?? 0) + (type === '' ? (uses.get(sensedName(owner, name)) ?? 0) : 0),
          ownUses: ownUses.get(id) ?? 0,
          isMonitorShown: isMonitorShown(vm, id),
          hasMonitor: hasMonitor(vm, id)
        }
      ];
    })
  );
  const {compare} = new Intl.Collator();
  return records.sort((a, b) => compare(a.name.toLowerCase(), b.name.toLowerCase()));
}

const copyValue = ({value}: Variable): VariableRecord['value'] => (Array.isArray(value) ? [...value] : value);
const isMonitorShown = (vm: VM, id: string): boolean => vm.runtime.getMonitorState().get(id)?.visible ?? false;
const hasMonitor = (vm: VM, id: string): boolean => vm.runtime.monitorBlocks.getBlock(id) !== null;

/** Blocks that read it from another sprite name it so. */
const sensedName = (owner: DrawableTarget, name: string): string =>
  owner.hidesVariable(name) ? '' : `${owner.nameForSensing}\n${name}`;

/** By variable id, or by `sensedName`. A block counts once however often it names one. */
function countUses(targets: readonly DrawableTarget[]): Map<string, number> {
  const counts = new Map<string, number>();
  const count = (key: string): void => void counts.set(key, (counts.get(key) ?? 0) + 1);
  for (const {blocks} of targets) {
    for (const block of Object.values(blocks._blocks)) {
      const {fields} = block;
      let last: string | null = null;
      for (const name in fields) {
        const {id} = fields[name];
        if (!id || id === last) continue;
        count(id);
        last = id;
      }
      const sensed = blocks.getSensed(block);
      if (sensed) count(sensed.join('\n'));
    }
  }
  return counts;
}

/** The records with the values of this moment. What has not changed stays the same object. */
export function refreshRecords(vm: VM, records: readonly VariableRecord[]): readonly VariableRecord[] {
  let hasChanged = false;
  const refreshed = records.map(record => {
    const variable = vm.runtime.getTargetById(record.targetId)?.variables[record.id];
    if (!variable) return record;
    const isShown = isMonitorShown(vm, record.id);
    // The palette lists a new variable a moment after it was made.
    const canShow = hasMonitor(vm, record.id);
    if (isShown === record.isMonitorShown && canShow === record.hasMonitor && isSame(variable.value, record.value))
      return record;
    hasChanged = true;
    const changed = {...record, value: copyValue(variable), isMonitorShown: isShown, hasMonitor: canShow};
    // A long list that goes on growing is read again when the search changes, not with every item.
    const text = texts.get(record);
    if (text !== undefined && record.type === 'list') texts.set(changed, text);
    return changed;
  });
  return hasChanged ? refreshed : records;
}

function isSame(value: unknown, known: VariableRecord['value']): boolean {
  if (!Array.isArray(value) || !Array.isArray(known)) return Object.is(value, known);
  if (value.length !== known.length) return false;
  for (let i = 0; i < value.length; i++) if (value[i] !== known[i]) return false;
  return true;
}

/** What a search looks through: the name, and the value with items one after the other. */
export function searchText(record: VariableRecord): string {
  let text = texts.get(record);
  if (text === undefined) {
    const {name, value} = record;
    text = `${name}\n${[value].flat().map(Cast.toString).join(' ')}`.toLowerCase();
    texts.set(record, text);
  }
  return text;
}
