import {BitmapAdapter, fixForVanilla, markDoubleDensity, sanitizeSvg} from '../../../costume-image';
import type {CostumeRecord} from '../../../project/records';
import {guiLog} from '../../../ui/desktop/gui-log';
import {createAssetRecord, type NewAsset} from '../../base/media/import-files';
import {guiStorage} from '../../base/page-vm';
import type {VM} from '../../../vm/virtual-machine';

type Bytes = Uint8Array<ArrayBuffer>;

/** The picture files that can become costumes, as file choosers name them. */
export const COSTUME_FILES = '.svg, .png, .bmp, .jpg, .jpeg, .jfif, .webp, .gif';

/** The costumes in a picture file: one, or as many as a moving picture has frames. */
export async function importCostumeFile(file: ArrayBuffer, mimeType: string, vm: VM): Promise<NewAsset[]> {
  const bytes = new Uint8Array(file);
  const {AssetType, DataFormat} = guiStorage;
  const add = async (picture: Bytes, type: string, format: string): Promise<NewAsset> => {
    const adapter = new BitmapAdapter();
    adapter.setStageSize(vm.runtime.stageWidth, vm.runtime.stageHeight);
    return createAssetRecord(guiStorage, AssetType.ImageBitmap, format, await adapter.importBitmap(picture, type));
  };
  switch (mimeType) {
    case 'image/svg+xml': {
      const svg = sanitizeSvg.sanitizeByteStream(readableElsewhere(bytes));
      await demandDrawing(svg, vm);
      return [createAssetRecord(guiStorage, AssetType.ImageVector, DataFormat.SVG, svg)];
    }
    case 'image/jpeg':
    // What Windows says of ".jfif".
    case 'image/pjpeg':
      return [await add(bytes, 'image/jpeg', DataFormat.JPG)];
    case 'image/png':
      return [await add(bytes, mimeType, DataFormat.PNG)];
    case 'image/bmp':
    case 'image/webp':
      return [await add(await convertToPng(bytes, mimeType), 'image/png', DataFormat.PNG)];
    case 'image/gif': {
      const frames = await decodeGifFrames(bytes);
      return Promise.all(frames.map(frame => add(frame, 'image/png', DataFormat.PNG)));
    }
    default:
      throw new Error(`Encountered unexpected file type: ${mimeType}`);
  }
}

/** The costume as a picture file, which has the same size when it is added again. */
export function exportCostumeFile(vm: VM, costume: CostumeRecord): Uint8Array {
  const bytes = vm.getExportedCostume(costume);
  return costume.bitmapResolution === 2 ? markDoubleDensity(bytes) : bytes;
}

/** The first has the file's name, the others a number behind it. */
export const nameCostumes = (costumes: NewAsset[], baseName: string): Array<NewAsset & {name: string}> =>
  costumes.map((costume, k) => ({...costume, name: k ? `${baseName}${k + 1}` : baseName}));

/** Rejects what the project would only show a stand-in for. */
async function demandDrawing(svg: Uint8Array, {renderer}: VM): Promise<void> {
  if (!renderer) return;
  const skin = renderer.createSVGSkin(new TextDecoder().decode(svg));
  await renderer.whenSkinReady(skin).finally(() => renderer.destroySkin(skin));
}

function readableElsewhere(bytes: Bytes): Uint8Array {
  try {
    return fixForVanilla(bytes);
  } catch (error) {
    guiLog.error('fixForVanilla error', error);
    return bytes;
  }
}

async function convertToPng(bytes: Bytes, type: string): Promise<Bytes> {
  const image = await createImageBitmap(new Blob([bytes], {type}));
  return toPng(image, image.width, image.height);
}

async function toPng(picture: CanvasImageSource, width: number, height: number): Promise<Bytes> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  return new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
}

/** Every frame as it is seen, with what earlier ones left of themselves. */
async function decodeGifFrames(bytes: Bytes): Promise<Bytes[]> {
  const decoder = new ImageDecoder({data: bytes, type: 'image/gif'});
  try {
    await Promise.all([decoder.tracks.ready, decoder.completed]);
    const frames = [];
    for (let frameIndex = 0; frameIndex < decoder.tracks.selectedTrack!.frameCount; frameIndex++) {
      const {image} = await decoder.decode({frameIndex});
      frames.push(await toPng(image, image.displayWidth, image.displayHeight));
      image.close();
    }
    return frames;
  } finally {
    decoder.close();
  }
}
