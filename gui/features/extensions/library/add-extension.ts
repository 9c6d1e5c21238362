import {defineMessages} from 'react-intl';
import {errorText} from '../../../../common/error-text';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {pageText} from '../../../../ui/locales/page-text';
import {showAlert} from '../../../base/dialogs/simple-dialogs';
import type {ExtensionChoice} from '../../../../vm/extensions/extension-manager';
import type {VM} from '../../../../vm/virtual-machine';

const {failed} = defineMessages({
  failed: {id: 'zp.extensionLibrary.failed', defaultMessage: 'The extension could not be loaded'}
});

/**
 * Loads the extensions that the user has chosen, one after the other, and shows their blocks. After a failure, which
 * the user is told of, it loads no more and answers false.
 */
export async function addExtensions(vm: VM, urls: readonly string[], options?: ExtensionChoice): Promise<boolean> {
  const show = ({id}: {id: string}): void => {
    vm._pendingCategorySelection = id;
  };
  vm.on('EXTENSION_ADDED', show);
  try {
    for (const url of urls) await vm.extensionManager.loadExtensionURL(url, options);
    return true;
  } catch (error) {
    guiLog.error(error);
    void showAlert(pageText(failed), errorText(error));
    return false;
  } finally {
    vm.off('EXTENSION_ADDED', show);
  }
}
