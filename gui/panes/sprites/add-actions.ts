/*
 * Three ways to add a sprite: a random one from the library, an empty one to paint, and one from a
 * chosen file. Each ends in vm.addSprite, which takes JSON text, a plain object or the bytes of a
 * sprite file. Errors are not caught here but reach the caller through the promise.
 */
import type {IntlShape} from 'react-intl';
import {loadSpriteLibraryData, pickRandomly} from '../../base/media/library-data';
import {blankCostumeRecord, placeSpriteRandomly, type ChosenFile} from '../../base/media/import-files';
import {newNames} from '../../base/media/new-names';
import type {VM} from '../../../vm/virtual-machine';
import {importCostumeFile, nameCostumes} from '../costumes/costume-upload';

export async function addSurpriseSprite(vm: VM): Promise<void> {
  // Letters and digits are left out of the draw.
  const sprites = (await loadSpriteLibraryData()).filter(
    ({tags}) => !tags.includes('letters') && !tags.includes('numbers')
  );
  // The entry is spread into a new object, so fields set on it while placing it do not end up in
  // the loaded library data.
  await vm.addSprite(JSON.stringify(placeSpriteRandomly({...pickRandomly(sprites)})));
}

export async function addPaintedSprite(vm: VM, intl: IntlShape): Promise<void> {
  // The blank costume is named by its md5 only, and the sprite below refers to it by that.
  const {md5, name: costumeName} = blankCostumeRecord(intl.formatMessage(newNames.costume, {index: 1}));
  await vm.addSprite(
    JSON.stringify({
      objName: intl.formatMessage(newNames.sprite, {index: 1}),
      sounds: [],
      costumes: [
        {
          costumeName,
          baseLayerID: -1,
          baseLayerMD5: md5,
          bitmapResolution: 1,
          rotationCenterX: 0,
          rotationCenterY: 0
        }
      ],
      currentCostumeIndex: 0,
      scratchX: 36,
      scratchY: 28,
      scale: 1,
      direction: 90,
      rotationStyle: 'normal',
      isDraggable: false,
      visible: true,
      spriteInfo: {}
    })
  );
}

const SPRITE_TYPES = [
  '',
  'application/x-scratch2-sprite',
  'application/x-scratch3-sprite',
  'application/x.scratch2.sprite',
  'application/x.scratch3.sprite',
  'application/zip'
];

/** A sprite file, or a picture that becomes a sprite. */
export async function addUploadedSprite(vm: VM, {bytes, mimeType, baseName}: ChosenFile): Promise<void> {
  // The type alone decides, without a look at the bytes. A type not in the list is taken for a
  // picture.
  if (SPRITE_TYPES.includes(mimeType)) {
    await vm.addSprite(new Uint8Array(bytes));
    return;
  }
  // One file may give several costumes. They all go into a single sprite, which shows the first.
  const costumes = nameCostumes(await importCostumeFile(bytes, mimeType, vm), baseName);
  await vm.addSprite(
    placeSpriteRandomly({
      name: baseName,
      isStage: false,
      x: 0,
      y: 0,
      visible: true,
      size: 100,
      rotationStyle: 'all around',
      direction: 90,
      draggable: false,
      currentCostume: 0,
      blocks: {},
      variables: {},
      costumes,
      sounds: []
    })
  );
}
