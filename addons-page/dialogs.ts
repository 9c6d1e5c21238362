import type {EditorDialogs} from '../ui/windows/simple-dialog';

/**
 * This page stands in a frame of the editor, which shows the questions: the browser refuses them to frames, and its own
 * would halt the editor.
 */
const editor = (window.frameElement ? window.parent : null) as (Window & {__oveltDialogs: EditorDialogs}) | null;

export const tell = async (message: string): Promise<void> =>
  editor ? editor.__oveltDialogs.showAlert(document.title, message) : alert(message);
/** `deletes` says that something will be gone. */
export const confirmed = async (message: string, deletes = false): Promise<boolean> =>
  editor
    ? editor.__oveltDialogs.showConfirm(document.title, message, deletes ? {deletes} : undefined)
    : confirm(message);
/** The editor's question answers later. */
export const ask = async (message: string): Promise<string | null> => (editor ?? window).prompt(message);
