import {builtInAddresses, type Addresses} from '../../common/addresses';

export const APP_NAME = 'Ovelt';

const bridge = globalThis.window?.EditorPreload ?? globalThis.window?.PackagerPreload;

export const addresses: Addresses = {...builtInAddresses, ...bridge?.addresses};

/** The entries of an address setting that may hold several. */
export const severalAddresses = (setting: string): string[] => setting.split(' ').filter(Boolean);
