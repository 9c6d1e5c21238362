import {readAsDataURL} from '../read-file';
import {request} from '../request';

/** What the engine needs of the page in which it runs. */
export interface PackagerAdapter {
  /** The label names the image when it cannot be read. */
  readAsURL(file: File, label: string): Promise<string>;
  fetchExtensionScript(url: string): Promise<string>;
}

export const pageAdapter: PackagerAdapter = {
  async readAsURL(file, label) {
    try {
      return await readAsDataURL(file);
    } catch (error) {
      throw new Error(`${label}: ${error}`, {cause: error});
    }
  },
  fetchExtensionScript: url => request({url, type: 'text'})
};

let installed: PackagerAdapter | null = null;

/** There is one for the whole page. */
export function installAdapter(adapter: PackagerAdapter | null): void {
  installed = adapter;
}

export const getAdapter = (): PackagerAdapter | null => installed;
