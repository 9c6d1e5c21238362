// npm start [-- project files]: starts the application. Relative file names count from where the command was typed.
import {spawnSync} from 'node:child_process';
import {join} from 'node:path';
import {pathToFileURL} from 'node:url';
import {installBrowser, root} from './setup.mjs';
import {isBuilt} from './build.mjs';

// First of all: without a browser, packages and a build would be fetched and made in vain.
installBrowser();
if (!isBuilt()) {
  // In a process of its own, because what it loads would stay as long as the application runs.
  const {status} = spawnSync(process.execPath, [join(root, 'tools/build.mjs')], {stdio: ['ignore', 2, 2]});
  if (status !== 0) process.exit(status ?? 1);
}

// The program goes on in this process: another one would cost each start its own.
const program = join(root, 'dist/src-main/main.js');
process.argv[1] = program;
if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
// Only what goes wrong is shown here. The rest stands in diagnostics.log, in the folder of the user's data.
process.stdout.write = () => true;
await import(pathToFileURL(program).href);
