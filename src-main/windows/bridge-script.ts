import {readFileSync} from 'node:fs';
import {join} from 'node:path';
import {applicationFolder} from '../schemes/scheme-table';

const scripts = new Map<string, string>();

/** The text of a script of src-bridges. */
export function readBridge(name: string): string {
  let script = scripts.get(name);
  if (script === undefined) {
    script = readFileSync(join(applicationFolder, 'src-bridges', `${name}.js`), 'utf8');
    scripts.set(name, script);
  }
  return script;
}
