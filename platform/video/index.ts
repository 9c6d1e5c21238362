export interface FrameRequest { dimensions?: readonly [number, number]; mirror?: boolean;  // default [480, 360], true
  format?: 'image-data' | 'canvas'; cacheTimeout?: number }                                // 'image-data', 16 ms
export declare class VideoProvider {
  enableVideo(): Promise<void>;                            // one camera stream however often it is called
  disableVideo(): void;                                    // stops the tracks, also of a request still pending
  getFrame(request: FrameRequest): ImageData | HTMLCanvasElement | null;
  readonly videoReady: boolean;
}
