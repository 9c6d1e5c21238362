/*
 * Turns the camera on in steps that may each take a while: leave to record, the provider's own
 * start, then the preview. The preview is a loop that copies one frame per step into a bitmap skin
 * on the stage. `#wanted` holds the latest wish across the waiting, so turning the camera off in
 * between wins. `getFrame` serves the loop as well as outside callers.
 */
import {VIDEO_LAYER} from '../../project/records';
import type {FrameRequest, VideoProvider} from '../../platform/video';
import type {Runtime} from '../engine/runtime';

const RESOLUTION = 1;

/** The camera: frames for whoever asks, and the live picture on the stage while it is on. */
export class VideoDevice {
  static readonly FORMAT_IMAGE_DATA = 'image-data';
  static readonly FORMAT_CANVAS = 'canvas';
  static readonly DIMENSIONS: readonly [number, number] = [480, 360];
  static readonly ORDER = 1;

  provider: VideoProvider | null = null;
  /** How frames are turned and how long they are kept, for callers that do not say. */
  mirror?: boolean;
  _frameCacheTimeout?: number;
  /**
   * -1 stands for not created yet. Skin and drawable are made at the first preview and used again
   * by later ones.
   */
  _skinId = -1;
  _drawable = -1;
  _ghost = 0;
  _forceTransparentPreview = false;
  /**
   * Also tells whether the preview runs: null means stopped.
   */
  _renderPreviewFrame: (() => void) | null = null;
  _renderPreviewTimeout: ReturnType<typeof setTimeout> | undefined;
  #wanted = false;

  constructor(readonly runtime: Runtime) {}

  get videoReady(): boolean {
    return Boolean(this.provider?.videoReady);
  }

  setProvider(provider: VideoProvider | null): void {
    this.provider = provider;
  }

  enableVideo(): Promise<void> | null {
    // Null, not a promise, tells the caller that there is no camera to turn on.
    if (!this.provider) return null;
    this.#wanted = true;
    return this.#turnOn(this.provider);
  }

  async #turnOn(provider: VideoProvider): Promise<void> {
    // A refusal rejects the promise that `enableVideo` returned.
    if (!(await this.runtime.recordingLeave.ask('Video'))) throw new Error('The project may not use the camera');
    // It may have been turned off while the user was still asked, here and by the system.
    if (!this.#wanted) return;
    await provider.enableVideo();
    if (this.#wanted) this.#startPreview();
  }

  disableVideo(): void {
    this.#wanted = false;
    this.#stopPreview();
    this.provider?.disableVideo();
  }

  getFrame(request: FrameRequest = {}): ImageData | HTMLCanvasElement | null {
    const {
      dimensions = VideoDevice.DIMENSIONS,
      mirror = this.mirror,
      format = VideoDevice.FORMAT_IMAGE_DATA,
      cacheTimeout = this._frameCacheTimeout
    } = request;
    // The defaults above fill in only undefined fields, so a `cacheTimeout` of 0 in the request is
    // kept.
    return this.provider?.getFrame({dimensions, mirror, format, cacheTimeout}) ?? null;
  }

  setPreviewGhost(ghost: number): void {
    // Remembered even without a drawable; `#startPreview` applies it later.
    this._ghost = ghost;
    if (this._drawable === -1) return;
    // A forced transparency leaves `_ghost` alone. With a ghost of 50 the renderer gets 100 while
    // forced, and 50 again once `postData` lifts it.
    this.runtime.renderer?.updateDrawableEffect(this._drawable, 'ghost', this._forceTransparentPreview ? 100 : ghost);
  }

  postData(data: {forceTransparentPreview: boolean}): void {
    this._forceTransparentPreview = data.forceTransparentPreview;
    this.setPreviewGhost(this._ghost);
  }

  #startPreview(): void {
    const {renderer} = this.runtime;
    if (!renderer) return;
    if (this._skinId === -1 && this._drawable === -1) {
      this._skinId = renderer.createBitmapSkin(blankFrame(), RESOLUTION);
      this._drawable = renderer.createDrawable(VIDEO_LAYER);
      renderer.updateDrawableSkinId(this._drawable, this._skinId);
      renderer.markSkinAsPrivate(this._skinId);
      renderer.markDrawableAsNoninteractive(this._drawable);
    }
    // Turning the camera on twice must not start a second loop.
    if (this._renderPreviewFrame) return;
    this.setPreviewGhost(this._ghost);
    renderer.updateDrawableVisible(this._drawable, true);
    this._renderPreviewFrame = () => {
      // After a quick stop and start, the old loop's timer may still be pending. Clearing it here
      // keeps a single loop.
      clearTimeout(this._renderPreviewTimeout);
      if (!this._renderPreviewFrame) return;
      const {currentStepTime} = this.runtime;
      // Scheduled before the frame is fetched, so an exception below costs one picture and not the
      // whole loop.
      this._renderPreviewTimeout = setTimeout(this._renderPreviewFrame, currentStepTime);
      const frame = this.getFrame({cacheTimeout: currentStepTime}) as ImageData | null;
      renderer.updateBitmapSkin(this._skinId, frame ?? blankFrame(), RESOLUTION);
      // Without a frame the skin turns blank, but no redraw is asked for.
      if (frame) this.runtime.requestRedraw();
    };
    this._renderPreviewFrame();
  }

  #stopPreview(): void {
    if (this._skinId !== -1) {
      this.runtime.renderer?.updateBitmapSkin(this._skinId, blankFrame(), RESOLUTION);
      this.runtime.renderer?.updateDrawableVisible(this._drawable, false);
    }
    // A timer that is still pending finds null here and ends without scheduling another.
    this._renderPreviewFrame = null;
  }
}

/**
 * New image data is filled with zeros, so the frame is fully transparent and the stage shows
 * through.
 */
function blankFrame(): ImageData {
  return new ImageData(...VideoDevice.DIMENSIONS);
}
