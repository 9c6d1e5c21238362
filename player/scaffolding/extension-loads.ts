import type {VM} from '../../vm/virtual-machine';

declare global {
  /** What became of the extensions that the page loads by itself. */
  var __OVELT_EXTENSION_LOADS__: Array<Promise<{url: string; ok: boolean; error?: string}>> | undefined;
}

/**
 * The page may hold the scripts of a project's extensions. The project waits for them, and does not ask for them again
 * at the addresses that it knows, which offline would fail.
 */
export function waitForExtensions({points, extensionManager}: VM): void {
  points.loadExtensions.instead(async (goOn, {extensionIDs, extensionURLs}, content) => {
    const loads = await Promise.all(globalThis.__OVELT_EXTENSION_LOADS__ ?? []);
    const failed = new Set(loads.filter(({ok}) => !ok).map(({url}) => url));
    const missing = [...extensionIDs].filter(
      id => !extensionManager.isExtensionLoaded(id) && !failed.has(extensionURLs.get(id) ?? '')
    );
    return goOn({extensionIDs: new Set(missing), extensionURLs}, content);
  });
}
