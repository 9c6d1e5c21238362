import {createLogger} from '../../common/logger';

export interface FrameRequest {
  /** 480 by 360 when not given. */
  dimensions?: readonly [width: number, height: number];
  /** As in a mirror, which is what people expect of themselves; true when not given. */
  mirror?: boolean;
  format?: 'image-data' | 'canvas';
  /** Milliseconds for which the same frame is handed out again; 16 when not given. */
  cacheTimeout?: number;
}

interface Frame {
  canvas: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
  pixels: ImageData | null;
  takenAt: number;
}

const SIZE = [480, 360] as const;
const videoLog = createLogger('video');

/** The camera, for the stage and for extensions that look through it. */
export class VideoProvider {
  #opening: Promise<void> | null = null;
  #video: HTMLVideoElement | null = null;
  readonly #frames = new Map<string, Frame>();

  /** One camera stream however often it is called. Rejects when there is no camera or it is refused. */
  enableVideo(): Promise<void> {
    if (!this.#opening) {
      const opening: Promise<void> = this.#open(() => this.#opening === opening);
      this.#opening = opening;
      // The next call may try again, with a camera that was plugged in meanwhile.
      opening.catch(error => {
        videoLog.warn('The camera cannot be used:', error);
        if (this.#opening === opening) this.#opening = null;
      });
    }
    return this.#opening;
  }

  /** Also ends a request that the user has not answered yet. */
  disableVideo(): void {
    this.#opening = null;
    if (this.#video) stop(this.#video.srcObject as MediaStream);
    this.#video = null;
    this.#frames.clear();
  }

  /** True from the first real picture on. */
  get videoReady(): boolean {
    return (
      this.#video !== null && this.#video.videoWidth > 0 && this.#video.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA
    );
  }

  /** The present picture, cut to the asked shape; nothing while there is none. */
  getFrame({
    dimensions = SIZE,
    mirror = true,
    format = 'image-data',
    cacheTimeout = 16
  }: FrameRequest): ImageData | HTMLCanvasElement | null {
    if (!this.videoReady) return null;
    const [width, height] = dimensions.map(side => Math.round(side));
    if (!(width > 0 && height > 0)) return null;
    const key = `${width} ${height} ${mirror}`;
    let frame = this.#frames.get(key);
    if (!frame) this.#frames.set(key, (frame = createFrame(width, height)));
    const now = performance.now();
    if (now - frame.takenAt >= cacheTimeout) {
      draw(this.#video!, frame, mirror);
      frame.takenAt = now;
      frame.pixels = null;
    }
    return format === 'canvas' ? frame.canvas : (frame.pixels ??= frame.context.getImageData(0, 0, width, height));
  }

  async #open(isWanted: () => boolean): Promise<void> {
    const stream = await askForCamera();
    if (!isWanted()) return stop(stream);
    const video = (this.#video = document.createElement('video'));
    // The camera was pulled out.
    stream.getVideoTracks()[0]?.addEventListener('ended', () => {
      if (this.#video === video) this.disableVideo();
    });
    // Without these two, phones show the video in a player of their own or not at all.
    video.muted = video.playsInline = true;
    video.srcObject = stream;
    // Left before the first picture: nobody waits for it any more.
    await video.play().catch(error => {
      if (isWanted()) throw error;
    });
  }
}

async function askForCamera(): Promise<MediaStream> {
  try {
    // Not there on pages without a secure address, and in some views inside other programs.
    return await navigator.mediaDevices.getUserMedia({
      audio: false,
      video: {width: {ideal: SIZE[0]}, height: {ideal: SIZE[1]}}
    });
  } catch (cause) {
    throw new Error('There is no camera that this page may use.', {cause});
  }
}

function createFrame(width: number, height: number): Frame {
  const canvas = document.createElement('canvas');
  canvas.width = width;
  canvas.height = height;
  return {canvas, context: canvas.getContext('2d', {willReadFrequently: true})!, pixels: null, takenAt: -Infinity};
}

function draw(video: HTMLVideoElement, {canvas: {width, height}, context}: Frame, isMirrored: boolean): void {
  // Cameras of another shape fill the frame and lose what is too much on both sides.
  const scale = Math.max(width / video.videoWidth, height / video.videoHeight);
  const across = width / scale,
    down = height / scale;
  context.setTransform(isMirrored ? -1 : 1, 0, 0, 1, isMirrored ? width : 0, 0);
  context.drawImage(
    video,
    (video.videoWidth - across) / 2,
    (video.videoHeight - down) / 2,
    across,
    down,
    0,
    0,
    width,
    height
  );
}

function stop(stream: MediaStream): void {
  stream.getTracks().forEach(track => track.stop());
}
