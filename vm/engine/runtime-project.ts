/*
 * Takes the runtime through the life of a project, from the moment it is loaded to the emptying
 * for the next one. After loading, the compiler is warmed up and costumes are prepared; if some
 * are still to be decoded, `laterCostumes` is set and the step runs no scripts until it is null
 * again. Disposal stops everything first and then clears what belonged to the project. Counts of
 * cloud variables and asset requests are kept here too, and changes in them are reported by
 * events.
 */
import {MonitorStateMap} from '../../project/monitor-state-map';
import {CloudVariableCounter} from './cloud-variable-counter';
import {precompile, prewarmCompiler} from './precompile';
import {operations} from './runtime-operations';

export const projectOperations = operations({
  handleProjectLoaded(): void {
    this.emit('PROJECT_LOADED');
    this.resetRunId();
    // Left to a later task, so that the caller is not held up by it.
    setTimeout(() => this._prewarmCompiler(), 0);
    void this.renderer?.prepareStage?.();
    if (this.laterCostumes) void this._decodeLaterCostumes();
    else this._prepareCostumes();
  },

  /** Those that were not decoded yet when the project was shown. Scripts that were started begin now. */
  async _decodeLaterCostumes(): Promise<void> {
    const {laterCostumes} = this;
    await laterCostumes?.decodeAll();
    // Another set may have taken this one's place during the wait. Finishing for the old set would
    // then let scripts run before the new costumes are ready.
    if (!laterCostumes || this.laterCostumes !== laterCostumes) return;
    // From the next step on, scripts may run.
    this.laterCostumes = null;
    // Scripts started earlier have not run yet, so the time spent decoding must not show on their
    // timer.
    if (this.threads.length) this.ioDevices.clock.resetProjectTimer();
    this._prepareCostumes();
  },

  /** Those first that come next: the second one of each sprite before the third ones. */
  _prepareCostumes(): void {
    const {renderer, targets} = this;
    const most = Math.max(0, ...targets.map(target => target.getCostumes().length));
    for (let next = 1; next <= most; next++) {
      for (const target of targets) {
        const costumes = target.getCostumes();
        // With three costumes and the current one at index 2, the rounds take indexes 0, 1 and 2,
        // the current one last. Without costumes the index is NaN, and no skin is found.
        const skin = costumes[(target.currentCostume + next) % costumes.length]?.skinId;
        // The first condition keeps a target with few costumes from going round again while
        // another still has more.
        if (next <= costumes.length && typeof skin === 'number' && target.drawableID !== null)
          renderer?.prepareSkin?.(target.drawableID, skin);
      }
    }
  },

  /** Empties the runtime for another project. Options, extensions and the edited target stay. */
  dispose(): void {
    // Has to come first: it disposes of the clones and leaves only original targets in the list.
    this.stopAll();
    for (const target of this.targets) if (target.isOriginal) target.deleteMonitors();
    // Relies on `disposeTarget` taking the target out of the list; otherwise the loop would not
    // end.
    while (this.targets.length) this.disposeTarget(this.targets[0]);
    this.renderer?.releaseUnattachedSkins?.();
    this.extensionStorage = {};
    if (!this._monitorState.empty()) {
      this._monitorState = new MonitorStateMap();
      this.emit('MONITORS_UPDATE', this._monitorState.shallowClone());
    }
    // The palette still shows them, but nothing of the next project is monitored yet.
    for (const block of Object.values(this.monitorBlocks._blocks)) block.isMonitored = false;
    this.monitorBlocks.resetCache();
    this.audioEngine?.releaseMicrophone();
    this.recordingLeave.forget();
    this.emit('RUNTIME_DISPOSED');
    this.ioDevices.clock.resetProjectTimer();
    this.fontManager.clear();
    this.assetManager.clear();
    // Asks the old counter, so it must stay ahead of the line that replaces it.
    if (this.hasCloudData()) this.emit('HAS_CLOUD_DATA_UPDATE', false);
    this.ioDevices.cloud.clear();
    this._cloudVariables = new CloudVariableCounter(this.cloudOptions);
    this.resetProgress();
  },

  precompile(): void {
    precompile(this);
  },

  _prewarmCompiler(): void {
    prewarmCompiler(this);
  },

  /** Requests of one run of the project carry one id. */
  resetRunId(): void {
    const fetcher = this.storage?.scratchFetch;
    fetcher?.setMetadata(fetcher.RequestMetadata.RunId, timeBasedUuid());
  },

  // Cloud variables

  hasCloudData(): boolean {
    return this._cloudVariables.hasCloudVariables();
  },

  canAddCloudVariable(): boolean {
    return this._cloudVariables.canAddCloudVariable();
  },

  getNumberOfCloudVariables(): number {
    return this._cloudVariables.getNumberOfCloudVariables();
  },

  addCloudVariable(): void {
    // Compared with the state afterwards, so that a second or third variable sends no event.
    const had = this.hasCloudData();
    this._cloudVariables.addCloudVariable();
    if (!had && this.hasCloudData()) this.emit('HAS_CLOUD_DATA_UPDATE', true);
  },

  removeCloudVariable(): void {
    const had = this.hasCloudData();
    this._cloudVariables.removeCloudVariable();
    if (had && !this.hasCloudData()) this.emit('HAS_CLOUD_DATA_UPDATE', false);
  },

  // Asset progress

  async wrapAssetRequest<T>(start: () => Promise<T>): Promise<T> {
    this.totalAssetRequests++;
    this.emitAssetProgress();
    try {
      return await start();
    } finally {
      // A failed request counts as finished as well, so the progress can still reach its total;
      // the error goes on to the caller.
      this.finishedAssetRequests++;
      this.emitAssetProgress();
    }
  },

  emitAssetProgress(detail?: unknown): void {
    this.emit('ASSET_PROGRESS', this.finishedAssetRequests, this.totalAssetRequests, detail);
  },

  resetProgress(): void {
    this.finishedAssetRequests = 0;
    this.totalAssetRequests = 0;
    this.emitAssetProgress();
  }
});

/** Version 1: from the time, with a random node. */
function timeBasedUuid(): string {
  // Version 1 counts units of 100 nanoseconds from an epoch before that of Unix time, hence the
  // offset and the factor. The random part fills the four decimal digits that a clock of
  // milliseconds cannot give.
  const time = (BigInt(Date.now()) + 12219292800000n) * 10000n + BigInt(Math.floor(Math.random() * 10000));
  const hex = time.toString(16).padStart(15, '0');
  const random = Array.from(crypto.getRandomValues(new Uint8Array(8)), byte => byte.toString(16).padStart(2, '0')).join(
    ''
  );
  // Maps any hex digit to 8, 9, a or b, as the standard's variant asks: f is 15, leaves 3 and
  // gives b.
  const variant = (8 + (parseInt(random[0], 16) % 4)).toString(16);
  // The lowest eight digits of the time come first and the highest three last, behind the version
  // digit. The first random digit is left out because the variant stands in its place.
  return `${hex.slice(7)}-${hex.slice(3, 7)}-1${hex.slice(0, 3)}-${variant}${random.slice(1, 4)}-${random.slice(4)}`;
}
