// npm start [-- project files]: starts the application. Relative file names count from where the command was typed.
import {spawn} from 'node:child_process';
import {join} from 'node:path';
import {root, setUp} from './setup.mjs';

setUp();
const {buildAll} = await import('./build.mjs');
await buildAll();
const child = spawn(process.execPath, [join(root, 'dist/src-main/main.js'), ...process.argv.slice(2)],
  {cwd: process.env.INIT_CWD ?? process.cwd(), stdio: 'inherit'});
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
child.on('exit', code => process.exit(code ?? 1));
