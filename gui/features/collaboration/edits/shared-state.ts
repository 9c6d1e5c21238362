import type {ScriptEdit, ScriptEditType} from '../../../../platform/block-editor';
import {MonitorRecord} from '../../../../project/monitor-record';
import type {AssetRecord} from '../../../../project/records';
import type {VM} from '../../../../vm/virtual-machine';
import type {BlockEvent, OpPayloads, OpType} from '../protocol/envelope';

/** An edit on its way to the others. */
export type Submit = <Type extends OpType>(type: Type, payload: OpPayloads[Type]) => void;
type CreateAsset = (md5ext: string) => Promise<AssetRecord | null>;

interface Part {
  value: string;
  /** Tells the others of it. */
  tell(submit: Submit): void;
}

/**
 * What changes in the project without an operation that says so: variables that blocks bring along, fonts, project files
 * and extensions. It is compared with what the room knows.
 */
export class SharedState {
  readonly #vm: VM;
  #known = new Map<string, string>();
  /** By ids of variables that others have made: those that were here under the same names, and stand for them. */
  readonly namesakes = new Map<string, string>();

  constructor(vm: VM) {
    this.#vm = vm;
    this.learn();
  }

  /** The room has all that is there now. */
  learn(): void {
    this.namesakes.clear();
    this.#known = new Map(Array.from(this.#parts(), ([key, {value}]) => [key, value]));
  }

  /** Notes what the room has from somebody else, before it is done here. */
  note(key: string, value: string | null): void {
    if (value === null) this.#known.delete(key);
    else this.#known.set(key, value);
  }

  /** Notes the variable of an edit that the others get as such. */
  noteVariable(edit: ScriptEdit, targetId: string): void {
    const {id: stageId} = this.#vm.runtime.getTargetForStage()!;
    if (edit.type === 'var_create') this.note(variableKey(edit.isLocal ? targetId : stageId, edit.varId), '');
    else if (edit.type === 'var_scope')
      this.note(variableKey(edit.newScope.isLocal ? targetId : stageId, edit.varId), '');
    else if (edit.type === 'var_delete')
      for (const owner of [targetId, stageId]) this.note(variableKey(owner, edit.varId), null);
  }

  /** Files that running scripts have written belong to this run, not to the project that is edited. */
  learnFiles(): void {
    for (const key of this.#known.keys()) if (key.startsWith('file ')) this.#known.delete(key);
    for (const [key, {value}] of this.#files()) this.#known.set(key, value);
  }

  /** Tells the others what has changed here. */
  tellChanges(submit: Submit): void {
    const gone = new Set(this.#known.keys());
    for (const [key, {value, tell}] of this.#parts()) {
      gone.delete(key);
      if (this.#known.get(key) === value) continue;
      this.#known.set(key, value);
      tell(submit);
    }
    for (const key of gone) {
      this.#known.delete(key);
      const [kind, ...rest] = key.split(' ');
      const name = rest.join(' ');
      // Variables go by an edit of their own.
      if (kind === 'font') submit('block-event', {event: {type: 'font_delete', family: name}});
      else if (kind === 'file') submit('block-event', {event: {type: 'project_file', name, md5ext: ''}});
      else if (kind === 'extension') submit('extension-remove', {extensionId: name});
    }
  }

  *#parts(): Generator<[string, Part]> {
    const {runtime, extensionManager} = this.#vm;
    for (const {id: targetId, isOriginal, isStage, variables} of runtime.targets) {
      if (!isOriginal) continue;
      for (const {id: varId, name: varName, type: varType, isCloud} of Object.values(variables)) {
        const event = {type: 'var_create' as const, varId, varName, varType, isLocal: !isStage, isCloud: !!isCloud};
        yield [variableKey(targetId, varId), {value: '', tell: submit => submit('block-event', {event, targetId})}];
      }
    }
    const urls = extensionManager.getExtensionURLs();
    for (const id of extensionManager._loadedExtensions.keys())
      yield [`extension ${id}`, {value: '', tell: submit => submit('extension-load', {extensionId: urls[id] ?? id})}];
    for (const {system, family, fallback, md5ext} of runtime.fontManager.serializeJSON() ?? []) {
      const event = {type: 'font_add' as const, system, family, fallback, md5ext};
      yield [
        `font ${family}`,
        {
          value: `${fallback} ${md5ext}`,
          tell: submit => submit('block-event', {event, assetRefs: md5ext ? [md5ext] : []})
        }
      ];
    }
    yield* this.#files();
  }

  *#files(): Generator<[string, Part]> {
    for (const {name, asset} of this.#vm.runtime.assetManager.assets) {
      const md5ext = `${asset.assetId}.${asset.dataFormat}`;
      const event = {type: 'project_file' as const, name, md5ext};
      yield [`file ${name}`, {value: md5ext, tell: submit => submit('block-event', {event, assetRefs: [md5ext]})}];
    }
  }
}

export const variableKey = (targetId: string, id: string): string => `variable ${targetId} ${id}`;

/** The same changes when they come from another member. */
export const stateEvents: Readonly<
  Record<
    Exclude<BlockEvent['type'], ScriptEditType>,
    (event: Record<string, any>, vm: VM, shared: SharedState, createAsset: CreateAsset) => unknown
  >
> = {
  async font_add({system, family, fallback, md5ext}, {runtime: {fontManager}}, shared, createAsset) {
    const asset = md5ext ? await createAsset(md5ext) : null;
    shared.note(`font ${family}`, `${fallback} ${md5ext}`);
    if (system) fontManager.addSystemFont(family, fallback);
    else fontManager.addCustomFont(family, fallback, asset);
  },
  font_delete({family}, {runtime: {fontManager}}, shared) {
    shared.note(`font ${family}`, null);
    const at = fontManager.fonts.findIndex(font => font.family === family);
    if (at >= 0) fontManager.deleteFont(at);
  },
  async project_file({name, md5ext}, {runtime: {assetManager}}, shared, createAsset) {
    const asset = md5ext ? await createAsset(md5ext) : null;
    if (md5ext && !asset) throw new Error(`No file ${md5ext}`);
    shared.note(`file ${name}`, md5ext || null);
    if (asset) assetManager.addAsset(name, asset);
    else assetManager.deleteAssetByName(name);
  },
  variable_value({targetId, varId, json}, vm) {
    const value = JSON.parse(json);
    const isPlain = [value].flat().every(item => typeof item !== 'object');
    if (!isPlain || Array.isArray(value) !== Array.isArray(vm.getVariableValue(targetId, varId))) return;
    vm.setVariableValue(targetId, varId, value);
  },
  variable_shown: ({varId, isShown}, vm) =>
    vm.monitorBlockListener({type: 'change', element: 'checkbox', blockId: String(varId), newValue: Boolean(isShown)}),
  monitor_changed: ({monitorId, change}, vm) => vm.points.changeMonitor.run(monitorId, change),
  monitors_added({monitors, blocks}, {runtime}) {
    runtime.monitorBlocks.createBlocks(structuredClone(blocks));
    for (const monitor of monitors) runtime.requestAddMonitor(new MonitorRecord(monitor));
  },
  sprite_layer({spriteId, behind}, {runtime}) {
    const target = runtime.getTargetById(spriteId);
    const other = runtime.getTargetById(behind);
    target?.goToFront();
    if (other) target?.goBehindOther(other);
  },
  global_procedure: ({oldCode, mutation}, vm) => vm.updateGlobalProcedure(String(oldCode), String(mutation))
};
