import {errorText} from '../../../../common/error-text';
import {splitFirst} from '../../../../common/names';
import type {AssetRecord} from '../../../../project/records';
import type {AssetType} from '../../../../storage/asset-type';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {NotificationSystem} from '../../../../ui/notices/notification-system';
import {guiStorage} from '../../../base/page-vm';
import type {VM} from '../../../../vm/virtual-machine';
import {centreOf, missingFile, type BackpackItem, type BackpackItemType} from './backpack-item';
import {fetchBackpackBytes, fetchBackpackJson} from './backpack-storage';

/** Moves the scripts to where they should stand. */
type Placing = (blocks: any) => any;
type Add = (vm: VM, item: BackpackItem, targetId: string, place: Placing) => Promise<void>;

const adders: Record<BackpackItemType, Add> = {
  async costume(vm, item, targetId) {
    const {ImageVector, ImageBitmap} = guiStorage.AssetType;
    const asset = await loadFile(item, item.body?.endsWith('.svg') ? ImageVector : ImageBitmap);
    await vm.addCostume(item.body!, {name: item.name, asset, ...centreOf(item)}, targetId);
  },
  async sound(vm, item, targetId) {
    const asset = await loadFile(item, guiStorage.AssetType.Sound);
    await vm.addSound({name: item.name, md5: item.body, asset}, targetId);
  },
  async script(vm, item, targetId, place) {
    await vm.shareBlocksToTarget(place(await fetchBackpackJson(item.bodyUrl!)), targetId);
  },
  async sprite(vm, {bodyUrl, name}) {
    await vm.addSprite(await fetchBackpackBytes(bodyUrl!));
    const added = vm.editingTarget!;
    if (name && added.getName() !== name) vm.renameSprite(added.id, name);
  }
};

/** Adds an item of the backpack to the project: a sprite as such, anything else to the given sprite or the stage. */
export const addBackpackItem = (
  vm: VM,
  item: BackpackItem,
  targetId: string,
  place: Placing = blocks => blocks
): Promise<void> => adders[item.type](vm, item, targetId, place);

/** Adds what was dragged out of the backpack, and tells the user when that fails. */
export async function dropBackpackItem(...drop: Parameters<typeof addBackpackItem>): Promise<void> {
  try {
    await addBackpackItem(...drop);
  } catch (error) {
    guiLog.error('What was dropped could not be added:', error);
    NotificationSystem.show(errorText(error), 'error', 0);
  }
}

/** The virtual machine would take a stand-in for a missing file. */
async function loadFile({name, body = ''}: BackpackItem, type: AssetType): Promise<AssetRecord> {
  const [id, format] = splitFirst(body, '.');
  const asset = await guiStorage.load(type, id, format ?? undefined);
  if (!asset) throw missingFile(name);
  return asset;
}
