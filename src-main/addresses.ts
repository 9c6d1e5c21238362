/*
 * Merges the built-in addresses with those of an optional JSON file, read once on import.
 */
import {readFileSync} from 'node:fs';
import {builtInAddresses, type Addresses} from '../common/addresses';

/** Pages are handed these too. */
export const addressOverrides: Partial<Addresses> = readOverrides(process.env.OVELT_ADDRESSES);

/**
 * Overrides come last and so win, key by key.
 */
export const addresses: Addresses = {...builtInAddresses, ...addressOverrides};

function readOverrides(file: string | undefined): Partial<Addresses> {
  return file ? JSON.parse(readFileSync(file, 'utf8')) : {};
}
