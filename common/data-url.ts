import {base64ToUint8Array} from './base64';

/** What a file or an answer holds, as an address that needs nothing else. */
export function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

/** Of an address whose content is base64. */
export const bytesOfDataUrl = (url: string): Uint8Array<ArrayBuffer> =>
  base64ToUint8Array(url.slice(url.indexOf(',') + 1));
