import {conflictLabels} from '../version-control/conflict-labels';
import {mergeFile} from '../version-control/merge-file';
import type {Monaco} from './monaco';

type Model = ReturnType<typeof Monaco.editor.createModel>;

/** An open file, which all groups share that show it. */
export interface OpenDocument {
  readonly model: Model;
  /** What the working tree held when the text was last read or written. */
  base: string;
  /** The text's version at that time. Taking changes back leads to it again. */
  savedVersion: number;
}

/** No version of a text has this number. */
export const NEVER = 0;

export const isChanged = ({model, savedVersion}: OpenDocument): boolean =>
  model.getAlternativeVersionId() !== savedVersion;

export function createDocument({editor}: typeof Monaco, text: string, language: string): OpenDocument {
  const model = editor.createModel(text, language);
  // A new file would get the line ends of the system, and conflicts in it would not be found.
  model.setEOL(editor.EndOfLineSequence.LF);
  model.updateOptions({tabSize: 2});
  return {model, base: text, savedVersion: model.getAlternativeVersionId()};
}

/**
 * Takes over what the working tree holds. It can be taken back like typing, and the cursor stays at its text. Only when it is
 * taken back does the cursor go there: nobody takes back a new costume without seeing it.
 */
export function replaceText({Selection}: typeof Monaco, document: OpenDocument, text: string): void {
  const {model} = document;
  const before = model.getValue();
  if (before !== text) {
    const most = Math.min(before.length, text.length);
    let start = 0;
    while (start < most && before[start] === text[start]) start++;
    let end = 0;
    while (end < most - start && before.at(-1 - end) === text.at(-1 - end)) end++;
    const from = model.getPositionAt(start);
    const to = model.getPositionAt(before.length - end);
    const range = {
      startLineNumber: from.lineNumber,
      startColumn: from.column,
      endLineNumber: to.lineNumber,
      endColumn: to.column
    };
    model.pushStackElement();
    // Listeners hear of it before this function ends, and take all that is not saved for typed.
    document.savedVersion = model.getVersionId() + 1;
    model.pushEditOperations(
      [Selection.fromPositions(from)],
      [{range, text: text.slice(start, text.length - end)}],
      () => null
    );
    model.pushStackElement();
  }
  document.base = text;
  document.savedVersion = model.getAlternativeVersionId();
}

/** Typed text with what has changed in the file since it was read. */
export const joinText = (path: string, text: string, base: string, now: string | null): string =>
  now === null || now === base || now === text ? text : mergeFile(path, text, base, now, conflictLabels()).text;
