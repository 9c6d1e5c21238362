/*
 * Adds costumes to a target from the library, at random, blank or from a chosen file. Each way
 * prepares a record and hands it to the VM; the random one goes through the library one.
 */
import type {IntlShape} from 'react-intl';
import {blankCostumeRecord, type ChosenFile} from '../../base/media/import-files';
import {
  loadBackdropLibraryData,
  loadCostumeLibraryData,
  pickRandomly,
  type LibraryCostume
} from '../../base/media/library-data';
import {newNames} from '../../base/media/new-names';
import type {VM} from '../../../vm/virtual-machine';
import {importCostumeFile, nameCostumes} from './costume-upload';

/** On the stage costumes are backdrops. */
const isStage = (vm: VM, targetId: string): boolean => vm.runtime.getTargetForStage()?.id === targetId;

/**
 * The library's md5ext is passed twice, as the first argument and as md5 in the record.
 */
export const addLibraryCostume = (vm: VM, item: LibraryCostume, targetId?: string): Promise<void> => {
  const {name, md5ext: md5, rotationCenterX, rotationCenterY, bitmapResolution} = item;
  const costume = {name, md5, rotationCenterX, rotationCenterY, bitmapResolution, skinId: null};
  return vm.addCostumeFromLibrary(md5, costume, targetId);
};

/**
 * The list depends on the target, so the stage draws from backdrops and a sprite from costumes.
 */
export async function addSurpriseCostume(vm: VM, targetId: string): Promise<void> {
  const list = await (isStage(vm, targetId) ? loadBackdropLibraryData() : loadCostumeLibraryData());
  await addLibraryCostume(vm, pickRandomly(list), targetId);
}

export function addBlankCostume(vm: VM, intl: IntlShape, targetId: string): Promise<void> {
  const name = isStage(vm, targetId) ? newNames.backdrop : newNames.costume;
  const blank = blankCostumeRecord(intl.formatMessage(name, {index: 1}));
  return vm.addCostume(blank.md5, blank, targetId);
}

/**
 * All records are imported and named before the first is added, so a failed import adds nothing. A
 * failure while adding keeps the earlier ones and skips the rest.
 */
export async function addCostumeFile(vm: VM, {bytes, mimeType, baseName}: ChosenFile, targetId: string): Promise<void> {
  const costumes = nameCostumes(await importCostumeFile(bytes, mimeType, vm), baseName);
  // One after the other, so that the frames of a moving picture keep their order.
  for (const costume of costumes) await vm.addCostume(costume.md5, costume, targetId);
}
