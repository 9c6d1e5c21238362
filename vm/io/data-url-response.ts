import {base64ToUint8Array} from '../../common/base64';

const base64Url = /^data:([\w/-]*);base64,/i;

/** What a fetch of the base64 data address would answer, without one; null for every other text. */
export function dataURLToResponse(text: string): Response | null {
  const match = base64Url.exec(text);
  if (!match) return null;
  try {
    const bytes = base64ToUint8Array(text.slice(match[0].length));
    return new Response(bytes, {
      headers: {'content-type': match[1].toLowerCase(), 'content-length': String(bytes.byteLength)}
    });
  } catch {
    return null;
  }
}
