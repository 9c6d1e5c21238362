import {randomUUID} from 'node:crypto';
import {copyFile, mkdir, rename, rm} from 'node:fs/promises';
import {homedir} from 'node:os';
import {basename, dirname, join} from 'node:path';
import {plainFileName} from '../../common/file-names';
import type {FileQuestion, Question} from './api';
import {textsOf} from './dialogs/texts';
import type {Protocol} from './protocol';
import type {DesktopWindow, WindowOf} from './window';

interface Host {
  protocol: Protocol;
  options: {locale?(): string};
  /** Files that have arrived and are on their way to their place. */
  saving: Set<Promise<void>>;
  ask(q: Question): Promise<number>;
  pickFile(q: FileQuestion): Promise<string | null>;
}

/** Downloads run into a folder of their own while the user is asked for their place. */
export async function startDownloads(host: Host, folder: string, windowOf: WindowOf): Promise<void> {
  const {protocol} = host;
  const finished = new Map<string, (path: string | null) => void>();

  async function begin(
    guid: string,
    suggested: string,
    window: DesktopWindow | undefined,
    onArrived: () => void
  ): Promise<void> {
    const arrived = new Promise<string | null>(resolve => finished.set(guid, resolve));
    const choose =
      window?.options.rules.download ??
      ((name: string) => host.pickFile({over: window, purpose: 'save', folder: join(homedir(), 'Downloads'), name}));
    const target = await choose(basename(plainFileName(suggested)));
    if (target === null) protocol.tell('Browser.cancelDownload', {guid});
    const path = await arrived;
    finished.delete(guid);
    // Without a place that was us; else the browser has failed, and does not say why.
    if (!path && target !== null) throw new Error(textsOf(host.options.locale?.()).downloadFailed);
    if (!path) return;
    onArrived();
    if (target !== null) await move(path, target);
    await rm(path, {force: true});
  }

  protocol.on('Browser.downloadWillBegin', ({guid, suggestedFilename, frameId}) => {
    const window = windowOf(frameId);
    const saved = begin(guid, suggestedFilename, window, () => host.saving.add(saved)).catch(async (error: Error) => {
      const {saveFailed, ok} = textsOf(host.options.locale?.());
      await host.ask({
        over: window,
        kind: 'error',
        title: suggestedFilename,
        message: saveFailed,
        detail: error.message,
        buttons: [ok],
        preferred: 0,
        dismissed: 0
      });
    });
    void saved.finally(() => host.saving.delete(saved));
  });
  protocol.on('Browser.downloadProgress', ({guid, state, filePath}) => {
    if (state === 'completed') finished.get(guid)?.(filePath ?? join(folder, guid));
    if (state === 'canceled') finished.get(guid)?.(null);
  });

  // What an earlier run left behind.
  await rm(folder, {recursive: true, force: true});
  await mkdir(folder, {recursive: true});
  await protocol.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true
  });
}

/** The target is replaced in one step, also when it lies on another disk. */
async function move(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch {
    // Not the file's own name, which may be as long as names can be.
    const beside = join(dirname(to), `${randomUUID().slice(0, 8)}.part`);
    try {
      await copyFile(from, beside);
      await rename(beside, to);
    } catch (error) {
      await rm(beside, {force: true});
      throw error;
    }
  }
}
