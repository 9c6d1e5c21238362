/*
 * Keeps the pinned keys in local storage as JSON, together with the extensions that their blocks
 * come from. Reading returns the keys at once and does not wait for the extensions, so a key can
 * be there before its block.
 */
import {guiLog} from '../../../../../ui/desktop/gui-log';
import {
  getLocalStorageItem,
  removeLocalStorageItem,
  setLocalStorageItem
} from '../../../../../ui/preferences/local-storage';
import type {VM} from '../../../../../vm/virtual-machine';

const KEY = 'ADDONS_BLOCK-PINS';

/** Also begins to load the extensions whose blocks are pinned. Their pins show as soon as they are there. */
export function readPins({extensionManager}: VM): string[] {
  const text = getLocalStorageItem(KEY);
  if (!text) return [];
  let stored: {blocks?: unknown; exts?: unknown} | null;
  try {
    stored = JSON.parse(text);
  } catch {
    guiLog.warn('Malformed Block Pins!');
    removeLocalStorageItem(KEY);
    return [];
  }
  // A stored null gets through the parser; the optional chaining turns it into an empty list here.
  if (!Array.isArray(stored?.blocks) || !Array.isArray(stored.exts)) return [];
  for (const extension of stored.exts.map(String)) {
    load(extensionManager, extension).catch(() => {
      // It is refused or no longer exists; the pins stay.
    });
  }
  return stored.blocks.filter(key => typeof key === 'string');
}

async function load(manager: VM['extensionManager'], extension: string): Promise<void> {
  // An address needs the security manager's consent first; a plain id such as pen does not parse
  // as a URL and goes straight on.
  if (URL.canParse(extension) && !(await manager.securityManager.canLoadExtensionFromProject(extension))) return;
  await manager.loadExtensionURL(extension);
}

export function savePins({extensionManager}: VM, blocks: readonly string[], withExtensions: boolean): void {
  const addresses = extensionManager.getExtensionURLs();
  const pinned = [...extensionManager._loadedExtensions.keys()].filter(id =>
    blocks.some(key => key.startsWith(`${id}_`))
  );
  // An extension without a known address is stored by its id. With the setting off the list is
  // empty but still an array, which reading insists on.
  setLocalStorageItem(KEY, JSON.stringify({blocks, exts: withExtensions ? pinned.map(id => addresses[id] ?? id) : []}));
}
