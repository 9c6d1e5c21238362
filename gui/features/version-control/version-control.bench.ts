/*
 * Measures how fast version control reacts on a built page with a large project, and gives each
 * figure a limit. A single run yields all of them: measure prepares the project, then repeats a
 * round of editing, opening the dialog, showing the history, committing and saving. The exported
 * benchmarks share that run through one stored promise, so whichever is asked first waits for all
 * of it.
 */
import type {Page} from 'playwright-core';
import {median, type Benchmark} from '../../../testing/benchmark';
import {startBuiltPage} from '../../testing/built-page';
import {longestTask} from '../../testing/longest-task';
import {block, loadSmallProject} from '../../testing/small-project';

const MEDIA = 39;
/**
 * The commits are numbered from 0, and the wait for "Commit 499" in measure depends on this value.
 */
const COMMITS = 500;

/**
 * Times are in milliseconds, except save, which is the time with the history divided by the time
 * without it.
 */
interface Figures {
  changes: number;
  history: number;
  commit: number;
  task: number;
  save: number;
}

/** A project with 39 MB of media and 500 commits. */
async function prepare(page: Page): Promise<void> {
  const blocks = {flag: block('event_whenflagclicked', null, 'hide'), hide: block('looks_hide', 'flag', null)};
  await loadSmallProject(page, {sprites: Array.from({length: 20}, (_, i) => ({name: `Sprite${i}`, blocks}))});
  await page.evaluate(
    async ([megabytes, count]) => {
      const {vm} = window as Required<typeof window>;
      for (let i = 0; i < megabytes; i++) {
        const data = new Uint8Array(2 ** 20);
        // getRandomValues accepts at most 65,536 bytes per call, so each megabyte is filled in 16
        // pieces. Random bytes hardly compress, which keeps the media at full size in the saved
        // file.
        for (let at = 0; at < data.length; at += 65_536) crypto.getRandomValues(data.subarray(at, at + 65_536));
        vm.runtime.assetManager.createAsset(`${i}.bin`, data, 'bin');
      }
      const extension: {gui?: {git: Record<string, (...args: any[]) => Promise<any>>}} = {};
      // Listeners to this event fill in the object, which gives access to the page's own Git
      // operations and file system.
      vm.emit('CREATE_UNSANDBOXED_EXTENSION_API' as any, extension as any);
      await new Promise(resolve => setTimeout(resolve, 500));
      const {git: operations} = extension.gui!;
      await operations.initRepo({vm});
      const git = await operations.git();
      const here = {fs: await operations.getFs(), dir: '/repo', cache: {}};
      const author = {name: 'Bench', email: ''};
      // The entries of the first commit are reused for each further one, so that successive
      // commits differ only in a tiny README.
      const {tree: files} = await git.readTree({...here, oid: await git.resolveRef({...here, ref: 'HEAD'})});
      await here.fs.promises.atomically(async () => {
        for (let i = 0; i < count; i++) {
          const oid = await git.writeBlob({...here, blob: new TextEncoder().encode(`${i}`)});
          const readme = {mode: '100644', path: 'README.md', oid, type: 'blob'};
          const tree = await git.writeTree({...here, tree: [...files, readme]});
          // No parent is given, so each commit follows the current HEAD and moves it on. They must
          // therefore be made one after another.
          await git.commit({...here, message: `Commit ${i}`, author, tree});
        }
      });
      // The first save packs the history.
      await operations.openHistory();
    },
    [MEDIA, COMMITS] as const
  );
}

async function measure(): Promise<Figures> {
  const built = await startBuiltPage();
  try {
    const page = await built.open({
      acceptDownloads: true,
      // Without the file picker, saving falls back to a download, which the benchmark can wait
      // for.
      before: () => void Reflect.deleteProperty(window, 'showSaveFilePicker')
    });
    await prepare(page);
    const dialog = page.getByRole('dialog', {name: 'Version Control'});
    const time = async (act: () => Promise<unknown>): Promise<number> => {
      const start = performance.now();
      await act();
      return performance.now() - start;
    };
    // Renames the first sprite after the stage. Each round uses a new name, so there is a real
    // change to list and commit.
    const edit = (name: string): Promise<void> =>
      page.evaluate(to => window.vm!.renameSprite(window.vm!.runtime.targets[1].id, to), name);
    const taken: Figures[] = [];
    for (let i = 0; i < 4; i++) {
      const figures = {} as Figures;
      await edit(`Edited${i}`);
      // Covers the three timed steps and the clicks between them, but neither the edit before nor
      // the saves after.
      figures.task = await longestTask(page, async () => {
        figures.changes = await time(async () => {
          await page.evaluate(() =>
            window.ReduxStore!.dispatch({type: 'scratch-gui/modals/OPEN_MODAL', modal: 'gitModal'} as any)
          );
          await dialog.getByText(`Edited${i}/`).first().waitFor();
        });
        figures.history = await time(async () => {
          await dialog.getByRole('button', {name: 'History', exact: true}).click();
          await dialog.getByText('Commit 499').waitFor();
        });
        await dialog.getByRole('button', {name: 'Changes', exact: true}).click();
        await dialog.getByRole('button', {name: 'Stage all', exact: true}).click();
        await dialog.getByPlaceholder('Describe your changes…').fill('An edit');
        figures.commit = await time(async () => {
          await dialog.getByRole('button', {name: 'Commit', exact: true}).click();
          await dialog.getByText('No uncommitted changes.').waitFor();
        });
      });
      await dialog.getByRole('button', {name: 'Close'}).click();
      const save = async (withHistory: boolean): Promise<number> => {
        await page.evaluate(isOn => localStorage.setItem('vn:embed-git-on-save', String(isOn)), withHistory);
        return time(async () => {
          // The wait is set up before the key is sent, because a download that starts earlier
          // would be missed.
          const download = page.waitForEvent('download');
          await page.evaluate(() => {
            const key = new KeyboardEvent('keydown', {key: 's', ctrlKey: true, bubbles: true});
            document.body.dispatchEvent(key);
          });
          await download;
        });
      };
      // Each kind keeps what it has packed for the next one of its kind.
      await save(false);
      const plain = await save(false);
      await save(true);
      figures.save = (await save(true)) / plain;
      taken.push(figures);
    }
    // The first of the four rounds is dropped as a warm-up. From 900, 410, 390 and 400 the last
    // three remain, and their median is 400.
    const of = (name: keyof Figures): number => median(taken.slice(1).map(figures => figures[name]));
    return {
      changes: of('changes'),
      history: of('history'),
      commit: of('commit'),
      task: of('task'),
      save: of('save')
    };
  } finally {
    // Closes the page even when a step above has failed or timed out.
    await built.close();
  }
}

let measured: ReturnType<typeof measure> | undefined;
/**
 * Returns a function, so that loading the benchmarks starts nothing. The promise is stored before
 * it settles, so simultaneous callers share one run, and if that run fails, every figure fails
 * with it.
 */
const figure =
  (name: keyof Figures): (() => Promise<number>) =>
  async () =>
    (await (measured ??= measure()))[name];

export default [
  {name: 'versions-changes', unit: 'ms', max: 500, run: figure('changes')},
  {name: 'versions-history', unit: 'ms', max: 300, run: figure('history')},
  {name: 'versions-commit', unit: 'ms', max: 500, run: figure('commit')},
  {name: 'versions-longest-task', unit: 'ms', max: 100, run: figure('task')},
  // Media stand in the file twice: as the project's, and as the history's.
  {name: 'versions-save-with-history', unit: 'times one without', max: 2, run: figure('save')}
] satisfies Benchmark[];
