/*
 * Builds assets in memory, passes them through the costume and sound loaders, and reduces the
 * outcome to plain values that a test can compare. Pictures are painted on a canvas, so no fixture
 * files are needed. The functions share one storage and one runtime. Two of them look at failures:
 * one with bytes that are neither picture nor sound, the other with a large archive in which some
 * pictures are damaged. The last checks the download tool against a real address.
 */
import {BitmapAdapter} from '../costume-image';
import {AudioEngine} from '../platform/audio';
import {StageRenderer} from '../platform/renderer';
import type {AssetRecord, CostumeRecord, SoundRecord} from '../project/records';
import type {RuntimeInterface} from '../project/runtime-interface';
import {contentId} from './asset';
import {AssetType} from './asset-type';
import {FetchWorkerTool} from './fetch-tool';
import {loadCostumeFromAsset} from './load-costume';
import {loadSoundFromAsset} from './load-sound';
import {ScratchStorage} from './scratch-storage';
import {writeZip, ZipArchive, type FileToZip} from './zip-archive';
import {deserializeCostume, type LayeredCostume} from './zip-assets';

/** What the tests of the loaders do in a page, with a real stage and real sound. */

const storage = new ScratchStorage();
/**
 * Only these members exist, despite the cast; a loader that needs another one must have it added
 * here.
 */
const runtime = {
  storage,
  renderer: new StageRenderer(document.createElement('canvas'), -240, 240, -180, 180),
  audioEngine: new AudioEngine(),
  v2BitmapAdapter: new BitmapAdapter(),
  isPackaged: false
} as unknown as RuntimeInterface;

/**
 * The extra fields are spread last, so they can replace any of the defaults above them.
 */
const costumeOf = (asset: AssetRecord, more: object): LayeredCostume => ({
  name: 'c',
  asset,
  assetId: asset.assetId,
  dataFormat: asset.dataFormat,
  md5: '',
  ...more
});

export async function loadSvg(text: string, more: object): Promise<object> {
  // There is no id, so the last argument has one generated.
  const asset = storage.createAsset(AssetType.ImageVector, 'svg', new TextEncoder().encode(text), null, true);
  const {size, rotationCenterX, rotationCenterY, bitmapResolution, broken} = await loadCostumeFromAsset(
    costumeOf(asset, more),
    runtime
  );
  return {size, rotationCenterX, rotationCenterY, bitmapResolution, broken: Boolean(broken)};
}

/**
 * The canvas is 100 by 80 in every case; width and height set only the painted part. The rest
 * stays transparent.
 */
async function paint(color: string, width: number, height: number): Promise<AssetRecord> {
  const canvas = new OffscreenCanvas(100, 80);
  const context = canvas.getContext('2d')!;
  context.fillStyle = color;
  context.fillRect(0, 0, width, height);
  const bytes = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
  return storage.createAsset(AssetType.ImageBitmap, 'png', bytes, null, true);
}

export async function loadPicture(more: object, withText: boolean): Promise<object> {
  const asset = await paint('red', 100, 80);
  // The blue layer covers just the top left 10 by 10 pixels, so the corner pixel tells whether it
  // was merged into the red picture.
  const text = withText ? {textLayerMD5: 'x', textLayerAsset: await paint('blue', 10, 10)} : {};
  const costume: CostumeRecord & {textLayerMD5?: string} = await loadCostumeFromAsset(
    costumeOf(asset, {...more, ...text}),
    runtime
  );
  const {size, rotationCenterX, rotationCenterY, bitmapResolution, textLayerMD5} = costume;
  // One pixel is enough, since only the corner is read and the rest of the drawing is cut off.
  const canvas = new OffscreenCanvas(1, 1).getContext('2d')!;
  canvas.drawImage(await createImageBitmap(new Blob([costume.asset!.data as BlobPart])), 0, 0);
  return {
    size,
    rotationCenterX,
    rotationCenterY,
    bitmapResolution,
    textLayerMD5,
    isNewAsset: costume.asset !== asset,
    corner: [...canvas.getImageData(0, 0, 1, 1).data]
  };
}

export async function loadDamaged(): Promise<any> {
  // Three bytes are too few for a PNG, and those of the sound below are no WAV either.
  const picture = storage.createAsset(AssetType.ImageBitmap, 'png', Uint8Array.of(1, 2, 3), null, true);
  const noise = storage.createAsset(AssetType.Sound, 'wav', Uint8Array.of(4, 5, 6), null, true);
  const costume = await loadCostumeFromAsset(
    costumeOf(picture, {rotationCenterX: 7, rotationCenterY: 8, bitmapResolution: 2}),
    runtime
  );
  const record: SoundRecord = {name: 's', assetId: noise.assetId, dataFormat: 'wav', md5: '', rate: 5, format: 'adpcm'};
  const sound = await loadSoundFromAsset(record, noise, runtime, runtime.audioEngine!.createBank());
  // Drops the asset from the record of the broken original, so the result holds only its plain
  // fields.
  const plain = ({asset: _asset, ...broken}: any): object => broken;
  return {
    ids: [picture.assetId, noise.assetId],
    costume: {isDefault: costume.assetId === storage.defaultAssetId.ImageBitmap, broken: plain(costume.broken)},
    sound: {
      isDefault: sound.assetId === storage.defaultAssetId.Sound,
      format: sound.format,
      hasPlayer: Boolean(sound.soundId),
      broken: plain(sound.broken)
    }
  };
}

/** An archive of so many pictures that workers unpack and decode them. Every third one is damaged. */
export async function loadManyPictures(count: number): Promise<object> {
  // The red value i keeps the pictures apart, up to 255, where colours are capped. Every third one
  // is left unpainted because it is overwritten below.
  const pictures = await Promise.all(
    Array.from({length: count}, (_, i) => paint(`rgb(${i}, 0, 0)`, i % 3 === 2 ? 0 : 100, 80))
  );
  const files = pictures.map((picture, i): FileToZip => {
    // The first 8 bytes, the PNG signature, survive, so the file still looks like a picture but
    // cannot be decoded. The bytes change in place and before zipping, so the later comparison
    // expects the damaged content.
    if (i % 3 === 2) picture.data.fill(i, 8);
    return {name: `${i}.png`, data: picture.data, compression: i % 2 ? 'STORE' : 'DEFLATE'};
  });
  const archive = await ZipArchive.open(await writeZip(files));
  const decode = window.createImageBitmap;
  let decodedHere = 0;
  // Counts decoding on the page itself. Workers have a global scope of their own, so what they
  // decode is not counted.
  window.createImageBitmap = ((...given: Parameters<typeof decode>) => {
    decodedHere++;
    return decode(...given);
  }) as typeof decode;
  const costumes = await Promise.all(
    pictures.map(async ({data}, i) => {
      const costume: LayeredCostume = {name: '', assetId: String(i), dataFormat: 'png', md5: '', bitmapResolution: 2};
      await deserializeCostume(costume, runtime, archive);
      // Checked before the costume is loaded, because a damaged picture may have its asset
      // replaced then.
      const isWhole = costume.assetId === contentId(data) && costume.asset!.data.join() === data.join();
      await loadCostumeFromAsset(costume, runtime);
      return {isWhole, isBroken: Boolean(costume.broken), width: costume.size?.[0]};
    })
  );
  window.createImageBitmap = decode;
  // In a good run the list of broken ones contains only the remainder 2, and the set of widths has
  // a single member.
  return {
    whole: costumes.filter(({isWhole}) => isWhole).length,
    broken: costumes.flatMap(({isBroken}, i) => (isBroken ? i % 3 : [])),
    widths: new Set(costumes.filter(({isBroken}) => !isBroken).map(({width}) => width)).size,
    decodedHere
  };
}

export async function download(url: string): Promise<object> {
  const tool = new FetchWorkerTool();
  // Waits for the worker to report itself ready, for at most 200 times 20 ms, about 4 seconds.
  for (let i = 0; i < 200 && !tool.isGetSupported; i++) await new Promise(resolve => setTimeout(resolve, 20));
  const bytes = await tool.get({url});
  const missing = await tool.get({url: `${url}/not/there`});
  return {isWorkerUsed: tool.isGetSupported, start: bytes![0], missing: missing === null};
}
