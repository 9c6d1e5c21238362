import {uint8ArrayToBase64} from '../../../common/base64';
import type {ChosenFile} from '../../base/media/import-files';
import type {VM} from '../../../vm/virtual-machine';

/** How large a picture is on the stage: as it is, over all of it, or at most so large. */
export type Fitting = 'full' | 'fill' | 'fit';

/** A drawing that holds the picture with all its pixels. What is a drawing already, or moves, stays as it is. */
export async function toDrawing(file: ChosenFile, fitting: Fitting, {runtime}: VM): Promise<ChosenFile> {
  const {bytes, mimeType} = file;
  if (!mimeType.startsWith('image/') || mimeType === 'image/svg+xml' || mimeType === 'image/gif') return file;
  const picture = await createImageBitmap(new Blob([bytes], {type: mimeType}));
  const {stageWidth, stageHeight} = runtime;
  const scale = fitting === 'fit' ? Math.min(1, stageWidth / picture.width, stageHeight / picture.height) : 1;
  const [width, height] =
    fitting === 'fill' ? [stageWidth, stageHeight] : [picture.width * scale, picture.height * scale];
  picture.close();
  const size = `width="${width}" height="${height}"`;
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" ${size} ` +
    `viewBox="0 0 ${width} ${height}"><image ${size} preserveAspectRatio="none" ` +
    `xlink:href="data:${mimeType};base64,${uint8ArrayToBase64(new Uint8Array(bytes))}"/></svg>`;
  return {...file, bytes: new TextEncoder().encode(svg).buffer, mimeType: 'image/svg+xml'};
}
