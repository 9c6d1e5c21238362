import {bytesOfDataUrl} from '../../common/data-url';
import {decodePicture} from '../../common/decode-picture';
import {createAllowedFetch} from '../../vm/extensions/allowed-fetch';
import {HTTPError} from '../errors';
import {readAsDataURL} from '../read-file';
import {request} from '../request';
import type {AssetSource, LargeAsset} from './applications/large-assets';
import defaultIcon from './default-icon.png?inline';
import {largeAssetCache} from './large-asset-cache';

/** What the engine needs of the page in which it runs. */
export interface PackagerAdapter {
  /** A large download of an earlier run. */
  getCachedAsset(source: AssetSource): Promise<Blob | null>;
  cacheAsset(source: AssetSource, content: ArrayBuffer): Promise<void>;
  forgetAsset(source: AssetSource): Promise<void>;
  downloadAsset(asset: LargeAsset, onProgress: (share: number) => void, signal: AbortSignal): Promise<ArrayBuffer>;
  /** Gives the bytes back, too: a buffer goes to another thread and is gone here. */
  digest(content: Blob | ArrayBuffer): Promise<{content: ArrayBuffer; sha256: string}>;
  /** As PNG. Null asks for the built-in icon. */
  getAppIcon(file: File | null): Promise<ArrayBuffer>;
  /** The label names the image when it cannot be read. */
  readAsURL(file: File, label: string): Promise<string>;
  /** `mayFollow` is asked about each further address to which the site leads. */
  fetchExtensionScript(url: string, mayFollow: (url: string) => boolean): Promise<string>;
}

export const pageAdapter: PackagerAdapter = {
  ...largeAssetCache,
  downloadAsset: ({setting, source}, onProgress, signal) =>
    window.PackagerPreload?.download(setting, onProgress, signal) ??
    request({url: source!.src, type: 'arraybuffer', progressCallback: onProgress, signal}),
  async digest(content) {
    // Browsers copy what they digest, and what they read of a blob, and that would hold the page up.
    const {default: DigestWorker} = await import('./digest-worker?worker&inline');
    const worker = new DigestWorker();
    try {
      return await new Promise((resolve, reject) => {
        worker.onmessage = ({data}) => resolve(data);
        worker.onerror = ({message}) => reject(new Error(message));
        worker.postMessage(content, content instanceof ArrayBuffer ? [content] : []);
      });
    } finally {
      worker.terminate();
    }
  },
  getAppIcon(file) {
    if (!file) return Promise.resolve(bytesOfDataUrl(defaultIcon).buffer);
    return file.type === 'image/png' ? file.arrayBuffer() : convertToPng(file);
  },
  async readAsURL(file, label) {
    try {
      return await readAsDataURL(file);
    } catch (error) {
      throw new Error(`${label}: ${error}`, {cause: error});
    }
  },
  async fetchExtensionScript(url, mayFollow) {
    const answerTo = window.PackagerPreload?.answerTo;
    const {follow} = createAllowedFetch(
      async next => mayFollow(next),
      () => answerTo
    );
    const answer = await follow({url, method: 'GET', headers: [], body: null});
    if (!answer.ok) throw new HTTPError(`Unexpected status ${answer.status}`, answer.status);
    return answer.text();
  }
};

async function convertToPng(file: File): Promise<ArrayBuffer> {
  const image = await decodePicture(file).catch(error => {
    throw new Error('Cannot load icon', {cause: error});
  });
  const canvas = document.createElement('canvas');
  canvas.width = image.naturalWidth;
  canvas.height = image.naturalHeight;
  const context = canvas.getContext('2d');
  if (!context) throw new Error('Cannot get rendering context for icon conversion');
  context.drawImage(image, 0, 0);
  const png = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, 'image/png'));
  if (!png) throw new Error('Cannot load icon');
  return png.arrayBuffer();
}

let installed: PackagerAdapter | null = null;

/** There is one for the whole page. */
export function installAdapter(adapter: PackagerAdapter | null): void {
  installed = adapter;
}

export const getAdapter = (): PackagerAdapter | null => installed;
