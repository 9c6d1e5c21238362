import {builtInAddresses, type Addresses} from '../../common/addresses';

export const APP_NAME = 'Ovelt';

export const addresses: Addresses = {...builtInAddresses, ...globalThis.window?.EditorPreload?.addresses};

/** The entries of an address setting that may hold several. */
export const severalAddresses = (setting: string): string[] => setting.split(' ').filter(Boolean);
