import {coreCategories} from '../../common/core-categories';
import type {RuntimeInterface} from '../../project/runtime-interface';

/** The extension that a block comes from; none for the built-in categories. */
export function getExtensionIdForOpcode(opcode: string): string | undefined {
  // The blocks that hold scripts had this name before they got an extension of their own.
  if (opcode.startsWith('pelmorautils_patch')) return 'patching';
  const at = opcode.indexOf('_');
  if (at <= 0) return undefined;
  const prefix = opcode.slice(0, at);
  return coreCategories.has(prefix) ? undefined : prefix.replace(/[^A-Za-z0-9-]/g, '-');
}

/**
 * What the open project said of its extensions. The user may have refused one, and the file is to name it all the same.
 */
const namedURLs = new WeakMap<RuntimeInterface, Map<string, string>>();

export function rememberExtensionURLs(
  runtime: RuntimeInterface,
  urls: ReadonlyMap<string, string>,
  isSprite: boolean
): void {
  namedURLs.set(runtime, new Map([...(isSprite ? (namedURLs.get(runtime) ?? []) : []), ...urls]));
}

/** Where the used extensions were loaded from, for those that came from an address. */
export function collectExtensionURLs(
  ids: Iterable<string>,
  runtime: RuntimeInterface
): Record<string, string> | undefined {
  const {extensionManager} = runtime;
  const loaded: Record<string, unknown> = extensionManager?.getExtensionURLs() ?? {};
  const urls: Record<string, string> = {};
  for (const id of ids) {
    const isLoaded = extensionManager?._loadedExtensions?.has(id);
    const url = Object.hasOwn(loaded, id) ? loaded[id] : isLoaded ? null : namedURLs.get(runtime)?.get(id);
    if (typeof url === 'string') urls[id] = url;
  }
  return Object.keys(urls).length ? urls : undefined;
}
