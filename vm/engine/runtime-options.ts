/*
 * Changes the settings of the runtime and passes them on to the frame loop, the renderer and the
 * listeners. A setter first stores or clamps the value, then applies it, and in most cases emits
 * an event with the result. Merged options are kept even without a renderer, and
 * `applyRendererOptions` hands them over once there is one. The privacy flag is derived from two
 * inputs and is worked out anew after a change to either.
 */
import type {RuntimeOptions} from '../../project/runtime-interface';
import {endInterpolation} from './interpolation';
import type {CompilerOptions, Runtime} from './runtime';
import {operations} from './runtime-operations';

const FASTEST = 500;
/** In pixels; graphics hardware serves no larger picture. */
const LARGEST_STAGE = 8192;

export const optionOperations = operations({
  /** Steps a second; 0 is one for each refresh of the display. */
  setFramerate(framerate: number): void {
    if (!Number.isFinite(framerate)) return;
    // A rate of -5 becomes 1 and 900 becomes 500, while 0 passes unchanged because it has a
    // meaning of its own.
    const allowed = framerate < 0 ? 1 : Math.min(framerate, FASTEST);
    this.frameLoop.setFramerate(allowed);
    this.emit('FRAMERATE_CHANGED', allowed);
  },

  setCompatibilityMode(on: boolean): void {
    this.setFramerate(on ? 30 : 60);
  },

  setInterpolation(on: boolean): void {
    // Done only on the change from on to off, while the flag is still set.
    if (this.interpolationEnabled && !on) endInterpolation(this);
    this.interpolationEnabled = on;
    this.frameLoop.setInterpolation(on);
    this.emit('INTERPOLATION_CHANGED', on);
  },

  setRuntimeOptions(changes: Partial<RuntimeOptions>): void {
    // A new object is made, so whoever holds the former one does not see the change.
    this.runtimeOptions = {...this.runtimeOptions, ...changes} as RuntimeOptions;
    this.emit('RUNTIME_OPTIONS_CHANGED', this.runtimeOptions);
    this.applyRendererOptions();
  },

  applyRendererOptions(): void {
    if (!this.renderer) return;
    this.renderer.offscreenTouching = !this.runtimeOptions.fencing;
    this.renderer.useRealLayerIndexes = this.runtimeOptions.realLayerIndexes === true;
  },

  setCompilerOptions(changes: Partial<CompilerOptions>): void {
    this.compilerOptions = {...this.compilerOptions, ...changes};
    // The caches were filled under the former options and must not outlive them.
    this.resetAllCaches();
    this.emit('COMPILER_OPTIONS_CHANGED', this.compilerOptions);
  },

  setStageSize(width: number, height: number): void {
    if (!Number.isFinite(width) || !Number.isFinite(height)) return;
    // Clamped below before rounding and above after it: 0.2 gives 1, 480.6 gives 481 and 9000
    // gives 8192.
    const newWidth = Math.min(Math.round(Math.max(1, width)), LARGEST_STAGE);
    const newHeight = Math.min(Math.round(Math.max(1, height)), LARGEST_STAGE);
    const addedWidth = newWidth - this.stageWidth;
    const addedHeight = newHeight - this.stageHeight;
    if (addedWidth === 0 && addedHeight === 0) return;
    if (!this._monitorState.empty()) {
      for (const {id, x, y} of this._monitorState.values()) {
        // A monitor moves by half of what the stage gains: from 480 to 640 wide, an x of 10
        // becomes 90. One without a full position is left alone.
        if (x !== null && y !== null) this.requestUpdateMonitor({id, x: x + addedWidth / 2, y: y + addedHeight / 2});
      }
      // Sent at once rather than left to the next step, which may not come while the frame loop is
      // stopped.
      this.emit('MONITORS_UPDATE', this._monitorState.shallowClone());
    }
    this.stageWidth = newWidth;
    this.stageHeight = newHeight;
    // The origin lies in the middle, so a width of 640 reaches from -320 to 320.
    this.renderer?.setStageSize(-newWidth / 2, newWidth / 2, -newHeight / 2, newHeight / 2);
    this.emit('STAGE_SIZE_CHANGED', newWidth, newHeight);
  },

  setExtendableOperators(on: boolean): void {
    this.extendableOperators = Boolean(on);
  },

  /** Kept for extensions that call it. */
  setInEditor(_inEditor: boolean): void {},

  enableDebug(): void {
    this.resetAllCaches();
    this.debug = true;
  },

  disableDebug(): void {
    this.resetAllCaches();
    this.debug = false;
  },

  resetAllCaches(): void {
    for (const target of this.targets) if (target.isOriginal) target.blocks.resetCache();
    this.flyoutBlocks.resetCache();
    this.monitorBlocks.resetCache();
  },

  // Privacy: while the project can send something out, it must not read what the user keeps private

  setEnforcePrivacy(enforce: boolean): void {
    this.enforcePrivacy = enforce;
    this.applyPrivacyRule();
  },

  setExternalCommunicationMethod(name: string, used: boolean): void {
    // Looks at own properties only, so an inherited name such as `toString` is refused too, before
    // anything is written.
    if (!Object.hasOwn(this.externalCommunicationMethods, name)) throw new Error(`Unknown method: ${name}`);
    this.externalCommunicationMethods[name as keyof Runtime['externalCommunicationMethods']] = used;
    this.applyPrivacyRule();
  },

  applyPrivacyRule(): void {
    // Restrictions need both enforcement and at least one method in use; when either ends, they
    // are lifted.
    this.privacyRestrictionsActive =
      this.enforcePrivacy && Object.values(this.externalCommunicationMethods).includes(true);
    this.renderer?.setPrivateSkinAccess?.(!this.privacyRestrictionsActive);
  }
});
