import {installProjectMetaStamping} from '../../serialization/sb3/meta-stamp';
import {GuiStorage} from '../../storage/gui-storage';
import {TranslateExtension} from '../../vm/extensions/builtin/translate';
import {ScratchLinkWebSocket} from '../../vm/io/scratch-link-web-socket';
import {addresses} from '../../ui/desktop/brand';
import {VM} from '../../vm/virtual-machine';

/** The page's one asset store. */
export const guiStorage = new GuiStorage();
guiStorage.addOfficialScratchWebStores();

TranslateExtension.serviceAddress = addresses.translation;
ScratchLinkWebSocket.deviceManagerHost = addresses.scratchDeviceManager;

/** The page's one virtual machine, not yet started. */
export function createPageVm(): VM {
  const vm = new VM();
  vm.setCompatibilityMode(true);
  // A loop without end must not freeze the editor.
  vm.setCompilerOptions({warpTimer: true});
  vm.extensionManager.gallerySite = addresses.zepharionGallery;
  vm.attachStorage(guiStorage);
  installProjectMetaStamping(vm);
  return vm;
}
