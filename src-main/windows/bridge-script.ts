import {readFileSync} from 'node:fs';
import {join} from 'node:path';
import {addressOverrides} from '../addresses';
import {applicationFolder} from '../schemes/scheme-table';

const scripts = new Map<string, string>();

/** Given to the scripts, because a page that asks for something at its very start is seen later. */
const facts = `const addressOverrides = ${JSON.stringify(addressOverrides)};\n`;

/** The text of a script of src-bridges. */
export function readBridge(name: string): string {
  let script = scripts.get(name);
  if (script === undefined) {
    script = facts + readFileSync(join(applicationFolder, 'src-bridges', `${name}.js`), 'utf8');
    scripts.set(name, script);
  }
  return script;
}
