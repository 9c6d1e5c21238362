/*
 * Reads from the virtual machine which extensions are loaded and how many blocks of each the
 * project has, and keeps that list fresh for a component. listExtensions takes a new snapshot on
 * every call, joining the block counts with the catalogue entry or the block info of each
 * extension. useLoadedExtensions holds the last snapshot in state and takes another when one of
 * the listed events comes or its caller asks.
 */
import {useEffect, useState} from 'react';
import type {IntlShape} from 'react-intl';
import {getExtensionIdForOpcode} from '../../../../serialization/sb3/extension-id';
import type {VM} from '../../../../vm/virtual-machine';
import {findBuiltinItem} from '../../../base/extension-catalogue/catalogue';
import {textOf} from '../library/library-items';
import {getExtensionSecurityInfo, type SecurityBadge} from '../security/trust';

export interface LoadedExtension {
  id: string;
  name: string;
  icon?: string;
  color?: string;
  badge: SecurityBadge;
  /** How many blocks of it the project has. */
  blocks: number;
}

/** In the order of the palette. */
export function listExtensions({runtime, extensionManager}: VM, intl: IntlShape): LoadedExtension[] {
  const counts = countBlocks(runtime.targets);
  const urls = extensionManager.getExtensionURLs();
  return [...extensionManager._loadedExtensions].map(([id, service]) => {
    const url: string | undefined = urls[id];
    const item = findBuiltinItem(id);
    const blocks = counts.get(id) ?? 0;
    // Any script may call itself "pen".
    if (item && (!url || url === item.extensionURL)) {
      return {id, name: textOf(item.name, intl), icon: item.insetIconURL ?? item.iconURL, badge: 'trusted', blocks};
    }
    // Without block info the id serves as the name, and the row gets neither icon nor colour.
    const category = runtime._blockInfo.find(info => info.id === id);
    // A recorded answer for the address comes first; the prefix of the service name decides only
    // when there is none.
    const badge = !url
      ? 'trusted'
      : (getExtensionSecurityInfo(url) ?? (service.startsWith('unsandboxed.') ? 'unsandboxed' : 'sandboxed'));
    return {
      id,
      name: nameOf(category?.name) ?? id,
      icon: category?.blockIconURI ?? category?.menuIconURI,
      color: category?.color1,
      badge,
      blocks
    };
  });
}

/** Some extensions give their name as a record of languages. */
function nameOf(name: unknown): string | undefined {
  // A plain "Clock" becomes {default: "Clock"}, so both forms go through the same search.
  const texts = typeof name === 'object' && name !== null ? (name as Record<string, unknown>) : {default: name};
  return [texts.default, texts.en, texts['zh-cn'], texts.zh, ...Object.values(texts)].find(
    (text): text is string => typeof text === 'string' && text !== ''
  );
}

function countBlocks(targets: VM['runtime']['targets']): Map<string, number> {
  const counts = new Map<string, number>();
  for (const {isOriginal, blocks} of targets) {
    // A clone shares the blocks of its original, which would then be counted again.
    if (!isOriginal) continue;
    for (const {opcode, shadow} of Object.values(blocks._blocks)) {
      // Shadow blocks fill the inputs of other blocks and do not count: two blocks and one shadow
      // make 2.
      const id = shadow ? undefined : getExtensionIdForOpcode(opcode);
      if (id) counts.set(id, (counts.get(id) ?? 0) + 1);
    }
  }
  return counts;
}

const events = ['EXTENSION_ADDED', 'EXTENSION_REMOVED', 'EXTENSIONS_REORDERED', 'BLOCKSINFO_UPDATE', 'PROJECT_LOADED'];

/** The list as it is now, and what reads it again. */
export function useLoadedExtensions(vm: VM, intl: IntlShape): [LoadedExtension[], () => void] {
  const [extensions, setExtensions] = useState(() => listExtensions(vm, intl));
  useEffect(() => {
    const read = (): void => setExtensions(listExtensions(vm, intl));
    // Catches what changed between the first render and the subscription.
    read();
    for (const event of events) vm.on(event, read);
    return () => {
      for (const event of events) vm.off(event, read);
    };
  }, [vm, intl]);
  return [extensions, () => setExtensions(listExtensions(vm, intl))];
}
