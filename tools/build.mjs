// Builds what changed since the last time. Everything lands in dist.
import {installPackages} from './setup.mjs';

installPackages();
export async function buildAll() {
  const [{buildPages}, {buildShell}] = await Promise.all([import('./build/pages.mjs'), import('./build/shell.mjs')]);
  await Promise.all([buildPages(), buildShell()]);
}

if (process.argv[1] === import.meta.filename) await buildAll();
