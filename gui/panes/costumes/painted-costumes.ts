import {findDrawingChanges, joinDrawings, type Drawing} from '../../../paint/drawing/join-drawings';
import {
  findPixelChanges,
  readPixels,
  repeatPixelChanges,
  toImage,
  toPixels,
  type Pixels
} from '../../../paint/drawing/join-pixels';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {AssetRecord, CostumeRecord} from '../../../project/records';
import type {VM} from '../../../vm/virtual-machine';
import {listPoints} from '../asset-list/list-points';

interface Picture {
  readonly asset: AssetRecord | null | undefined;
  readonly x: number;
  readonly y: number;
}
/** What the paint editor was given under one id. */
interface Given {
  readonly targetId: string;
  readonly skinId: number;
  readonly revision: number;
  /** The costume's picture, with what was drawn on it since. */
  picture: Picture;
  /** The same once the last bitmap is encoded. */
  next?: Picture;
}

const pictureOf = ({asset, rotationCenterX = 0, rotationCenterY = 0}: CostumeRecord): Picture => ({
  asset,
  x: rotationCenterX,
  y: rotationCenterY
});
const isPresent = ({picture, next}: Given, {asset}: CostumeRecord): boolean =>
  asset === picture.asset || asset === next?.asset;

/** Pictures by others that may come while one goes on with a stroke. Their memory is free again after so many. */
const MOST_KEPT = 50;

const nameOf = (targetId: string, skinId: number, revision: number): string =>
  `${targetId}${skinId}${revision ? `-${revision}` : ''}`;

/** Whether the paint editor has the costume under this id. */
export function isPaintedAs(imageId: string, targetId: string, {skinId}: CostumeRecord): boolean {
  const id = `${targetId}${skinId}`;
  return imageId === id || imageId.startsWith(`${id}-`);
}

/**
 * Which costume the paint editor was given under which id. Its edits may come when another one is selected, and the
 * costume may stand elsewhere by then: the skin tells which it is.
 */
export class PaintedCostumes {
  readonly #given = new Map<string, Given>();
  /** By skin. */
  readonly #latest = new Map<number, Given>();

  constructor(readonly vm: VM) {}

  /** Changes with the costume, and when its picture was changed by somebody else. Empty for costumes without a skin. */
  idOf(targetId: string, costume: CostumeRecord): string {
    const {skinId, asset} = costume;
    if (skinId === undefined || !asset) return '';
    let latest = this.#latest.get(skinId);
    if (!latest || !isPresent(latest, costume)) {
      latest = {targetId, skinId, revision: latest ? latest.revision + 1 : 0, picture: pictureOf(costume)};
      this.#latest.set(skinId, latest);
      this.#given.delete(nameOf(targetId, skinId, latest.revision - MOST_KEPT));
    }
    const id = nameOf(targetId, skinId, latest.revision);
    this.#given.set(id, latest);
    return id;
  }

  /** Whether somebody else has changed the picture, and the paint editor is about to get it under another id. */
  readonly isOutdated = (imageId: string): boolean => {
    let hasChanged = false;
    this.#change(imageId, (index, target, given) => {
      hasChanged = !isPresent(given, target.getCostumes()[index]);
    });
    return hasChanged;
  };

  /** Takes a finished edit: SVG text, or pixels with two of them a stage unit. */
  readonly update = (
    isVector: boolean,
    image: string | ImageData,
    x: number,
    y: number,
    imageId: string
  ): void | Promise<void> => {
    let joining: Promise<void> | undefined;
    this.#change(imageId, (index, target, given) => {
      const costume = target.getCostumes()[index];
      const isOutdated = !isPresent(given, costume);
      if (isVector) {
        const drawn = {svg: image as string, rotationCenterX: x, rotationCenterY: y};
        const both = isOutdated ? joinVectors(given.picture, pictureOf(costume), drawn) : null;
        const {svg, rotationCenterX, rotationCenterY} = both ?? drawn;
        this.vm.updateSvg(index, svg, rotationCenterX, rotationCenterY, target.id);
        // The paint editor gets it as somebody else's.
        if (!both) given.picture = pictureOf(costume);
      } else if (isOutdated) joining = this.#joinBitmaps(imageId, toPixels(image as ImageData, x, y));
      else {
        if (given.next && given.next.asset === costume.asset) given.picture = given.next;
        given.next = {asset: this.vm.updateBitmap(index, image as ImageData, x, y, 2, target.id), x, y};
      }
    });
    return joining;
  };

  /** Both are bitmaps, which take a moment to be read. */
  async #joinBitmaps(imageId: string, drawn: Pixels): Promise<void> {
    const {picture, next} = this.#given.get(imageId)!;
    const before = await readBitmap(next?.asset?.data.length ? next : picture);
    let present = this.#presentOf(imageId);
    while (present) {
      const pixels = await readBitmap(present);
      await this.vm.whenEncoded();
      const latest = this.#presentOf(imageId);
      if (latest && latest.asset === present.asset) {
        const joined = before && pixels && repeatPixelChanges(pixels, drawn, findPixelChanges(before, drawn));
        const result = joined ?? drawn;
        this.#change(imageId, (index, target) =>
          this.vm.updateBitmap(index, toImage(result), -result.x, -result.y, 2, target.id)
        );
        return;
      }
      present = latest;
    }
  }

  #presentOf(imageId: string): Picture | null {
    let present: Picture | null = null;
    this.#change(imageId, (index, target) => {
      present = pictureOf(target.getCostumes()[index]);
    });
    return present;
  }

  rename(imageId: string, typed: string): void {
    this.#change(imageId, (index, target) => {
      const {wholeName} = listPoints.nameField.run('costume', target.getCostumes()[index].name);
      this.vm.renameCostume(index, wholeName(typed), target.id);
    });
  }

  /** What belongs to a costume that is gone is dropped. */
  #change(imageId: string, change: (index: number, target: DrawableTarget, given: Given) => void): void {
    const given = this.#given.get(imageId);
    const target = given && this.vm.runtime.getTargetById(given.targetId);
    const index = target?.getCostumes().findIndex(({skinId}) => skinId === given!.skinId) ?? -1;
    if (index >= 0) change(index, target!, given!);
  }
}

const readBitmap = async ({asset, x, y}: Picture): Promise<Pixels | null> =>
  asset && asset.dataFormat !== 'svg' ? readPixels(asset.data, x, y).catch(() => null) : null;

function joinVectors(before: Picture, present: Picture, next: Drawing): Drawing | null {
  const [old, now] = [before, present].map(({asset, x, y}) => ({
    svg: new TextDecoder().decode(asset!.data),
    rotationCenterX: x,
    rotationCenterY: y
  }));
  return joinDrawings(findDrawingChanges(old, next), now, next);
}
