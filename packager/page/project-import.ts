import type {GlobalPackagerImporter} from '../../common/desktop-bridge';
import {isRecord} from '../../common/empty-record';

declare global {
  interface Window {
    /** Asks the editor that has opened this page for its project. Only in the desktop application. */
    GlobalPackagerImporter?: GlobalPackagerImporter;
  }
}

export interface ProjectImport {
  onStart(): void;
  /** Null: it was called off. */
  onEnd(file: File | null, refused?: GivenFile['refused']): void;
  onError(error: unknown): void;
}

export interface GivenFile {
  file: File | null;
  /** Addresses of the extensions in it that the user does not let run in the editor. Null: it is not from there. */
  refused: string[] | null;
}

const toFile = (data: BlobPart, name: string): File => new File([data], name || 'Untitled');

/** What the editor that has opened the page holds now. Fails when it has been closed. */
export async function takeFromEditor(): Promise<GivenFile & {file: File}> {
  const {data, name, refused} = await window.GlobalPackagerImporter!();
  return {file: toFile(data, name), refused};
}

/** Takes the project that was meant for the packager when it was opened, if there is one. Gives the way to stop. */
export function importProject(hooks: ProjectImport): () => void {
  if (window.GlobalPackagerImporter) {
    hooks.onStart();
    takeFromEditor().then(({file, refused}) => hooks.onEnd(file, refused), hooks.onError);
    return () => {};
  }
  const origin = new URLSearchParams(location.search).get('import_from');
  return origin === null ? () => {} : importFromOpener(origin, hooks);
}

/** Another website has opened this page, or shows it in a frame, and sends the project in messages. */
function importFromOpener(origin: string, {onStart, onEnd}: ProjectImport): () => void {
  const partner: Window | null = window.opener ?? window.parent;
  if (!/^https?:/.test(origin)) console.warn('Import ignored: invalid origin');
  else if (!partner || partner === window) console.warn('Import ignored: cannot find parent window or opener');
  else return listen(partner);
  return () => {};

  function listen(partner: Window): () => void {
    const events = new AbortController();
    let isImporting = false;
    const take = ({origin: from, data}: MessageEvent): void => {
      const message = isRecord(data) ? data.p4 : undefined;
      if (from !== origin || !isRecord(message)) return;
      if (!isImporting) {
        if (message.type !== 'start-import') return;
        isImporting = true;
        return onStart();
      }
      if (message.type !== 'finish-import' && message.type !== 'cancel-import') return;
      events.abort();
      const isFinished = message.type === 'finish-import';
      onEnd(isFinished ? toFile(message.data as BlobPart, String(message.name ?? '')) : null);
    };
    addEventListener('message', take, {signal: events.signal});
    try {
      partner.postMessage({p4: {type: 'ready-for-import'}}, origin);
    } catch (error) {
      console.warn('Cannot post message', error);
    }
    return () => events.abort();
  }
}
