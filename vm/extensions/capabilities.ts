import type {VM} from '../virtual-machine';
import {shownAddress} from './shown-address';

/** What an extension asks for when it wants to reach outside of the project. The page's policy answers. */
export function createCapabilities(vm: VM) {
  const policy = (): SecurityPolicy => vm.extensionManager.securityManager;
  const allowed = async (operation: UrlQuestion, url: unknown, ...more: string[]): Promise<boolean> => {
    const text = String(url);
    // The last is no place, but a script for the page.
    return (
      URL.canParse(text) &&
      new URL(text).protocol !== 'javascript:' &&
      Boolean(await policy()[operation](text, ...more))
    );
  };
  const capabilities = {
    // These two hold or name what the page has already.
    canFetch: async (url: string) => /^(data|blob):/i.test(url) || allowed('canFetch', url),
    canOpenWindow: (url: string) => allowed('canOpenWindow', url),
    canRedirect: (url: string) => allowed('canRedirect', url),
    canEmbed: (url: string) => allowed('canEmbed', url),
    canDownload: (url: string, name: string) => allowed('canDownload', url, name),
    canRecordAudio: async () => policy().canRecordAudio(),
    canRecordVideo: async () => policy().canRecordVideo(),
    canReadClipboard: async () => policy().canReadClipboard(),
    canNotify: async () => policy().canNotify(),
    canGeolocate: async () => policy().canGeolocate(),
    async openWindow(url: string, features = ''): Promise<void> {
      if (!(await capabilities.canOpenWindow(url)))
        throw new Error(`Permission to open tab ${shownAddress(url)} rejected.`);
      window.open(url, '_blank', `noreferrer,${features}`);
    },
    async redirect(url: string): Promise<void> {
      if (!(await capabilities.canRedirect(url)))
        throw new Error(`Permission to redirect to ${shownAddress(url)} rejected.`);
      location.href = url;
    },
    async download(url: string, name: string): Promise<void> {
      if (!(await capabilities.canDownload(url, name)))
        throw new Error(`Permission to download ${shownAddress(url)} rejected.`);
      const link = document.createElement('a');
      Object.assign(link, {href: url, download: name});
      link.click();
    }
  };
  return capabilities;
}

type Answer<T> = T | Promise<T>;
type UrlQuestion = 'canFetch' | 'canOpenWindow' | 'canRedirect' | 'canEmbed' | 'canDownload';

/** The page puts its own operations in the place of these. */
export interface SecurityPolicy {
  /**
   * "unsandboxed": the script runs in the page. `isFromProject`: a project, a sprite or copied blocks name the address,
   * not the user.
   */
  getSandboxMode(url: string, isFromProject?: boolean): Answer<'unsandboxed' | 'iframe'>;
  canLoadExtensionFromProject(url: string): Answer<boolean>;
  rewriteExtensionURL(url: string): Answer<string>;
  canFetch(url: string): Answer<boolean>;
  canOpenWindow(url: string): Answer<boolean>;
  canRedirect(url: string): Answer<boolean>;
  canRecordAudio(): Answer<boolean>;
  canRecordVideo(): Answer<boolean>;
  canReadClipboard(): Answer<boolean>;
  canNotify(): Answer<boolean>;
  canGeolocate(): Answer<boolean>;
  canEmbed(url: string): Answer<boolean>;
  canDownload(url: string, name?: string): Answer<boolean>;
}

/** Where no page decides: everything into the sandbox, and nothing out of it. */
export function createStrictPolicy(): SecurityPolicy {
  const no = (): boolean => false;
  return {
    getSandboxMode: () => 'iframe',
    canLoadExtensionFromProject: url => !url.startsWith('builtin:'),
    rewriteExtensionURL: url => url,
    canFetch: no,
    canOpenWindow: no,
    canRedirect: no,
    canRecordAudio: no,
    canRecordVideo: no,
    canReadClipboard: no,
    canNotify: no,
    canGeolocate: no,
    canEmbed: no,
    canDownload: no
  };
}
