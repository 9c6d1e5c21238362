/*
 * Builds the global `Scratch` object through which scripts in the page reach the VM, a `fetch`
 * that asks for leave and other helpers, and collects the extensions that they register. A script
 * calls `register`, directly or through `ScratchExtensions`; this hands the extension to the
 * callback and resolves the promise. Each setup makes a new list and a new object, and the globals
 * then lead to the latest one.
 */
import {Cast} from '../../common/cast';
import {readAsDataUrl} from '../../common/data-url';
import {vmLog as log} from '../../common/logger';
import type {VM} from '../virtual-machine';
import {createCapabilities} from './capabilities';
import {ArgumentType, BlockShape, BlockType, TargetType} from './constants';
import {createTranslate} from './translate';

declare global {
  // eslint-disable-next-line no-var
  var Scratch: any;
  // eslint-disable-next-line no-var
  var ScratchExtensions: any;
}

/**
 * Puts the API for extensions that run in the page into the page. Resolves at the first registration, with a list to
 * which later ones are added.
 */
export function setupUnsandboxedExtensionAPI(vm: VM, onRegister?: (extension: object) => void): Promise<object[]> {
  return new Promise(resolve => {
    const registered: object[] = [];
    const register = (extension: object): void => {
      registered.push(extension);
      try {
        onRegister?.(extension);
      } catch (error) {
        log.error('Error forwarding unsandboxed extension object:', error);
      }
      resolve(registered);
    };
    const capabilities = createCapabilities(vm);
    const {fetch: fetchAllowed} = vm.extensionManager;
    // Later entries win: what was in `Scratch` before stays unless something here has the same
    // name, and `fetch` and `translate` override any such entries from `capabilities`.
    const api = {
      ...globalThis.Scratch,
      ArgumentType,
      BlockType,
      BlockShape,
      TargetType,
      Cast,
      external: createExternal(fetchAllowed),
      extensions: {unsandboxed: true, register},
      vm,
      renderer: vm.runtime.renderer,
      ...capabilities,
      fetch: fetchAllowed,
      translate: createTranslate(() => vm.getLocale())
    };
    vm.emit('CREATE_UNSANDBOXED_EXTENSION_API', api);
    globalThis.ScratchExtensions = {
      register: (_name: string, _descriptor: unknown, extension: object) => register(extension)
    };
    globalThis.Scratch = api;
  });
}

/** For what an extension needs from other places: libraries, pictures, data. */
function createExternal(fetchAllowed: typeof fetch) {
  const load = async (url: string): Promise<Response> => {
    const response = await fetchAllowed(url);
    // `fetch` also resolves for answers such as 404, which would otherwise pass for the wanted
    // data.
    if (!response.ok) throw new Error(`Could not load ${url}: HTTP ${response.status}`);
    return response;
  };
  const external = {
    fetch: load,
    blob: async (url: string): Promise<Blob> => (await load(url)).blob(),
    dataURL: async (url: string): Promise<string> => readAsDataUrl(await external.blob(url)),
    async importModule(url: string): Promise<unknown> {
      // `import` does its own loading. Going through `load` first lets a refusal or an HTTP error
      // reject before any code runs.
      await load(url);
      return import(/* @vite-ignore */ url);
    }
  };
  return external;
}
