import {bytesOfDataUrl} from '../../../../common/data-url';
import {encodePng} from '../../../../costume-image/encode-png';
import {
  findDrawingChanges,
  joinDrawings,
  type Drawing,
  type DrawingChanges
} from '../../../../paint/drawing/join-drawings';
import {
  readPixels,
  repeatPixelChanges,
  toImage,
  type PixelChanges,
  type Pixels
} from '../../../../paint/drawing/join-pixels';
import type {AssetRecord} from '../../../../project/records';
import type {VM} from '../../../../vm/virtual-machine';
import {storeCollabAsset} from '../files/received-assets';
import type {OpPayloads} from '../protocol/envelope';
import {MAX_PICTURE} from '../protocol/payload-checks';

export type PictureUpdate = OpPayloads['costume-update'];
type Costume = Pick<PictureUpdate, 'targetId' | 'index' | 'item'>;

const keyOf = ({targetId, index, item}: Costume): string => `${targetId} ${item ?? index}`;

/** The host's: who has last changed a picture. Every edit has all of it, and would undo what others drew meanwhile. */
export class DrawnTogether {
  readonly #newest = new Map<string, {update: PictureUpdate; /** By author. */ edits: Map<string, number>}>();

  /** The newest picture, if it has something that the author had not seen, whose copy had the edits up to `seen`. */
  findUnseen(costume: Costume, author: string, seen: number): PictureUpdate | null {
    const {update = null, edits = []} = this.#newest.get(keyOf(costume)) ?? {};
    return [...edits].some(([other, seq]) => other !== author && seq > seen) ? update : null;
  }

  /** Of a picture in which several edits were joined, nobody has seen all before it comes back: it has no author. */
  note(update: PictureUpdate, author: string | null, seq: number): void {
    const edits = this.#newest.get(keyOf(update))?.edits ?? new Map<string, number>();
    this.#newest.set(keyOf(update), {update, edits: edits.set(author ?? '', seq)});
  }

  /** The costume gets another name, or is gone. */
  rename(costume: OpPayloads['costume-delete'], name: string | null): void {
    const newest = this.#newest.get(keyOf(costume));
    this.#newest.delete(keyOf(costume));
    if (newest && name !== null) this.#newest.set(keyOf({...costume, item: name}), newest);
  }

  forget(): void {
    this.#newest.clear();
  }
}

/** Larger ones take long to compare. */
const MOST_LETTERS = 2 ** 20;

export function findVectorChanges(before: AssetRecord, next: Drawing): DrawingChanges | undefined {
  if (Math.max(before.data.length, next.svg.length) > MOST_LETTERS) return undefined;
  return findDrawingChanges({...next, svg: before.decodeText()}, next);
}

/** `next` on top of `present`, which its author had not seen; as it is where they cannot be joined. */
export function joinPictures(
  present: PictureUpdate,
  next: PictureUpdate,
  vm: VM,
  readFile: (md5ext: string) => Promise<AssetRecord | null>
): PictureUpdate | Promise<PictureUpdate> {
  if (present.isVector !== next.isVector) return next;
  return next.isVector ? joinVectors(present, next) : joinBitmaps(present, next, vm, readFile);
}

function joinVectors(present: PictureUpdate, next: PictureUpdate): PictureUpdate {
  const [theirs, own] = [present, next].map(
    ({svg = '', rotationCenterX = 0, rotationCenterY = 0, changes}): Drawing => {
      const {drawing} = (changes ?? {}) as Partial<DrawingChanges>;
      return drawing ?? {svg, rotationCenterX, rotationCenterY};
    }
  );
  if (present.assetRefs || next.assetRefs || Math.max(theirs.svg.length, own.svg.length) > MOST_LETTERS) return next;
  const joined = joinDrawings(next.changes as DrawingChanges | undefined, theirs, own);
  return joined ? {...next, ...joined, changes: undefined} : next;
}

async function joinBitmaps(
  present: PictureUpdate,
  next: PictureUpdate,
  vm: VM,
  readFile: (md5ext: string) => Promise<AssetRecord | null>
): Promise<PictureUpdate> {
  const changes = next.changes as PixelChanges | undefined;
  const {storage} = vm.runtime;
  if (!changes || !storage) return next;
  const [theirs, own] = await Promise.all(
    [present, next].map(async ({bitmapData = '', assetRefs, rotationCenterX, rotationCenterY}): Promise<Pixels> => {
      const file = assetRefs ? (await readFile(bitmapData))!.data : bytesOfDataUrl(bitmapData);
      return readPixels(file, rotationCenterX, rotationCenterY);
    })
  );
  const joined = repeatPixelChanges(theirs, own, changes);
  if (!joined) return next;
  const png = await encodePng(toImage(joined));
  const asset = storage.createAsset(storage.AssetType.ImageBitmap, 'png', png, null, true);
  const data = dataOf(asset);
  if (data.assetRefs) storeCollabAsset(vm, data.bitmapData, png);
  return {...next, ...data, rotationCenterX: -joined.x, rotationCenterY: -joined.y};
}

/** A file as an edit has it: what is too large for a message comes by itself. */
export function dataOf(asset: AssetRecord): {bitmapData: string; assetRefs?: string[]} {
  const name = `${asset.assetId}.${asset.dataFormat}`;
  return asset.data.length * 1.4 > MAX_PICTURE
    ? {bitmapData: name, assetRefs: [name]}
    : {bitmapData: asset.encodeDataURI(), assetRefs: undefined};
}
