import {joinBytes} from '../../../common/join-bytes';

/** The sizes that macOS shows, by the names that its icon files have for them. */
const MAC_SIZES = {ic07: 128, ic08: 256, ic09: 512};

/** An icon file for macOS: a list of PNG pictures, each behind its name and its length. */
export async function createMacIcon(png: ArrayBuffer): Promise<Uint8Array<ArrayBuffer>> {
  const image = await createImageBitmap(new Blob([png], {type: 'image/png'}));
  const entries: Uint8Array[] = [];
  for (const [name, size] of Object.entries(MAC_SIZES)) entries.push(...entry(name, await drawSquare(image, size)));
  image.close();
  return joinBytes([
    header(
      'icns',
      entries.reduce((sum, {length}) => sum + length, 0)
    ),
    ...entries
  ]);
}

const entry = (name: string, content: Uint8Array): Uint8Array[] => [header(name, content.length), content];

function header(name: string, length: number): Uint8Array {
  const view = new DataView(new ArrayBuffer(8));
  for (let i = 0; i < 4; i++) view.setUint8(i, name.charCodeAt(i));
  view.setUint32(4, length + 8);
  return new Uint8Array(view.buffer);
}

/** The whole image, in the middle. */
async function drawSquare(image: ImageBitmap, size: number): Promise<Uint8Array> {
  const canvas = new OffscreenCanvas(size, size);
  const context = canvas.getContext('2d')!;
  const scale = size / Math.max(image.width, image.height);
  const [width, height] = [image.width * scale, image.height * scale];
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, (size - width) / 2, (size - height) / 2, width, height);
  return new Uint8Array(await (await canvas.convertToBlob({type: 'image/png'})).arrayBuffer());
}
