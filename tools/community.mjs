// npm run community: starts the application with a service of its own for accounts and projects, in memory. The service
// writes its address; /switches there ends sessions, bans, fills the quota and the like.
import {spawn} from 'node:child_process';
import {mkdtempSync, rmSync, writeFileSync} from 'node:fs';
import {tmpdir} from 'node:os';
import {join} from 'node:path';
import {load, root, setUp} from './setup.mjs';

setUp();
const {startCommunityServer} = await load('testing/community-server.ts');
const server = await startCommunityServer();
console.log(`Switches: ${server.url}/switches`);

const folder = mkdtempSync(join(tmpdir(), 'ovelt-community-'));
const addresses = join(folder, 'addresses.json');
writeFileSync(addresses, JSON.stringify(server.addresses));
const application = spawn(process.execPath, [join(root, 'tools/start.mjs'), ...process.argv.slice(2)], {
  stdio: 'inherit',
  env: {...process.env, OVELT_ADDRESSES: addresses}
});
application.once('exit', code => {
  server.close();
  rmSync(folder, {recursive: true, force: true});
  process.exitCode = code ?? 1;
});
