import {lazyComponent} from '../../../ui/controls/lazy-component';
import type {WindowLoader} from '../../base/feature';
import {features} from '../features';
import type {ModalId, WindowId} from '../../base/reducers/modals';

/**
 * The editor's windows by the flag of the store that opens them. The code of each loads when it is first needed.
 * Windows of a feature stand in its own record, see features.ts.
 */
const loaders: Partial<Record<WindowId, WindowLoader>> = {
  unknownPlatformModal: () => import('../../opening-and-saving/recovery/platform-warning'),
  invalidProjectModal: () => import('../../opening-and-saving/recovery/invalid-project'),
  ...Object.assign({}, ...features.map(feature => feature.windows))
};

/** Windows that users open often: their code is fetched while the page has nothing else to do. */
const preloaded: WindowId[] = ['settingsModal', 'extensionLibrary', 'customExtensionModal'];

export const lazyWindows = (Object.entries(loaders) as Array<[ModalId, WindowLoader]>).map(([id, load]) => ({
  id,
  Window: lazyComponent(load)
}));

export function preloadWindows(): void {
  if (new URLSearchParams(location.search).has('no-modal-prefetch')) return;
  // A failed fetch is made again when the window opens.
  for (const id of preloaded) loaders[id]?.().catch(() => {});
}
