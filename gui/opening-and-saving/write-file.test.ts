/*
 * Checks the file names made from project titles, and that restoring and saving a project's
 * repository take turns. The second test uses a fake version control that records each step after
 * a delay of 20 ms, so steps that overlapped would change the recorded order.
 */
import {createStore, type Store} from 'redux';
import {expect, it, vi} from 'vitest';
import {writeZip} from '../../storage/zip-archive';
import {VM} from '../../vm/virtual-machine';
import type {AppState} from '../base/reducers/app-state';
import {embedGit} from './embed-git';
import {projectServices, type VersionControl} from './project-services';
import {restoreRepository} from './restore-repository';
import {makeProjectFile, projectFileName, writeProject} from './write-file';

// The last three titles show two bounds: 100 characters for plain letters, and 200 bytes of UTF-8
// for wider ones. 66 characters of three bytes make 198, and 50 of four make exactly 200. Reserved
// names count in either case and with an extension, but not as the mere start of a word such as
// "console".
it.each([
  ['Pearl Diver', 'Pearl Diver.sb3'],
  [' ', 'project.sb3'],
  ['../../etc/passwd', 'etc passwd.sb3'],
  ['C:\\games\\a\nb?', 'C  games a b.sb3'],
  ['nul', '_nul.sb3'],
  ['Com1.x', '_Com1.x.sb3'],
  ['console', 'console.sb3'],
  ['x'.repeat(150), `${'x'.repeat(100)}.sb3`],
  ['潜'.repeat(100), `${'潜'.repeat(66)}.sb3`],
  ['🐟'.repeat(60), `${'🐟'.repeat(50)}.sb3`]
])('a project titled %j is saved as %j', (title, name) => {
  expect(projectFileName(title)).toBe(name);
});

it('takes the history of the saved project into its file, not that of the one before or after', async () => {
  const events: string[] = [];
  vi.spyOn(embedGit, 'get').mockReturnValue(true);
  const git: Partial<VersionControl> = {
    async importRepo() {
      await new Promise(resolve => setTimeout(resolve, 20));
      events.push('read');
      return {imported: false, reason: 'failed'};
    },
    async openHistory() {
      await new Promise(resolve => setTimeout(resolve, 20));
      events.push('found');
      // Large files wait for their turn.
      const fileContent = async (): Promise<Uint8Array> => {
        // Runs only when the packing asks for the content, so 'written' marks the moment at which
        // the repository is really read.
        await new Promise(resolve => setTimeout(resolve, 20));
        events.push('written');
        return new Uint8Array(2);
      };
      return {files: [{fileName: '.ovelt-git/.git/objects/1', fileContent}], async wasSaved() {}};
    },
    async refreshHistory() {}
  };
  projectServices.versionControl = async () => git as VersionControl;
  const file = await writeZip([{name: '.ovelt-git/.git/HEAD', data: new Uint8Array(2), compression: 'STORE'}]);
  const open = (): Promise<void> => restoreRepository(createStore(() => ({})) as unknown as Store<AppState>, file);
  void open();
  void makeProjectFile(new VM());
  await open();
  // The second 'read' comes after 'written': the later opening has to wait until the history is
  // packed, not just found.
  expect(events).toEqual(['read', 'found', 'written', 'read']);
  // A disk that does not answer keeps no other project waiting.
  const stuck = {write: () => new Promise(() => {}), close: async () => {}, abort: async () => {}};
  // Its write never settles, so the save never ends. The repository is released once the packing
  // is over, which lets the next opening go on.
  void writeProject(new VM(), {name: 'Maze.sb3', createWritable: async () => stuck});
  await open();
  expect(events.slice(4)).toEqual(['found', 'written', 'read']);
});
