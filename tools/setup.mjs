// What every command needs before it can run: the packages of package-lock.json and a browser.
// Plain JavaScript on Node's own modules, because nothing else is there yet.
import {execFileSync, spawnSync} from 'node:child_process';
import {accessSync, constants, readFileSync} from 'node:fs';
import {delimiter, join, resolve} from 'node:path';
import {fileURLToPath} from 'node:url';

export const root = fileURLToPath(new URL('..', import.meta.url)).replace(/[\\/]$/, '');
const browsers = [
  'chromium',
  'chromium-browser',
  'google-chrome-stable',
  'google-chrome',
  'microsoft-edge-stable',
  'brave-browser'
];

const installers = {
  'apt-get': 'sudo apt-get install chromium',
  dnf: 'sudo dnf install chromium',
  pacman: 'sudo pacman -S chromium',
  zypper: 'sudo zypper install chromium'
};

// Vite would advise how to write the configuration of its next major version.
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true';

// Every command imports this file first, so an old Node is named before anything in it fails in silence.
const [major, minor] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19))
  stop(`This is Node.js ${process.versions.node}; 20.19 or later is needed: https://nodejs.org`);

export function installPackages() {
  if (arePackagesInstalled()) return;
  console.error('Installing packages …');
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  const run = spawnSync(npm, ['ci', '--no-fund', '--no-audit', '--loglevel=error'], {
    cwd: root,
    stdio: ['ignore', 2, 2],
    shell: process.platform === 'win32'
  });
  if (run.status !== 0) stop("The packages could not be installed; npm's message stands above.");
}

/** npm keeps a list of what it installed, in the form of the lock file and without what this system does not need. */
function arePackagesInstalled() {
  const installed = packagesOf(join(root, 'node_modules', '.package-lock.json'));
  const wanted = packagesOf(join(root, 'package-lock.json'));
  return (
    installed !== null &&
    Object.entries(wanted).every(
      ([path, {version, optional}]) =>
        path === '' || installed[path]?.version === version || (optional && !installed[path])
    )
  );
}

function packagesOf(lockFile) {
  try {
    return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
  } catch {
    return null;
  }
}

/** On Linux only: Windows has a browser of the family always, and on macOS the application looks for one itself. */
export function installBrowser() {
  if (process.platform !== 'linux' || process.env.OVELT_BROWSER || browsers.some(onPath)) return;
  if (process.getuid() !== 0 || !onPath('apt-get')) {
    const command = Object.entries(installers).find(([program]) => onPath(program))?.[1];
    stop(
      'No Chromium-family browser was found: install Chromium, Chrome, Edge or Brave, or name one in OVELT_BROWSER.' +
        (command ? `\nFor example: ${command}` : '')
    );
  }
  console.error('Installing chromium …');
  const environment = {...process.env, DEBIAN_FRONTEND: 'noninteractive'};
  const options = {env: environment, stdio: ['ignore', 2, 2]};
  try {
    execFileSync('apt-get', ['update', '-qq'], options);
    execFileSync('apt-get', ['install', '-y', '-qq', 'chromium', 'fonts-liberation', 'fonts-noto-cjk'], options);
  } catch {
    stop("chromium could not be installed; apt-get's message stands above.");
  }
}

export function setUp() {
  installPackages();
  installBrowser();
}

/** What a TypeScript file of the repository exports. The packages must be there. */
export async function load(path) {
  const {runnerImport} = await import('vite');
  const {module} = await runnerImport(resolve(root, path), {root, configFile: false, logLevel: 'error'});
  return module;
}

function onPath(name) {
  return (process.env.PATH ?? '').split(delimiter).some(folder => {
    try {
      accessSync(join(folder, name), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });
}

function stop(message) {
  console.error(message);
  process.exit(1);
}
