/*
 * Prepares the asset store that the page shares and builds virtual machines on top of it.
 * Importing it already has effects: the store gets its web sources, and two classes get their
 * service addresses.
 */
import {installProjectMetaStamping} from '../../serialization/sb3/meta-stamp';
import {GuiStorage} from '../../storage/gui-storage';
import {TranslateExtension} from '../../vm/extensions/builtin/translate';
import {ScratchLinkWebSocket} from '../../vm/io/scratch-link-web-socket';
import {addresses} from '../../ui/desktop/brand';
import {fetchViaParent, isParentBridge} from '../opening-and-saving/parent-fetch';
import {CLOUD_VARIABLE_LIMIT} from '../cloud-variables/limits';
import {installSb3ZipReuse} from '../opening-and-saving/sb3-zip-reuse';
import {VM} from '../../vm/virtual-machine';

/** The page's one asset store. */
export const guiStorage = new GuiStorage();
guiStorage.addOfficialScratchWebStores();
// Under a parent bridge, platform assets are fetched through the parent and wrapped as bytes for
// the store.
if (isParentBridge()) guiStorage.fetchPlatformAsset = async url => new Uint8Array(await fetchViaParent(url));

// These are static fields, set on import and so before createPageVm can be called.
TranslateExtension.serviceAddress = addresses.translation;
ScratchLinkWebSocket.deviceManagerHost = addresses.scratchDeviceManager;

/** The page's one virtual machine, not yet started. */
export function createPageVm(): VM {
  const vm = new VM();
  vm.setCompatibilityMode(true);
  // A loop without end must not freeze the editor.
  vm.setCompilerOptions({warpTimer: true});
  vm.runtime.cloudOptions.limit = CLOUD_VARIABLE_LIMIT;
  vm.extensionManager.gallerySite = addresses.zepharionGallery;
  vm.attachStorage(guiStorage);
  installProjectMetaStamping(vm);
  installSb3ZipReuse(vm);
  return vm;
}
