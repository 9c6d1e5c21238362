/** In players, extensions run in the page. */
export const createExtensionWorker = (): Promise<never> =>
  Promise.reject(new Error('Packaged projects have no sandbox for extensions.'));
