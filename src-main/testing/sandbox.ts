// Import this before anything of the main process: its modules read folders and addresses when they load.
import {chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {afterAll} from 'vitest';

const root = mkdtempSync(join(tmpdir(), 'ovelt-shell-'));
/** What this test's user data and installed application are. */
export const userData = join(root, 'user');
export const application = join(root, 'application');
export const testAddresses = {
  website: 'https://ovelt.test',
  desktopSite: 'https://desktop.ovelt.test',
  supportEmail: 'help@ovelt.test',
  accountsLogin: 'https://accounts.ovelt.test',
  scratchWebsite: 'https://scratch.test',
  scratchAssets: 'https://assets.scratch.test',
  zepharionGallery: 'https://extensions.zepharion.test',
  oveltGallery: 'https://extensions.ovelt.test',
  quenbySite: 'https://quenby.test',
  wexmoorGallery: 'https://wexmoor.test'
};

// For tests that become another user for a moment.
chmodSync(root, 0o755);
for (const folder of [userData, application]) mkdirSync(folder);
process.env.OVELT_USER_DATA = userData;
process.env.OVELT_APPLICATION_FOLDER = application;
process.env.OVELT_ADDRESSES = join(root, 'addresses.json');
writeFileSync(process.env.OVELT_ADDRESSES, JSON.stringify(testAddresses));
afterAll(() => rmSync(root, {recursive: true, force: true}));

/** Writes a file of the installed application, with its folders. */
export function install(path: string, content: string | Uint8Array): void {
  const full = join(application, path);
  mkdirSync(join(full, '..'), {recursive: true});
  writeFileSync(full, content);
}
