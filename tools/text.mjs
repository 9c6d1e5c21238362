// node tools/text.mjs FILE FOLDER   writes a project file as a folder of text and media
// node tools/text.mjs FOLDER FILE   builds a project file from such a folder, and names everything that is wrong in it
// What the folder holds besides the project stays.
import {promises as fs, existsSync, readFileSync, statSync, writeFileSync} from 'node:fs';
import {isAbsolute, relative, resolve} from 'node:path';
import {load, setUp} from './setup.mjs';

const [from, to] = process.argv.slice(2);
if (!from || !to || !existsSync(from)) {
  console.error(from && to ? `There is no ${from}` : 'node tools/text.mjs FILE FOLDER, or FOLDER FILE');
  process.exit(2);
}
setUp();
// The log binds the console when it is loaded, and would name every problem a second time.
const print = console.error;
for (const channel of ['warn', 'error']) console[channel] = () => {};
const {writeProjectToPlinkenTree, buildSb3FromPlinkenTree} = await load('text-language/index.ts');

/** A stranger's folder may have links to files of the user's, which nobody wants in a project. */
async function readInside(path, encoding) {
  const way = relative(await fs.realpath(from), await fs.realpath(path));
  if (!way.startsWith('..') && !isAbsolute(way)) return fs.readFile(path, encoding);
  print(`${path} is a link that leads out of the folder`);
  return process.exit(2);
}

if (statSync(from).isDirectory()) {
  const problems = [];
  const project = await buildSb3FromPlinkenTree({
    fs: {promises: {...fs, readFile: readInside}},
    dir: resolve(from),
    onProblems: found => problems.push(...found)
  });
  writeFileSync(to, project);
  for (const {path, line, column, message, hint} of problems) {
    print(`${[path, line, column].filter(Boolean).join(':')}: ${message}${hint ? ` (${hint})` : ''}`);
  }
  process.exitCode = problems.length ? 1 : 0;
} else {
  const bytes = readFileSync(from);
  const [{projectVersion}] = await (await load('serialization/parse-project.ts')).openProject(bytes);
  if (projectVersion !== 3) {
    print(
      `${from} is of an older version, whose pictures only the editor can read. Open it there and save it as ".sb3" first.`
    );
    process.exit(2);
  }
  await writeProjectToPlinkenTree({sb3ArrayBuffer: bytes, fs: {promises: fs}, dir: resolve(to)});
}
