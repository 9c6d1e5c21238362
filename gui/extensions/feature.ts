import type {Feature} from '../features';

/** What adds blocks to a project, and what takes them away. */
export const extensions: Feature = {
  windows: {
    extensionLibrary: () => import('./library/extension-library'),
    customExtensionModal: () => import('./custom/custom-extension'),
    customGalleryModal: () => import('./custom/custom-gallery'),
    extensionManagerModal: () => import('./manager/extension-manager')
  }
};
