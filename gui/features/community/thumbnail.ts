import type {VM} from '../../../vm/virtual-machine';

const MAX_BYTES = 1_000_000;
const [MAX_WIDTH, MAX_HEIGHT] = [960, 720];

/** What the stage shows, as a data URL. */
export function captureStageThumbnail({renderer}: VM): Promise<string | null> {
  if (!renderer) return Promise.resolve(null);
  return new Promise(resolve => {
    // A stage that cannot draw answers never.
    setTimeout(() => resolve(null), 5000);
    try {
      renderer.requestSnapshot(resolve);
      renderer.draw();
    } catch {
      resolve(null);
    }
  });
}

export const bytesOf = async (dataUrl: string): Promise<Blob> => (await fetch(dataUrl)).blob();

/** The picture, small enough for the platform. Null when it is none, or cannot be made so. */
export async function prepareThumbnail(dataUrl: string): Promise<Blob | null> {
  try {
    const bytes = await bytesOf(dataUrl);
    if (bytes.size <= MAX_BYTES) return bytes;
    const image = new Image();
    image.src = dataUrl;
    await image.decode();
    const scale = Math.min(1, MAX_WIDTH / image.width, MAX_HEIGHT / image.height);
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = [image.width, image.height].map(side => Math.max(1, Math.round(side * scale)));
    canvas.getContext('2d')!.drawImage(image, 0, 0, canvas.width, canvas.height);
    const forms: Array<[string, number?]> = [['image/png'], ['image/jpeg', 0.85], ['image/jpeg', 0.6]];
    for (const [type, quality] of forms) {
      const encoded = await new Promise<Blob | null>(resolve => canvas.toBlob(resolve, type, quality));
      if (encoded && encoded.size <= MAX_BYTES) return encoded;
    }
    return null;
  } catch {
    return null;
  }
}
