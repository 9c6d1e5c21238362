/*
 * Freezes the open project as a point that can be written later. The JSON and the list of files
 * are taken together before the first wait, so that both tell of the same moment. The picture
 * follows when the renderer answers; failing that, one pixel stands in for it, so a missing
 * picture does not cost the point.
 */
import {base64ToUint8Array} from '../common/base64';
import {bytesOfDataUrl} from '../common/data-url';
import type {StageRenderer} from '../platform/renderer';

export interface AssetFile {
  fileName: string;
  fileContent: Uint8Array;
}
/** What a restore point needs of the virtual machine. */
export interface PointSource {
  readonly runtime: {stageWidth: number; stageHeight: number};
  readonly home?: string;
  readonly renderer: Pick<StageRenderer, 'requestSnapshot' | 'draw'> | null;
  captureProject(): {json: string; assets: AssetFile[]};
  emit(event: string): unknown;
}

export interface Thumbnail {
  type: string;
  data: Uint8Array;
}

/** The project as it was at one moment, whatever the virtual machine has loaded since. */
export interface CapturedPoint {
  source: PointSource;
  title: string;
  projectTitle: string;
  type: number;
  home: string;
  /** Seconds since 1970. */
  created: number;
  json: string;
  assets: AssetFile[];
  thumbnail: Thumbnail;
  stageWidth: number;
  stageHeight: number;
}

export async function capturePoint(
  source: PointSource,
  title: string,
  type: number,
  projectTitle = title
): Promise<CapturedPoint> {
  const {json, assets} = source.captureProject();
  const {home = ''} = source;
  if (!assets.length) throw new Error('There are no assets in this project');
  const created = Math.round(Date.now() / 1000);
  const {stageWidth, stageHeight} = source.runtime;
  // Comes after the check, so that a project without assets fails with no start left open;
  // `writePoint` emits the matching end.
  source.emit('RESTORE_POINT_START');
  const thumbnail = (await takeThumbnail(source.renderer)) ?? noPicture;
  return {source, title, projectTitle, type, home, created, json, assets, thumbnail, stageWidth, stageHeight};
}

/** One half transparent pixel. */
const noPicture: Thumbnail = {
  type: 'image/png',
  data: base64ToUint8Array(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNgYPhfDwACggF/yWU3jgAAAABJRU5E' + 'rkJggg=='
  )
};

/** The renderer answers when it draws, which it does not do while nothing moves. */
const DRAW_AFTER = 100;
const GIVE_UP_AFTER = 5000;

function takeThumbnail(renderer: PointSource['renderer']): Promise<Thumbnail | null> {
  if (!renderer?.requestSnapshot) return Promise.resolve(null);
  return new Promise(resolve => {
    // An answer within 100 ms cancels both timers. Without one a draw is asked for, and after 5000
    // ms null settles the promise: a silent renderer delays the point but cannot block it.
    const timers = [setTimeout(() => renderer.draw(), DRAW_AFTER), setTimeout(() => resolve(null), GIVE_UP_AFTER)];
    renderer.requestSnapshot(url => {
      timers.forEach(clearTimeout);
      try {
        resolve({type: 'image/png', data: bytesOfDataUrl(url)});
      } catch {
        // The timers are cleared by now, so that without this an unreadable picture would leave
        // the promise pending for good.
        resolve(null);
      }
    });
  });
}
