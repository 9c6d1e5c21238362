import {guiLog} from '../../../ui/desktop/gui-log';
import {DesktopWritableStream} from './writable-stream';

/** A file that the desktop application has opened for this window. The page knows its name, not its place. */
export class DesktopFileHandle {
  constructor(
    readonly id: string,
    readonly name: string
  ) {}

  async getFile(): Promise<File> {
    const {data} = await window.EditorPreload!.getFile(this.id);
    return new File([data], this.name);
  }

  async createWritable(): Promise<DesktopWritableStream> {
    return new DesktopWritableStream(this.id);
  }
}

/** Callers tell a cancel from a failure by the error's name. */
function cancelled(): DOMException {
  return new DOMException('No file selected', 'AbortError');
}

export async function showOpenFilePicker(): Promise<DesktopFileHandle[]> {
  const chosen = await window.EditorPreload!.showOpenFilePicker();
  if (!chosen) throw cancelled();
  return [new DesktopFileHandle(chosen.id, chosen.name)];
}

export async function showSaveFilePicker(options: {suggestedName?: string} = {}): Promise<DesktopFileHandle> {
  const chosen = await window.EditorPreload!.showSaveFilePicker(options.suggestedName ?? '');
  if (!chosen) throw cancelled();
  return new DesktopFileHandle(chosen.id, chosen.name);
}

/** For a file that the user has dropped onto the page or chosen in it. Null when later saves cannot write into it. */
export async function openGivenFile(file: File): Promise<DesktopFileHandle | null> {
  const opened = await window.EditorPreload?.openGivenFile(file).catch(guiLog.error);
  return opened ? new DesktopFileHandle(opened.id, opened.name) : null;
}
