// npm start [-- project files]: starts the application. Relative file names count from where the command was typed.
import {spawn} from 'node:child_process';
import {join} from 'node:path';
import {root, setUp} from './setup.mjs';

setUp();
const {buildAll} = await import('./build.mjs');
await buildAll();
// Only what goes wrong is shown here. The rest stands in diagnostics.log, in the folder of the user's data.
const child = spawn(process.execPath, [join(root, 'dist/src-main/main.js'), ...process.argv.slice(2)], {
  cwd: process.env.INIT_CWD ?? process.cwd(),
  stdio: ['inherit', 'ignore', 'inherit']
});
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
child.on('exit', code => process.exit(code ?? 1));
