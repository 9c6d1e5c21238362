/*
 * Keeps the records of the monitors and tells the editor about reported values and glowing
 * scripts. Requests to add, change or remove a monitor only alter the shared monitor state; the
 * step publishes it later, when it is marked dirty. Glows are worked out once a step from the
 * threads of the edited target and compared with those of the step before.
 */
import {toReportText} from '../../common/report-text';
import type {DrawableTarget} from '../../project/drawable-target';
import {MonitorRecord} from '../../project/monitor-record';
import type {MonitorStateMap} from '../../project/monitor-state-map';
import {operations} from './runtime-operations';
import type {Thread} from './thread';

export const monitorOperations = operations({
  getMonitorState(): MonitorStateMap {
    return this._monitorState;
  },

  /** The id of the monitor of a block whose menus are set so: every choice has a monitor of its own. */
  monitorIdForBlock(baseId: string, fields: Record<string, any>): string {
    // Base `size` with CURRENTMENU set to `YEAR` gives `size_year`; under another field name it
    // gives `size_YEAR`. The fields are joined in their own order, so that order is part of the
    // id.
    let id = baseId;
    for (const name in fields) {
      const {value} = fields[name];
      id += `_${name === 'CURRENTMENU' ? String(value).toLowerCase() : value}`;
    }
    return id;
  },

  _pushMonitors(): void {
    if (this.targets.length) this.monitorBlocks.runAllMonitored(this);
  },

  requestAddMonitor(record: MonitorRecord): boolean {
    // Asked before the record is stored, since afterwards the id would be known in either case.
    const isNew = !this._monitorState.has(record.id!);
    this._monitorState.set(record.id!, record);
    return isNew;
  },

  /** False when there is no such monitor. */
  requestUpdateMonitor(delta: any): boolean {
    const change = MonitorRecord.externalDeltaToJS(delta);
    // A late change for a removed monitor must not bring it back.
    if (!this._monitorState.has(change.id!)) return false;
    this._monitorState.set(change.id!, change);
    return true;
  },

  requestHideMonitor(id: string): boolean {
    return this.requestUpdateMonitor({id, visible: false});
  },

  requestShowMonitor(id: string): boolean {
    return this.requestUpdateMonitor({id, visible: true});
  },

  requestRemoveMonitor(id: string): void {
    this._monitorState.delete(id);
  },

  requestRemoveMonitorByTargetId(targetId: string): void {
    this._monitorState.filter(record => record.targetId !== targetId);
  },

  /**
   * Shows a clicked reporter's value beside it, while its target is the one being edited. Called with the target, the
   * block's id and the value, or without the target.
   */
  visualReport(
    ...args: [target: DrawableTarget | null, blockId: string, value: any] | [blockId: string, value: any]
  ): void {
    // With two arguments the edited target is filled in, so the test below then fails only if
    // nothing is being edited.
    const [target, id, value] = args.length === 3 ? args : [this._editingTarget, ...args];
    if (target && target === this._editingTarget)
      this.emit('VISUAL_REPORT', {id, value: toReportText(value), fullValue: value});
  },

  /** Tells the code area which scripts began or ceased to glow. */
  _updateGlows(finished?: readonly Thread[] | null): void {
    const glowing = this._scriptGlowsPreviousFrame;
    // When nothing is edited but scripts still glow, the work goes on, so that they are switched
    // off.
    if (!this._editingTarget && !glowing.size) return;
    const wanted = this._requestedGlows;
    wanted.clear();
    this._collectRequestedGlows(this.threads, wanted);
    // A script that began and ended within this step glows too, until the next update.
    if (finished) this._collectRequestedGlows(finished, wanted);
    // Only differences are sent: with a and b before, and b and c now, a goes off, c goes on and b
    // is not mentioned.
    for (const id of glowing) if (!wanted.has(id)) this.glowScript(id, false);
    for (const id of wanted) if (!glowing.has(id)) this.glowScript(id, true);
    // The two sets take turns.
    this._scriptGlowsPreviousFrame = wanted;
    this._requestedGlows = glowing;
  },

  _collectRequestedGlows(threads: readonly Thread[], into: Set<string>): void {
    const editing = this._editingTarget;
    if (!editing) return;
    for (let i = 0; i < threads.length; i++) {
      const thread = threads[i];
      if (thread.target !== editing || thread.updateMonitor || thread.isHatPending) continue;
      // A compiled thread glows as long as it is not killed; others need a request in this frame
      // or a click.
      if (!thread.requestScriptGlowInFrame && !thread.stackClick && !(thread.isCompiled && !thread.isKilled)) continue;
      const blockId = thread.blockGlowInFrame ?? thread.topBlock;
      // A block that was clicked in the palette is not among the target's own blocks.
      const script = editing.blocks.getTopLevelScript(blockId) ?? this.flyoutBlocks.getTopLevelScript(blockId);
      if (script) into.add(script);
    }
  },

  glowBlock(id: string, on: boolean): void {
    this.emit(on ? 'BLOCK_GLOW_ON' : 'BLOCK_GLOW_OFF', {id});
  },

  glowScript(id: string, on: boolean): void {
    this.emit(on ? 'SCRIPT_GLOW_ON' : 'SCRIPT_GLOW_OFF', {id});
  },

  quietGlow(scriptId: string): void {
    // Forgetting the id means that no glow-off is sent for it. If its script still runs, the next
    // update sends a glow-on again.
    this._scriptGlowsPreviousFrame.delete(scriptId);
  }
});
