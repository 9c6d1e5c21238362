import {createLogger} from '../../../../common/logger';
import {
  findPixelChanges,
  readPixels,
  toPixels,
  type PixelChanges,
  type Pixels
} from '../../../../paint/drawing/join-pixels';
import type {DrawableTarget} from '../../../../project/drawable-target';
import type {CostumeRecord} from '../../../../project/records';
import type {VM} from '../../../../vm/virtual-machine';
import type {OpPayloads} from '../protocol/envelope';
import {dataOf} from './drawn-together';

const log = createLogger('collaboration');

type Bitmap = ImageData | HTMLCanvasElement;

/** Bitmaps that were painted here. They are sent as files, which are made beside the page. */
export class PaintedBitmaps {
  /** The newest picture of each costume. */
  readonly #waiting = new Map<CostumeRecord, Bitmap>();
  #sent: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly vm: VM,
    private readonly send: (update: OpPayloads['costume-update']) => void
  ) {}

  /** `before` is the costume as it was. */
  add(target: DrawableTarget, costume: CostumeRecord, before: CostumeRecord, bitmap: Bitmap): void {
    const isWaiting = this.#waiting.has(costume);
    this.#waiting.set(costume, bitmap);
    // Several strokes may go as one.
    if (isWaiting) return;
    const sent = this.#sendEncoded(target, costume, before).catch(error => log.warn('A bitmap was not sent:', error));
    this.#sent = Promise.all([this.#sent, sent]);
  }

  get isEmpty(): boolean {
    return this.#waiting.size === 0;
  }

  /** Resolves when all of them have been sent. */
  whenSent(): Promise<unknown> {
    return this.#sent;
  }

  async #sendEncoded(target: DrawableTarget, costume: CostumeRecord, before: CostumeRecord): Promise<void> {
    const old = await readCostume(before);
    await this.vm.whenEncoded();
    const bitmap = this.#waiting.get(costume)!;
    this.#waiting.delete(costume);
    const index = target.getCostumes().indexOf(costume);
    const {asset, name, rotationCenterX, rotationCenterY, bitmapResolution} = costume;
    // It may be gone by now, or have a drawing instead.
    if (index < 0 || !asset || asset.dataFormat === 'svg') return;
    this.send({
      targetId: target.id,
      index,
      item: name,
      isVector: false,
      ...dataOf(asset),
      bitmapResolution,
      rotationCenterX,
      rotationCenterY,
      changes: old && findChanges(old, bitmap, costume)
    });
  }
}

/** Undefined for drawings. */
const readCostume = async ({asset, rotationCenterX, rotationCenterY}: CostumeRecord): Promise<Pixels | undefined> =>
  asset && asset.dataFormat !== 'svg'
    ? readPixels(asset.data, rotationCenterX, rotationCenterY).catch(() => undefined)
    : undefined;

function findChanges(
  old: Pixels,
  bitmap: Bitmap,
  {rotationCenterX = 0, rotationCenterY = 0}: CostumeRecord
): PixelChanges {
  const {width, height} = bitmap;
  const image = bitmap instanceof ImageData ? bitmap : bitmap.getContext('2d')!.getImageData(0, 0, width, height);
  return findPixelChanges(old, toPixels(image, rotationCenterX, rotationCenterY));
}
