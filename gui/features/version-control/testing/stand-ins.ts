/*
 * Replaces the virtual machine, the text language and the project loader by ones for which a
 * project is a plain record from names to texts. Writing turns that record into files of the tree,
 * building reads the files back into a record, and `loadTexts` hands it to the machine.
 */
import type {VM} from '../../../../vm/virtual-machine';
import type {
  buildProject,
  BuiltProject,
  buildSb3FromPlinkenTree,
  writeProjectToPlinkenTree
} from '../../../../text-language';
import {createFsAdapter} from '../../../../text-language/file-system';
import type {FileSystem} from '../files/file-system';

/** Projects whose sprites are their text, in place of the real ones. Media stand under "assets/". */
export type Texts = Record<string, string>;
export interface TestVm {
  project: Texts;
  lastLoad: {number: number; project: number};
}
export const testVm = (project: Texts): TestVm & VM =>
  ({
    project,
    lastLoad: {number: 1, project: 1},
    runtime: {targets: [], emitProjectChanged() {}},
    listen: () => () => {},
    captureProject(this: TestVm) {
      return {json: JSON.stringify(this.project), assets: []};
    }
  }) as unknown as TestVm & VM;

/**
 * `Cat` becomes `Cat/main.plinken`, while a name with a slash, such as `Cat/assets/hat.svg`, is a
 * path already.
 */
const pathOf = (name: string): string => (name.includes('/') ? name : `${name}/main.plinken`);
const filesOf = (fs: unknown): FileSystem => (fs as {promises: FileSystem}).promises;

interface Language {
  writeProjectToPlinkenTree: typeof writeProjectToPlinkenTree;
  buildProject: typeof buildProject;
  buildSb3FromPlinkenTree: typeof buildSb3FromPlinkenTree;
}

/** In place of the text language. */
export const language: Language = {
  async writeProjectToPlinkenTree({vm, captured, sb3ArrayBuffer, fs, dir}) {
    // A given sb3 buffer comes before a captured project, and the machine is asked when neither is
    // there.
    const texts: Texts = JSON.parse(
      sb3ArrayBuffer ? new TextDecoder().decode(sb3ArrayBuffer) : (captured ?? vm!.captureProject!()).json
    );
    const files = filesOf(fs);
    const wanted = new Map(Object.entries(texts).map(([name, text]) => [pathOf(name), text]));
    // Removes what the project no longer has. Other files, such as `README.md`, are left alone.
    for (const path of await files.listFiles(dir, '.git')) {
      const isProject = path.endsWith('.plinken') || path.includes('assets/');
      if (isProject && !wanted.has(path)) await files.apply(dir, new Map([[path, null]]));
    }
    for (const [path, text] of wanted) {
      // A file that cannot be read counts as `null`, which differs from any text, so it is
      // written.
      const former = await files.readFile(`${dir}/${path}`, 'utf8').catch(() => null);
      if (former !== text) await files.apply(dir, new Map([[path, text]]));
    }
  },
  async buildProject({fs, dir, onProblems}) {
    const texts: Texts = {};
    const files = createFsAdapter(fs);
    for (const path of await files.listFiles(dir)) {
      const isMain = path.endsWith('/main.plinken');
      if (path.startsWith('.git/') || !(isMain || path.includes('assets/'))) continue;
      const text = await files.readFile(`${dir}/${path}`, 'utf8');
      if (text.includes('{')) onProblems?.([{path, line: 1, message: 'Open brace'}]);
      // A project writes its text in its own way, and lacks what has errors.
      texts[isMain ? path.slice(0, -'/main.plinken'.length) : path] = text.replace(/ +$/gm, '').replace(/.*\{\n/g, '');
    }
    return {project: texts as never, assets: []};
  },
  // Encodes the record in the form that `writeProjectToPlinkenTree` decodes from `sb3ArrayBuffer`.
  buildSb3FromPlinkenTree: async options =>
    new TextEncoder().encode(JSON.stringify((await language.buildProject(options)).project))
};

/** In place of the editor's way to load a project. */
export async function loadTexts(vm: VM, {project}: BuiltProject): Promise<void> {
  const target = vm as unknown as TestVm;
  target.project = project as never;
  // A load counts as another project too: after `{number: 1, project: 1}` comes `{number: 2,
  // project: 2}`.
  const number = target.lastLoad.number + 1;
  target.lastLoad = {number, project: number};
}
