/*
 * Gives the library cards their behaviour: what choosing does, and which entries are loaded or
 * loading. `choose` opens a window, jumps to the category of a loaded extension, or loads a new
 * one. What is loaded is asked of the extension manager at each render, and its events cause that
 * render.
 */
import {useCallback, useEffect, useState} from 'react';
import {mainWorkspace} from '../../../base/workspace/main-workspace';
import {useAppDispatch, useVm} from '../../../base/reducers/app-state';
import {openModal} from '../../../base/reducers/modals';
import {getGalleryState} from '../galleries/gallery-loader';
import {markExtensionCustom, markExtensionTrusted} from '../security/trust';
import {addExtensions} from './add-extension';
import type {ExtensionLibraryItem} from '../../../base/extension-catalogue/catalogue';

/** Entries that lead to a window instead of an extension. */
const windows: Record<string, string> = {
  custom_extension: 'customExtensionModal',
  custom_extension_gallery: 'customGalleryModal'
};

/** What happens when the user chooses an entry of the library, and which entries the project has already. */
export function useChoice() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  // The manager changes outside React; setting a fresh object forces a render.
  const [, redraw] = useState({});
  const [loading, setLoading] = useState<readonly ExtensionLibraryItem[]>([]);
  const {extensionManager} = vm;

  useEffect(() => {
    const follow = (): void => redraw({});
    vm.on('EXTENSION_ADDED', follow);
    vm.on('EXTENSION_REMOVED', follow);
    return () => {
      vm.off('EXTENSION_ADDED', follow);
      vm.off('EXTENSION_REMOVED', follow);
    };
  }, [vm]);

  const choose = useCallback(
    async (item: ExtensionLibraryItem): Promise<void> => {
      const {extensionId, extensionURL, source} = item;
      // A gallery entry may have the same id as a window, so entries with a source are passed on.
      if (windows[extensionId] && !source) {
        dispatch(openModal(windows[extensionId]));
        return;
      }
      const gallery = getGalleryState().customSources.find(({id}) => id === source);
      if (gallery && extensionURL) {
        // The marks have to be set before `addExtensions` starts loading this address.
        markExtensionCustom(extensionURL);
        if (gallery.unsandboxed) markExtensionTrusted(extensionURL);
      }
      if (extensionManager.isExtensionLoaded(extensionId)) {
        mainWorkspace()?.getToolbox()?.setSelectedCategoryById(extensionId);
        return;
      }
      setLoading(others => [...others, item]);
      await addExtensions(vm, [extensionURL ?? extensionId], {isChosen: !extensionURL});
      // Reached after a failed load too, since `addExtensions` answers false instead of throwing.
      // The updater form keeps other loads that began or ended meanwhile.
      setLoading(others => others.filter(other => other !== item));
    },
    [vm, extensionManager, dispatch]
  );

  const addresses = Object.values(extensionManager.getExtensionURLs());
  return {
    choose,
    isLoaded: ({extensionId, extensionURL = ''}: ExtensionLibraryItem): boolean =>
      extensionManager.isExtensionLoaded(extensionId) || addresses.includes(extensionURL),
    isLoading: (item: ExtensionLibraryItem): boolean => loading.includes(item)
  };
}
