/*
 * Adds sprites and backdrops to the project from three sources: a random library entry, a blank
 * costume, or files the user chose. Each way ends in the VM's addSprite or addBackdrop. Uploads of
 * both kinds share one routine, which takes the adding function as a parameter and goes on with
 * the other files when one fails.
 */
import {defineMessages, type IntlShape, type MessageDescriptor} from 'react-intl';
import {guiLog} from '../../../ui/desktop/gui-log';
import {
  loadBackdropLibraryData, loadSpriteLibraryData, type LibraryCostume
} from '../../lib/media/library-data';
import {
  blankCostumeRecord, placeSpriteRandomly, readFilesSequentially, type ChosenFile
} from '../../lib/media/import-files';
import type {VM} from '../../lib/vm';
import {importCostumeFile, nameCostumes} from '../costume-tab/costume-upload';

/** Names of what begins empty. */
const newNames: Record<'sprite' | 'costume' | 'backdrop', MessageDescriptor> = defineMessages({
  sprite: {id: 'gui.sharedMessages.sprite', defaultMessage: 'Sprite{index}'},
  costume: {id: 'gui.sharedMessages.costume', defaultMessage: 'costume{index}'},
  backdrop: {id: 'gui.sharedMessages.backdrop', defaultMessage: 'backdrop{index}'}
});

/**
 * Math.random() stays below 1, so the index stays in range: 0.99 with 4 entries gives 3. An empty
 * list gives undefined.
 */
const pick = <T>(list: readonly T[]): T => list[Math.floor(Math.random() * list.length)];

export async function addSurpriseSprite(vm: VM): Promise<void> {
  const sprites = (await loadSpriteLibraryData()).filter(({tags}) =>
    !tags.includes('letters') && !tags.includes('numbers'));
  // The spread copies the entry, so fields set on the copy do not change the library's own list.
  await vm.addSprite(JSON.stringify(placeSpriteRandomly({...pick(sprites)})));
}

export async function addPaintedSprite(vm: VM, intl: IntlShape): Promise<void> {
  // The record below uses Scratch 2 field names (objName, scratchX), unlike the Scratch 3 ones
  // used for an uploaded picture.
  const {md5, name: costumeName} = blankCostumeRecord(intl.formatMessage(newNames.costume, {index: 1}));
  await vm.addSprite(JSON.stringify({
    objName: intl.formatMessage(newNames.sprite, {index: 1}),
    sounds: [],
    costumes: [{
      costumeName, baseLayerID: -1, baseLayerMD5: md5, bitmapResolution: 1, rotationCenterX: 0, rotationCenterY: 0
    }],
    currentCostumeIndex: 0,
    scratchX: 36,
    scratchY: 28,
    scale: 1,
    direction: 90,
    rotationStyle: 'normal',
    isDraggable: false,
    visible: true,
    spriteInfo: {}
  }));
}

/**
 * Compared exactly with a file's type; anything not listed is imported as a costume.
 */
const SPRITE_TYPES = ['', 'application/x-scratch2-sprite', 'application/x-scratch3-sprite',
  'application/x.scratch2.sprite', 'application/x.scratch3.sprite', 'application/zip'];

/** A sprite file, or a picture that becomes a sprite. */
async function addUploadedSprite(vm: VM, {bytes, mimeType, baseName}: ChosenFile): Promise<void> {
  if (SPRITE_TYPES.includes(mimeType)) {
    await vm.addSprite(new Uint8Array(bytes));
    return;
  }
  // All costumes from one file go into a single new sprite, whereas for backdrops each becomes its
  // own.
  const costumes = nameCostumes(await importCostumeFile(bytes, mimeType, vm), baseName);
  await vm.addSprite(placeSpriteRandomly({
    name: baseName, isStage: false, x: 0, y: 0, visible: true, size: 100, rotationStyle: 'all around', direction: 90,
    draggable: false, currentCostume: 0, blocks: {}, variables: {}, costumes, sounds: []
  }));
}

const addBackdrop = (vm: VM, {name, md5ext, ...costume}: LibraryCostume): Promise<void> =>
  vm.addBackdrop(md5ext, {
    name, md5: md5ext, rotationCenterX: costume.rotationCenterX, rotationCenterY: costume.rotationCenterY,
    bitmapResolution: costume.bitmapResolution, skinId: null
  });

export async function addSurpriseBackdrop(vm: VM): Promise<void> {
  await addBackdrop(vm, pick(await loadBackdropLibraryData()));
}

export function addPaintedBackdrop(vm: VM, intl: IntlShape): Promise<void> {
  const blank = blankCostumeRecord(intl.formatMessage(newNames.backdrop, {index: 1}));
  return vm.addBackdrop(blank.md5, blank);
}

async function addUploadedBackdrops(vm: VM, {bytes, mimeType, baseName}: ChosenFile): Promise<void> {
  const costumes = nameCostumes(await importCostumeFile(bytes, mimeType, vm), baseName);
  // The costumes are added side by side. If one fails, the file counts as failed, though others
  // may already be in the project.
  await Promise.all(costumes.map(costume => vm.addBackdrop(costume.md5, costume)));
}

/** Adds every chosen file. `onAdded` is called for each that could be, `onEnd` once when all have been tried. */
function upload(vm: VM, chooser: HTMLInputElement, add: typeof addUploadedSprite, onAdded: () => void,
  onEnd: () => void): void {
  const running: Array<Promise<void>> = [];
  const report = (error: unknown): void => guiLog.error('A file could not be added:', error);
  // The adds are only collected while files are read, so the list is complete once reading has
  // ended, and Promise.all has to wait until then. A failed add is logged and then counts as
  // settled, so it does not cut short the wait for the others.
  readFilesSequentially(chooser, file => running.push(add(vm, file).then(onAdded, report)), report)
    .then(() => Promise.all(running)).finally(onEnd);
}

export const uploadSprites = (vm: VM, chooser: HTMLInputElement, onAdded: () => void, onEnd: () => void): void =>
  upload(vm, chooser, addUploadedSprite, onAdded, onEnd);
export const uploadBackdrops = (vm: VM, chooser: HTMLInputElement, onAdded: () => void, onEnd: () => void): void =>
  upload(vm, chooser, addUploadedBackdrops, onAdded, onEnd);
