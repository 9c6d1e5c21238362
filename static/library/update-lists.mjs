// Writes the lists that the editor imports. Run it after a change of the library; a test tells when it was forgotten.
import {writeFileSync} from 'node:fs';
import {createLibrary} from './library.mjs';

for (const [name, list] of Object.entries(createLibrary().lists)) {
  const lines = list.map(item => `  ${JSON.stringify(item)}`);
  writeFileSync(new URL(`${name}.json`, import.meta.url), `[\n${lines.join(',\n')}\n]\n`);
}
