/*
 * Swaps the text language for a tiny one in which a sprite is one string, so version control can
 * run without real projects. Once `useStandInLanguage` has put it into `projectServices`, a record
 * of texts is written to the tree and built again from its files. A project file is then that
 * record as JSON, which `loadTexts` parses back into the `TestVm`.
 */
import type {VM} from '../../../vm/virtual-machine';
import {projectServices, type TextLanguage} from '../../opening-and-saving/project-services';
import type {FileSystem} from '../files/file-system';

/** Projects whose sprites are their text, in place of the real ones. Media stand under "assets/". */
export type Texts = Record<string, string>;
export interface TestVm {
  project: Texts;
  lastLoad: {number: number};
}
export const testVm = (project: Texts): TestVm & VM => ({project, lastLoad: {number: 1}}) as TestVm & VM;

/**
 * "Cat" becomes "Cat/main.plinken"; a name with a slash, such as "assets/a.png", is already a
 * path.
 */
const pathOf = (name: string): string => (name.includes('/') ? name : `${name}/main.plinken`);
const filesOf = (fs: unknown): FileSystem => (fs as {promises: FileSystem}).promises;

const language: TextLanguage = {
  async writeProjectToPlinkenTree(options) {
    const texts: Texts =
      'vm' in options
        ? (options.vm as unknown as TestVm).project
        : JSON.parse(new TextDecoder().decode(options.sb3ArrayBuffer));
    const files = filesOf(options.fs);
    const wanted = new Map(Object.entries(texts).map(([name, text]) => [pathOf(name), text]));
    // Only sprite texts and media are removed when the project lacks them. Other files in the tree
    // stay.
    for (const path of await files.listFiles(options.dir, '.git')) {
      const isProject = path.endsWith('.plinken') || path.includes('assets/');
      if (isProject && !wanted.has(path)) await files.apply(options.dir, new Map([[path, null]]));
    }
    for (const [path, text] of wanted) {
      const former = await files.readFile(`${options.dir}/${path}`, 'utf8').catch(() => null);
      if (former !== text) await files.apply(options.dir, new Map([[path, text]]));
    }
  },
  async buildSb3FromPlinkenTree({fs, dir, onProblems}) {
    const texts: Texts = {};
    for (const path of await filesOf(fs).listFiles(dir, '.git')) {
      const isMain = path.endsWith('/main.plinken');
      if (!isMain && !path.includes('assets/')) continue;
      const text = await filesOf(fs).readFile(`${dir}/${path}`, 'utf8');
      // A brace is reported, yet the text still goes into the project.
      if (text.includes('{')) onProblems?.([{path, line: 1, message: 'Open brace'}]);
      texts[isMain ? path.slice(0, -'/main.plinken'.length) : path] = text;
    }
    return new TextEncoder().encode(JSON.stringify(texts));
  }
};

export function useStandInLanguage(): void {
  projectServices.textLanguage = async () => language;
}

/** In place of the editor's way to load a project. */
export async function loadTexts(vm: VM, data: Uint8Array | ArrayBuffer | Blob): Promise<void> {
  const target = vm as unknown as TestVm;
  target.project = JSON.parse(new TextDecoder().decode(data as Uint8Array));
  // The number grows even if the same texts are loaded again.
  target.lastLoad = {number: target.lastLoad.number + 1};
}
