// npm run community: starts the application with services of its own: one for accounts and projects, in memory, and one
// through which the members of a room find each other. The first writes its address; /switches there ends sessions, bans,
// fills the quota and the like.
import {spawn} from 'node:child_process';
import {mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {load, root, setUp} from './setup.mjs';

setUp();
const {startCommunityServer} = await load('testing/community-server.ts');
const {startSignalling} = await load('testing/signalling.ts');
const [server, signalling] = [await startCommunityServer(), await startSignalling()];
console.log(`Switches: ${server.url}/switches`);

const folder = mkdtempSync(join(tmpdir(), 'ovelt-community-'));
const addresses = join(folder, 'addresses.json');
writeFileSync(addresses, JSON.stringify({...server.addresses, collaborationServer: signalling.address}));
// Two applications with the same data would be one.
const second = {OVELT_ADDRESSES: addresses, OVELT_USER_DATA: join(tmpdir(), 'ovelt-second-user')};
const settings = Object.entries(second).map(([name, value]) =>
  process.platform === 'win32' ? `set "${name}=${value}"&& ` : `${name}='${value}' `
);
console.log(`A second application, for rooms: ${settings.join('')}npm start`);

const application = spawn(process.execPath, [join(root, 'tools/start.cjs'), ...process.argv.slice(2)], {
  stdio: 'inherit',
  env: {...process.env, OVELT_ADDRESSES: addresses, UV_THREADPOOL_SIZE: '32'}
});
application.once('exit', code => {
  server.close();
  signalling.stop();
  rmSync(folder, {recursive: true, force: true});
  process.exitCode = code ?? 1;
});
