import {toReportText} from '../../common/report-text';
import type {DrawableTarget} from '../../project/drawable-target';
import {MonitorRecord} from '../../project/monitor-record';
import type {Runtime} from './runtime';
import type {Thread} from './thread';

/** The id of the monitor of a block whose menus are set so: every choice has a monitor of its own. */
export function monitorIdForBlock(baseId: string, fields: Record<string, any>): string {
  let id = baseId;
  for (const name in fields) {
    const {value} = fields[name];
    id += `_${name === 'CURRENTMENU' ? String(value).toLowerCase() : value}`;
  }
  return id;
}

export function requestAddMonitor(runtime: Runtime, record: MonitorRecord): boolean {
  const isNew = !runtime._monitorState.has(record.id!);
  runtime._monitorState.set(record.id!, record);
  return isNew;
}

/** False when there is no such monitor. */
export function requestUpdateMonitor(runtime: Runtime, delta: any): boolean {
  const change = MonitorRecord.externalDeltaToJS(delta);
  if (!runtime._monitorState.has(change.id!)) return false;
  runtime._monitorState.set(change.id!, change);
  return true;
}

/** Shows a clicked reporter's value beside it, while its target is the one being edited. */
export function visualReport(runtime: Runtime, target: DrawableTarget | null, blockId: string, value: any): void {
  if (!target || target !== runtime._editingTarget) return;
  runtime.emit('VISUAL_REPORT', {id: blockId, value: toReportText(value), fullValue: value});
}

/** Tells the code area which scripts began or ceased to glow. */
export function updateGlows(runtime: Runtime, finished?: readonly Thread[] | null): void {
  const glowing = runtime._scriptGlowsPreviousFrame;
  if (!runtime._editingTarget && !glowing.size) return;
  const wanted = runtime._requestedGlows;
  wanted.clear();
  runtime._collectRequestedGlows(runtime.threads, wanted);
  if (finished) runtime._collectRequestedGlows(finished, wanted);
  for (const id of glowing) if (!wanted.has(id)) runtime.glowScript(id, false);
  for (const id of wanted) if (!glowing.has(id)) runtime.glowScript(id, true);
  // The two sets take turns.
  runtime._scriptGlowsPreviousFrame = wanted;
  runtime._requestedGlows = glowing;
}

export function collectRequestedGlows(runtime: Runtime, threads: readonly Thread[], into: Set<string>): void {
  const editing = runtime._editingTarget;
  if (!editing) return;
  for (let i = 0; i < threads.length; i++) {
    const thread = threads[i];
    if (thread.target !== editing || thread.updateMonitor || thread.isHatPending) continue;
    if (!thread.requestScriptGlowInFrame && !thread.stackClick && !(thread.isCompiled && !thread.isKilled)) continue;
    const blockId = thread.blockGlowInFrame ?? thread.topBlock;
    const script = editing.blocks.getTopLevelScript(blockId) ?? runtime.flyoutBlocks.getTopLevelScript(blockId);
    if (script) into.add(script);
  }
}
