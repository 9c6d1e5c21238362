/*
 * Keeps one on/off choice in local storage; any value but the text true counts as off, and each
 * write is announced on window.
 */
import {getLocalStorageItem, setLocalStorageItem} from '../../ui/preferences/local-storage';

const KEY = 'vn:embed-git-on-save';

/** Whether saved projects carry their version-control repository. */
export function isEmbedGitOnSave(): boolean {
  return getLocalStorageItem(KEY) === 'true';
}

export function setEmbedGitOnSave(embed: boolean): void {
  setLocalStorageItem(KEY, embed);
  window.dispatchEvent(new Event('vn:embed-git-on-save-changed'));
}
