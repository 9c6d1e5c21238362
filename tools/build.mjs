// Builds what changed since the last time. Everything lands in dist.
import {installPackages} from './setup.mjs';
import {offlineData} from './build/offline-data.mjs';
import {packager} from './build/packager.mjs';
import {pages} from './build/pages.mjs';
import {shell} from './build/shell.mjs';
import {isCurrent, step} from './build/step.mjs';

const steps = [pages, packager, shell, offlineData];

export const isBuilt = () => steps.every(one => isCurrent(one));

if (process.argv[1] === import.meta.filename) {
  installPackages();
  await Promise.all(steps.map(step));
}
