import {joinDrawings, type Drawing} from '../../../paint/drawing/join-drawings';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {AssetRecord, CostumeRecord} from '../../../project/records';
import type {VM} from '../../../vm/virtual-machine';
import {listPoints} from '../asset-list/list-points';

/** `asset` is the picture that the paint editor draws on. */
interface Given {
  targetId: string;
  skinId: number;
  asset: AssetRecord;
}
/** `next` is what the costume gets when the last bitmap is encoded. */
interface Picture {
  asset: AssetRecord;
  next?: AssetRecord;
  revision: number;
}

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
  /** By skin, the picture that the paint editor knows. */
  readonly #known = new Map<number, Picture>();

  constructor(readonly vm: VM) {}

  /** Changes with the costume, and when its picture was changed by somebody else. Empty for costumes without a skin. */
  idOf(targetId: string, {skinId, asset}: CostumeRecord): string {
    if (skinId === undefined || !asset) return '';
    const known = this.#known.get(skinId) ?? {asset, revision: 0};
    if (known.next === asset) known.asset = asset;
    if (known.asset !== asset) Object.assign(known, {asset, revision: known.revision + 1});
    this.#known.set(skinId, known);
    const id = `${targetId}${skinId}${known.revision ? `-${known.revision}` : ''}`;
    this.#given.set(id, {targetId, skinId, asset});
    return id;
  }

  /** Takes a finished edit: SVG text, or pixels with two of them a stage unit. */
  readonly update = (isVector: boolean, image: string | ImageData, x: number, y: number, imageId: string): void =>
    this.#change(imageId, (index, target, given) => {
      const costume = target.getCostumes()[index];
      const both =
        isVector && given.asset !== costume.asset
          ? join(given.asset, costume, {svg: image as string, rotationCenterX: x, rotationCenterY: y})
          : null;
      if (both) {
        // The paint editor gets it as somebody else's.
        this.vm.updateSvg(index, both.svg, both.rotationCenterX, both.rotationCenterY, target.id);
        return;
      }
      const known = this.#known.get(given.skinId)!;
      if (isVector) this.vm.updateSvg(index, image as string, x, y, target.id);
      else known.next = this.vm.updateBitmap(index, image as ImageData, x, y, 2, target.id);
      known.asset = given.asset = target.getCostumes()[index].asset!;
    });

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

/** Somebody else has changed the picture, and the paint editor did not show that yet. */
function join(
  base: AssetRecord,
  {asset, rotationCenterX = 0, rotationCenterY = 0}: CostumeRecord,
  drawn: Drawing
): Drawing | null {
  const [old, present] = [base, asset!].map(({data}) => new TextDecoder().decode(data));
  return joinDrawings({...drawn, svg: old}, {svg: present, rotationCenterX, rotationCenterY}, drawn);
}
