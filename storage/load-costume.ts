/*
 * Turns a costume record into one with a renderer skin, size and rotation centre. loadCostume
 * finds the asset and hands it to loadCostumeFromAsset, which picks the vector or the bitmap path;
 * both change the record in place and may swap its asset for a repaired or enlarged one. A failure
 * on either path ends in fallBack, which runs the same path on a default asset and stores the
 * original values under broken. Vector costumes that the tracker lists as unseen get their skin at
 * once, while waiting for it is left to runtime.laterCostumes.
 */
import {isNumber} from '../common/numbers';
import {vmLog as log} from '../common/logger';
import {splitFirst} from '../common/names';
import {loadFonts} from '../costume-image/fonts';
import {loadSvgString} from '../costume-image/load-svg';
import {sanitizeSvgText} from '../costume-image/sanitize-svg';
import {serializeSvgToString} from '../costume-image/serialize-svg';
import type {StageRenderer} from '../platform/renderer';
import type {AssetRecord, CostumeRecord} from '../project/records';
import type {RuntimeInterface} from '../project/runtime-interface';
import type {AssetLoadTracker} from './asset-load-tracker';
import {decodeImage, releaseCanvas, takeCanvas, type DecodedImage} from './decode-image';
import {readRotationCenter} from './rotation-center';
import {syncFromAsset} from './sync-from-asset';
import type {LayeredCostume} from './zip-assets';

type Centre = [x: number, y: number];

const BITMAP_RESOLUTION = 2;
const NO_ADAPTER = 'No V2 Bitmap adapter present.';

/** Fills in the costume from the download, its own asset or the store. Never rejects: a default picture stands in. */
export async function loadCostume(
  md5ext: string,
  costume: LayeredCostume,
  runtime: RuntimeInterface,
  version?: number | null,
  download?: Promise<AssetRecord | null> | null,
  tracker?: AssetLoadTracker
): Promise<CostumeRecord> {
  const [id, extension] = splitFirst(md5ext, '.');
  const format = (extension || costume.dataFormat || '').toLowerCase();
  if (format) costume.dataFormat = format;
  // A download outranks an asset that the costume already carries; only without one is that asset
  // used directly.
  if (costume.asset && !download) return loadCostumeFromAsset(costume, runtime, version, tracker);
  const {storage} = runtime;
  if (!storage) {
    log.warn(`No storage module present; cannot load costume asset: ${md5ext}`);
    return costume;
  }
  const {ImageBitmap, ImageVector} = storage.AssetType;
  if (!storage.getDefaultAssetId(ImageBitmap)) {
    log.warn('No default assets found');
    return costume;
  }
  try {
    // One rejection here, be it only the text layer's, sends the whole costume to fallBack; a null
    // text layer is simply left out.
    const [asset, textLayer] = await Promise.all([
      download ?? storage.load(format === 'svg' ? ImageVector : ImageBitmap, id, format),
      costume.textLayerAsset ?? (costume.textLayerMD5 ? storage.load(ImageBitmap, costume.textLayerMD5, 'png') : null)
    ]);
    if (asset) {
      costume.asset = asset;
      if (textLayer) costume.textLayerAsset = textLayer;
      return await loadCostumeFromAsset(costume, runtime, version, tracker);
    }
  } catch (error) {
    log.warn('Error loading costume:', error);
  }
  return fallBack(costume, runtime);
}

/** Makes the renderer's skin from the costume's asset. */
export async function loadCostumeFromAsset(
  costume: LayeredCostume,
  runtime: RuntimeInterface,
  version?: number | null,
  tracker?: AssetLoadTracker
): Promise<CostumeRecord> {
  if (!costume.asset) return costume;
  syncFromAsset(costume);
  if (!runtime.renderer) {
    log.warn(`No rendering module present; cannot load costume: ${costume.name}`);
    return costume;
  }
  const {rotationCenterX: x, rotationCenterY: y} = costume;
  // Both coordinates must be numbers; with one missing, the centre comes from the file or the
  // renderer.
  const centre: Centre | null = isNumber(x) && isNumber(y) ? [x, y] : null;
  const isVector = costume.asset.assetType.runtimeFormat === 'svg';
  // Taken before the loaders write centre, resolution or asset, so that fallBack records the
  // values of the failed file and not half-updated ones.
  const before = {...costume};
  try {
    const isLater = tracker?.unseen.has(costume);
    await (isVector
      ? loadVector(costume, runtime, centre, version, isLater)
      : loadBitmap(costume, runtime, centre, tracker));
    return costume;
  } catch (error) {
    log.warn(`Error loading ${isVector ? 'vector' : 'bitmap'} image:`, error);
    return fallBack(Object.assign(costume, before), runtime);
  }
}

async function loadVector(
  costume: LayeredCostume,
  runtime: RuntimeInterface,
  givenCentre: Centre | null,
  version?: number | null,
  isLater = false
): Promise<void> {
  const renderer = runtime.renderer!;
  // finishVector puts these values back if the skin fails later. A centre that the project did not
  // state is undefined here, so one read from the file does not end up in broken.
  const before = {...costume};
  const stored = costume.asset!.decodeText();
  const centre = givenCentre ?? readRotationCenter(stored);
  if (centre) [costume.rotationCenterX, costume.rotationCenterY] = centre;
  if (/<text\b|font-family/.test(stored)) await loadFonts();
  let svg = sanitizeSvgText(stored);
  // Drawings of version 2 are parsed and written out again. If the text differs, the costume gets
  // a new asset, so that asset and skin hold the same drawing.
  if (version === 2) {
    const repaired = serializeSvgToString(loadSvgString(svg, true));
    if (repaired !== svg) {
      svg = repaired;
      const {storage} = runtime;
      costume.asset = storage!.createAsset(
        storage!.AssetType.ImageVector,
        'svg',
        new TextEncoder().encode(svg),
        null,
        true
      );
      syncFromAsset(costume);
    }
  }
  const skinId = renderer.createSVGSkin(svg, centre ?? undefined, isLater);
  // The skin id is set although the picture may not be ready, and finishVector waits for it later.
  // A tracker that lists unseen costumes needs runtime.laterCostumes to exist.
  if (isLater) {
    costume.skinId = skinId;
    runtime.laterCostumes!.add(() => finishVector(costume, runtime, before));
  } else {
    await setSkin(costume, renderer, skinId);
  }
  costume.size = renderer.getSkinSize(costume.skinId!);
  if (!centre) {
    [costume.rotationCenterX, costume.rotationCenterY] = renderer.getSkinRotationCenter(costume.skinId!);
    costume.bitmapResolution = 1;
  }
  if (runtime.isPackaged) costume.asset = null;
}

/** The user may have changed the costume by now. */
async function finishVector(costume: CostumeRecord, runtime: RuntimeInterface, before: CostumeRecord): Promise<void> {
  const {skinId} = costume;
  try {
    await runtime.renderer!.whenSkinReady(skinId!);
  } catch (error) {
    // Another skin has taken its place, so the costume must not be overwritten with a default.
    if (costume.skinId !== skinId) return;
    log.warn('Error loading vector image:', error);
    const {rotationCenterX, rotationCenterY, bitmapResolution} = before;
    await fallBack(Object.assign(costume, {rotationCenterX, rotationCenterY, bitmapResolution}), runtime);
    // fallBack changes the record only; targets that have this costume must be told, and those
    // wearing it are updated at once.
    for (const target of runtime.targets) {
      if (target.getCostumes().includes(costume)) runtime.requestTargetsUpdate(target);
      if (target.getCurrentCostume() === costume) target.updateAllDrawableProperties();
    }
    // Comes after the updates, since until then targets may still be drawn with this skin.
    runtime.renderer!.destroySkin(skinId!);
  }
}

async function loadBitmap(
  costume: LayeredCostume,
  runtime: RuntimeInterface,
  centre: Centre | null,
  tracker?: AssetLoadTracker
): Promise<void> {
  const renderer = runtime.renderer!;
  const {image, isNew, scale} = await prepareBitmap(costume, runtime, tracker);
  // The centre grows with the picture: at resolution 1 the scale is 2, so 50, 40 becomes 100, 80.
  if (centre) [costume.rotationCenterX, costume.rotationCenterY] = centre.map(c => c * scale);
  costume.bitmapResolution = BITMAP_RESOLUTION;
  // A merged or enlarged picture no longer matches the stored file, so it is written as PNG into a
  // new asset.
  if (isNew) {
    const {storage, v2BitmapAdapter} = runtime;
    if (!v2BitmapAdapter) throw new Error(NO_ADAPTER);
    const png = v2BitmapAdapter.convertDataURIToBinary((image as HTMLCanvasElement).toDataURL());
    costume.asset = storage!.createAsset(storage!.AssetType.ImageBitmap, 'png', png, null, true);
    syncFromAsset(costume);
  }
  // The skin takes its centre in stage units of two pixels: 50 at scale 2 gives 50, at scale 1 it
  // gives 25.
  const skinCentre: Centre | undefined = centre ? [(centre[0] * scale) / 2, (centre[1] * scale) / 2] : undefined;
  await setSkin(costume, renderer, renderer.createBitmapSkin(image, BITMAP_RESOLUTION, skinCentre));
  const [width, height] = renderer.getSkinSize(costume.skinId!);
  costume.size = [width * 2, height * 2];
  if (!centre) {
    const [x, y] = renderer.getSkinRotationCenter(costume.skinId!);
    [costume.rotationCenterX, costume.rotationCenterY] = [x * 2, y * 2];
  }
  if (runtime.isPackaged) costume.asset = null;
}

/** Brings the picture to two pixels a stage unit, with the text of old projects drawn into it. */
async function prepareBitmap(
  costume: LayeredCostume,
  runtime: RuntimeInterface,
  tracker?: AssetLoadTracker
): Promise<{image: DecodedImage | HTMLCanvasElement; isNew: boolean; scale: number}> {
  const {asset, textLayerAsset} = costume;
  // Only a resolution of exactly 1 is doubled; 2 or a missing value leaves the pixels as they are.
  const scale = costume.bitmapResolution === 1 ? 2 : 1;
  const decode = (file: AssetRecord): Promise<DecodedImage> =>
    tracker ? tracker.cacheImage(file, () => decodeImage(file)) : decodeImage(file);
  try {
    if (!asset) throw new Error('Costume load failed. Assets were missing.');
    if (!runtime.v2BitmapAdapter) throw new Error(NO_ADAPTER);
    const [base, text] = await Promise.all([decode(asset), textLayerAsset && decode(textLayerAsset)]);
    if (!base) throw new Error('Loading bitmap costume base failed.');
    if (!text && scale === 1) return {image: base, isNew: false, scale};
    let merged: HTMLCanvasElement | null = null;
    if (text) {
      merged = takeCanvas(base.width, base.height);
      const context = merged.getContext('2d')!;
      context.drawImage(base, 0, 0);
      context.drawImage(text, 0, 0);
      // This canvas becomes the skin's picture, so it is not released here, unlike one that is
      // only a source for resize.
      if (scale === 1) return {image: merged, isNew: true, scale};
    }
    const source = (merged ?? base) as HTMLCanvasElement;
    const image = runtime.v2BitmapAdapter.resize(source, source.width * scale, source.height * scale);
    if (merged) releaseCanvas(merged);
    return {image, isNew: true, scale};
  } finally {
    // After merging, the text is part of the new asset; a layer left here would be drawn a second
    // time on the next load.
    delete costume.textLayerMD5;
    delete costume.textLayerAsset;
  }
}

/** Size and centre are known at once; the load waits for the picture too, so that the first frame is whole. */
async function setSkin(costume: CostumeRecord, renderer: StageRenderer, skinId: number): Promise<void> {
  costume.skinId = skinId;
  try {
    await renderer.whenSkinReady(skinId);
  } catch (error) {
    renderer.destroySkin(skinId);
    throw error;
  }
}

/** The default picture in place of the costume, which keeps in mind what it was so that saving writes that. */
async function fallBack(costume: LayeredCostume, runtime: RuntimeInterface): Promise<CostumeRecord> {
  const {asset, assetId, rotationCenterX, rotationCenterY, bitmapResolution} = costume;
  const dataFormat = asset?.dataFormat ?? costume.dataFormat;
  const storage = runtime.storage!;
  const isVector = costume.dataFormat === 'svg';
  const type = isVector ? storage.AssetType.ImageVector : storage.AssetType.ImageBitmap;
  const standIn = storage.get(storage.getDefaultAssetId(type) ?? '');
  if (standIn) {
    costume.asset = standIn;
    syncFromAsset(costume);
    if (runtime.renderer) {
      try {
        // The default pictures have two pixels a stage unit already.
        costume.bitmapResolution = isVector ? 1 : BITMAP_RESOLUTION;
        // The null centre lets the default picture use its own, not the damaged costume's. A
        // failure is only logged, since another fallBack would meet the same default.
        await (isVector ? loadVector(costume, runtime, null) : loadBitmap(costume, runtime, null));
      } catch (error) {
        log.warn('Error loading the default costume:', error);
      }
    }
  }
  // Written also when no default was found or it failed to load. An assetId of abc with the format
  // png gives the md5 abc.png.
  costume.broken = {
    assetId,
    ...(assetId && dataFormat ? {md5: `${assetId}.${dataFormat}`} : {}),
    asset,
    dataFormat,
    rotationCenterX,
    rotationCenterY,
    bitmapResolution
  };
  return costume;
}
