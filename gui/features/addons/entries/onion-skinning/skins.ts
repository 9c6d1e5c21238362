import type {CostumeRecord} from '../../../../../project/records';
import type {VM} from '../../../../../vm/virtual-machine';
import {costumeDataUriCache} from '../../../../panes/asset-list/costume-data-uri-cache';

export interface Skinning {
  isOn: boolean;
  previous: number;
  next: number;
  /** Percent; less by the step for every further costume. */
  opacity: number;
  opacityStep: number;
  layering: 'front' | 'behind';
  mode: 'merge' | 'tint';
  beforeTint: string;
  afterTint: string;
}

/** Drawing units of one stage unit, which is also how sharp drawings are shown. */
const UNITS = 2;

/** The costumes around the one that is drawn on, the nearest last: it lies on top. */
export function skinsAround(
  index: number,
  count: number,
  {previous, next, opacity, opacityStep}: Skinning
): Array<{index: number; opacity: number; isBefore: boolean}> {
  const skins = [];
  for (let distance = Math.max(previous, next); distance > 0; distance--) {
    const seen = (opacity - opacityStep * (distance - 1)) / 100;
    if (seen <= 0) continue;
    if (distance <= next && index + distance < count)
      skins.push({index: index + distance, opacity: seen, isBefore: false});
    if (distance <= previous && index >= distance) skins.push({index: index - distance, opacity: seen, isBefore: true});
  }
  return skins;
}

/** A layer that is only looked at: nothing in it is hit, saved or exported. */
function makeLayer({layering}: Skinning): paper.Layer {
  const {Layer, project} = window.paintGraphics!;
  const painting = project.layers.find(({data}) => data.isPaintingLayer)!;
  const active = project.activeLayer;
  const layer = new Layer();
  layer.data.isOnionLayer = true;
  layer.locked = true;
  if (layering === 'front') layer.insertAbove(painting);
  // Bitmap costumes have their pixels in a layer of their own below.
  else layer.insertBelow(project.layers.find(({data}) => data.isRasterLayer)!);
  active.activate();
  return layer;
}

export function removeSkins(): void {
  for (const layer of window.paintGraphics?.project?.layers.filter(({data}) => data.isOnionLayer) ?? []) layer.remove();
}

/** Draws the other costumes of the sprite. `isWanted` says whether the drawing still shows this costume. */
export async function showSkins(vm: VM, index: number, skinning: Skinning, isWanted: () => boolean): Promise<void> {
  const costumes = vm.editingTarget?.getCostumes() ?? [];
  const skins = await Promise.all(
    skinsAround(index, costumes.length, skinning).map(async skin => {
      const tint = skinning.mode === 'tint' && (skin.isBefore ? skinning.beforeTint : skinning.afterTint);
      return {...skin, costume: costumes[skin.index], canvas: await draw(vm, costumes[skin.index], tint || null)};
    })
  );
  if (!isWanted()) return;
  removeSkins();
  if (!skins.length) return;
  const {Raster, Point} = window.paintGraphics!;
  const layer = makeLayer(skinning);
  for (const {costume, canvas, opacity} of skins) {
    if (!canvas) continue;
    const raster = new Raster(canvas);
    const pixel = UNITS / (costume.bitmapResolution || 1);
    raster.scale(pixel / canvas.scale);
    raster.opacity = opacity;
    // Every costume has its rotation centre in the middle of the board.
    const {width, height} = raster.bounds;
    raster.position = new Point(
      vm.runtime.stageWidth - pixel * costume.rotationCenterX! + width / 2,
      vm.runtime.stageHeight - pixel * costume.rotationCenterY! + height / 2
    );
    layer.addChild(raster);
  }
}

async function draw(vm: VM, {asset}: CostumeRecord, tint: string | null) {
  if (!asset) return null;
  const picture = new Image();
  picture.src = costumeDataUriCache(asset, vm.renderer?.customFonts);
  try {
    await picture.decode();
  } catch {
    // One that cannot be read is not shown.
    return null;
  }
  // Drawings get as many pixels as the drawing area has.
  const scale = asset.dataFormat === 'svg' ? UNITS : 1;
  const canvas = Object.assign(document.createElement('canvas'), {scale});
  canvas.width = Math.max(1, Math.ceil(picture.naturalWidth * scale));
  canvas.height = Math.max(1, Math.ceil(picture.naturalHeight * scale));
  const context = canvas.getContext('2d')!;
  context.drawImage(picture, 0, 0, canvas.width, canvas.height);
  if (tint) {
    context.globalCompositeOperation = 'source-atop';
    context.fillStyle = tint;
    context.fillRect(0, 0, canvas.width, canvas.height);
  }
  return canvas;
}
