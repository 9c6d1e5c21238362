/*
 * Edits the costumes and sounds of a target and gives out their pictures and samples. Edits that
 * must load something first call `keepChangeSource()` before they wait, then make the change and
 * announce it together through the function they got. A drawn bitmap shows at once but its PNG
 * comes later, so code that needs the file or md5 of a costume first awaits `whenEncoded` or calls
 * `encodeNow`. Deletions answer a function that puts the item back, and sharing runs the points of
 * the VM instead of the functions here.
 */
import {uint8ArrayToBase64} from '../../common/base64';
import {sanitizeSvgText} from '../../costume-image/sanitize-svg';
import type {DrawableTarget} from '../../project/drawable-target';
import type {AssetRecord, CostumeRecord, SoundRecord} from '../../project/records';
import {exportCostume} from '../../storage/rotation-center';
import {loadCostume} from '../../storage/load-costume';
import {loadSound} from '../../storage/load-sound';
import {syncFromAsset} from '../../storage/sync-from-asset';
import type {Restore, VM} from '../virtual-machine';
import {dropDrawn, encodeLater, encodeNow, whenEncoded} from './drawn-pictures';
import {announceTargets} from './targets';
import {encodeWav} from './wav';

/** The named target, or else the one being edited. */
function ownerOf(vm: VM, targetId?: string | null): DrawableTarget | null {
  // An id that finds nothing gives null, not the edited target. Otherwise an edit meant for a
  // sprite that is gone would land in another one.
  return targetId ? (vm.runtime.getTargetById(targetId) ?? null) : vm.editingTarget;
}

// Costumes

export async function addCostume(
  vm: VM,
  md5ext: string,
  costume: any,
  targetId?: string | null,
  version?: number | null,
  isWorn = true
): Promise<CostumeRecord> {
  const target = ownerOf(vm, targetId);
  if (!target) throw new Error('No target to add the costume to.');
  // Has to come before the await: while the costume loads, the change source of the runtime may
  // become another one.
  const apply = vm.runtime.keepChangeSource();
  const loaded = await loadCostume(md5ext, {...costume}, vm.runtime, version);
  apply(() => {
    target.addCostume(loaded);
    // The costume was added without an index, so it is the last: with two costumes there before,
    // it is worn as index 2.
    if (isWorn) target.setCostume(target.getCostumes().length - 1);
    announceTargets(vm);
  });
  return loaded;
}

export async function duplicateCostume(vm: VM, index: number, targetId?: string): Promise<CostumeRecord | null> {
  const target = ownerOf(vm, targetId);
  const source = target?.getCostumes()[index];
  if (!target || !source) return null;
  const apply = vm.runtime.keepChangeSource();
  // A costume that was just drawn gets its new asset only when it is encoded, so `source.md5` is
  // read after this wait.
  await whenEncoded();
  const copy = await loadCostume(source.md5, {...source}, vm.runtime);
  apply(() => {
    // The source may have moved while its copy loaded.
    const at = target.getCostumes().indexOf(source) + 1 || target.getCostumes().length;
    // A source at index 2 gives 3, the place right behind it. If the source was deleted meanwhile,
    // `indexOf` gives -1, the sum is 0 and the copy goes to the end.
    target.addCostume(copy, at);
    target.setCostume(at);
    announceTargets(vm);
  });
  return copy;
}

/** Answers how to put the costume back, or null when it may not go. */
export function deleteCostume(vm: VM, index: number, targetId?: string): Restore | null {
  const target = ownerOf(vm, targetId);
  const deleted = target?.deleteCostume(index);
  if (!target || !deleted) return null;
  announceTargets(vm);
  // Adding puts the costume last, so it is then moved to its old index: when B of A, B, C is
  // deleted, it comes back at 2 and moves to 1. `target.id` is used because another target may be
  // edited by then.
  return async () => {
    await whenEncoded();
    await vm.addCostume(deleted.md5, deleted, target.id);
    vm.reorderCostume(target.id, target.getCostumes().length - 1, index);
  };
}

export function renameCostume(vm: VM, index: number, name: string, targetId?: string): void {
  ownerOf(vm, targetId)?.renameCostume(index, name);
  announceTargets(vm);
}

export function reorderCostume(vm: VM, targetId: string, from: number, to: number): boolean {
  // Looks the target up directly, so an unknown id answers false and never means the edited
  // target.
  const hasMoved = vm.runtime.getTargetById(targetId)?.reorderCostume(from, to) ?? false;
  if (hasMoved) announceTargets(vm);
  return hasMoved;
}

export function selectCostume(vm: VM, index: number, targetId?: string): void {
  ownerOf(vm, targetId)?.setCostume(index);
}

export function getCostume(vm: VM, index: number, targetId?: string): string | null {
  const costume = ownerOf(vm, targetId)?.getCostumes()[index];
  return costume ? pictureOfCostume(costume) : null;
}

/** As the paint editor takes it: SVG text, or the data URL of a bitmap. */
export function pictureOfCostume(costume: CostumeRecord): string | null {
  // Until a drawn picture is encoded, `asset` is still the one from before the drawing.
  encodeNow(costume);
  const {asset} = costume;
  if (!asset) return null;
  return asset.dataFormat === 'svg' ? asset.decodeText() : asset.encodeDataURI();
}

export function getExportedCostume(costume: CostumeRecord): Uint8Array {
  encodeNow(costume);
  return exportCostume(costume);
}

export function getExportedCostumeBase64(costume: CostumeRecord): string {
  return uint8ArrayToBase64(getExportedCostume(costume));
}

export function updateSvg(
  vm: VM,
  index: number,
  svg: string,
  centreX: number,
  centreY: number,
  targetId?: string
): void {
  const {renderer, storage} = vm.runtime;
  const costume = ownerOf(vm, targetId)?.getCostumes()[index];
  if (!costume) return;
  Object.assign(costume, {rotationCenterX: centreX, rotationCenterY: centreY, bitmapResolution: 1});
  // 0 counts as a skin, so testing `skinId` for truth alone would miss it.
  if (renderer && costume.skinId !== undefined && costume.skinId >= 0) {
    renderer.updateSVGSkin(costume.skinId, sanitizeSvgText(svg), [centreX, centreY]);
    costume.size = renderer.getSkinSize(costume.skinId);
  }
  // A bitmap drawn earlier may still wait for its encoding. Its PNG would otherwise arrive later
  // and replace this SVG.
  dropDrawn(costume);
  replaceAsset(
    costume,
    storage?.createAsset(storage.AssetType.ImageVector, 'svg', new TextEncoder().encode(svg), null, true)
  );
  announceTargets(vm);
}

/**
 * The stage shows the picture at once. Answers the asset that the costume gets when its file is encoded, unless that
 * is there already.
 */
export function updateBitmap(
  vm: VM,
  index: number,
  bitmap: ImageData | HTMLCanvasElement,
  centreX: number,
  centreY: number,
  resolution = 2,
  targetId?: string,
  encoded?: Uint8Array
): AssetRecord | undefined {
  const {renderer, storage} = vm.runtime;
  const costume = ownerOf(vm, targetId)?.getCostumes()[index];
  if (!costume) return undefined;
  Object.assign(costume, {rotationCenterX: centreX, rotationCenterY: centreY, bitmapResolution: resolution});
  const canvas = toCanvas(bitmap);
  if (renderer && costume.skinId !== undefined && costume.skinId >= 0) {
    // The costume keeps its centre in pixels of the bitmap, while the skin gets it divided by the
    // resolution: 480, 360 at resolution 2 becomes 240, 180.
    renderer.updateBitmapSkin(costume.skinId, canvas, resolution, [centreX / resolution, centreY / resolution]);
  }
  costume.size = [canvas.width, canvas.height];
  const create = (png: Uint8Array): AssetRecord | undefined =>
    storage?.createAsset(storage.AssetType.ImageBitmap, 'png', png, null, true);
  // With the bytes at hand nothing has to wait: an earlier drawing is dropped and the costume has
  // its asset on return.
  if (encoded) {
    dropDrawn(costume);
    replaceAsset(costume, create(encoded));
    announceTargets(vm);
    return costume.asset ?? undefined;
  }
  // An empty asset that the caller can hold already. The callback below copies the fields of the
  // encoded one into this same object, so the caller sees them too. Until then the costume keeps
  // its former asset. Without storage there is none, and the callback does nothing.
  const asset = create(new Uint8Array());
  const apply = vm.runtime.keepChangeSource();
  encodeLater(costume, canvas, png => {
    if (!asset) return;
    replaceAsset(costume, Object.assign(asset, create(png)));
    // The edit itself was told when it was made. Who has asked for the file may be drawing the page.
    queueMicrotask(() => apply(() => announceTargets(vm, false)));
  });
  announceTargets(vm);
  return asset;
}

/** A copy: who gave the picture may go on drawing in it. */
function toCanvas(bitmap: ImageData | HTMLCanvasElement): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = bitmap.width;
  canvas.height = bitmap.height;
  const context = canvas.getContext('2d')!;
  if (bitmap instanceof ImageData) context.putImageData(bitmap, 0, 0);
  else context.drawImage(bitmap, 0, 0);
  return canvas;
}

function replaceAsset(record: CostumeRecord | SoundRecord, asset: AssetRecord | undefined): void {
  // Without storage no asset is made, and the record keeps what it has, `broken` included.
  if (!asset) return;
  record.asset = asset;
  delete record.broken;
  syncFromAsset(record);
}

// Sounds

export async function addSound(vm: VM, sound: any, targetId?: string): Promise<SoundRecord> {
  const target = ownerOf(vm, targetId);
  if (!target) throw new Error('No target to add the sound to.');
  const apply = vm.runtime.keepChangeSource();
  // `getSoundBuffer` looks for players in the bank of the target, so this has to be the bank of
  // the target that gets the sound.
  const loaded = await loadSound({...sound}, vm.runtime, target.sprite.soundBank);
  apply(() => {
    target.addSound(loaded);
    announceTargets(vm);
  });
  return loaded;
}

export async function duplicateSound(vm: VM, index: number, targetId?: string): Promise<SoundRecord | null> {
  const target = ownerOf(vm, targetId);
  const source = target?.getSounds()[index];
  if (!target || !source) return null;
  const apply = vm.runtime.keepChangeSource();
  const copy = await loadSound({...source}, vm.runtime, target.sprite.soundBank);
  apply(() => {
    // A source at index 0 gives 1. If it is gone, 0 turns into undefined and no place is asked
    // for.
    target.addSound(copy, target.getSounds().indexOf(source) + 1 || undefined);
    announceTargets(vm);
  });
  return copy;
}

export function deleteSound(vm: VM, index: number, targetId?: string): Restore | null {
  const target = ownerOf(vm, targetId);
  const deleted = target?.deleteSound(index);
  if (!target || !deleted) return null;
  announceTargets(vm);
  // Goes last and then back to its index, as with costumes. There is no wait, since sounds get
  // their assets at once.
  return async () => {
    await vm.addSound(deleted, target.id);
    vm.reorderSound(target.id, target.getSounds().length - 1, index);
  };
}

export function renameSound(vm: VM, index: number, name: string, targetId?: string): void {
  ownerOf(vm, targetId)?.renameSound(index, name);
  announceTargets(vm);
}

export function reorderSound(vm: VM, targetId: string, from: number, to: number): boolean {
  const hasMoved = vm.runtime.getTargetById(targetId)?.reorderSound(from, to) ?? false;
  if (hasMoved) announceTargets(vm);
  return hasMoved;
}

export function getSoundBuffer(vm: VM, index: number, targetId?: string): AudioBuffer | null {
  const target = ownerOf(vm, targetId);
  const id = target?.getSounds()[index]?.soundId;
  // `id` is undefined when the target, the sound or its player is missing, so past this check the
  // target exists.
  return id === undefined ? null : (target!.sprite.soundBank?.players.get(id)?.buffer ?? null);
}

/** What a sound has besides its samples, for it to get back. */
export interface SoundFile extends Pick<SoundRecord, 'format' | 'broken'> {
  asset: AssetRecord;
}

/** Without a file, one is made from the samples. Bytes are those of a new WAV file. */
export function updateSoundBuffer(
  vm: VM,
  index: number,
  buffer: AudioBuffer,
  file?: Uint8Array | SoundFile | null,
  targetId?: string
): void {
  const {audioEngine, storage} = vm.runtime;
  const target = ownerOf(vm, targetId);
  const sound = target?.getSounds()[index];
  if (!target || !sound) return;
  const bank = target.sprite.soundBank;
  if (audioEngine && bank) {
    const player = audioEngine.createSoundPlayer(buffer);
    // The sound keeps its id, and the new player is filed under it. The old player has to be
    // removed first, because removing by that id afterwards would take out the new one.
    sound.soundId ??= player.id;
    bank.removeSound(sound.soundId);
    bank.addSoundPlayer(player, sound.soundId);
  }
  // A `SoundFile` brings its asset, and its `format` and `broken` end up in `further`. Bytes
  // become the asset as they are, and with neither the samples are encoded.
  const {asset, ...further} =
    file && 'asset' in file
      ? file
      : {asset: storage?.createAsset(storage.AssetType.Sound, 'wav', file ?? encodeWav(buffer), null, true)};
  replaceAsset(sound, asset);
  // Has to follow `replaceAsset`, which deletes `broken`: a `SoundFile` that carries the mark sets
  // it again here. `further` comes last so that its `format` wins over the empty one.
  Object.assign(sound, {format: '', rate: buffer.sampleRate, sampleCount: buffer.length, ...further});
  announceTargets(vm);
}

// From one target to another

export async function shareCostume(vm: VM, index: number, targetId: string, sourceId?: string): Promise<void> {
  // The record is picked before the wait, as the index may mean another costume afterwards. Its
  // md5 is read after it.
  const source = ownerOf(vm, sourceId)?.getCostumes()[index];
  if (!source) return;
  await whenEncoded();
  await vm.points.addCostume.run(source.md5, source, targetId);
}

export async function shareSound(vm: VM, index: number, targetId: string, sourceId?: string): Promise<void> {
  const source = ownerOf(vm, sourceId)?.getSounds()[index];
  if (source) await vm.points.addSound.run(source, targetId);
}
