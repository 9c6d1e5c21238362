import {conflictLabels} from '../version-control/conflict-labels';
import {subjectOf, takeValues, withFormerValues} from '../version-control/declared-values';
import {mergeFile} from '../version-control/merge-file';
import type {Monaco} from './monaco';

type Model = ReturnType<typeof Monaco.editor.createModel>;
type ChangeEvent = Parameters<Parameters<Model['onDidChangeContent']>[0]>[0];

/** An open file, which all groups share that show it. */
export interface OpenDocument {
  readonly model: Model;
  /** What the working tree held when the text was last read or written. */
  base: string;
  /** The text's version at that time. Taking changes back leads to it again. */
  savedVersion: number;
  /** What the project has written into the text, in this order. */
  renewals: Renewal[];
  /** Of the text, before its last change. */
  version: number;
  /** Versions of the text, as the model counts them, in whose place came that of the working tree. */
  replaced: Set<number>;
}

/** Lines that the project has changed, with their values before and after that. */
interface Renewal {
  /** Of the text, since when it has them. */
  version: number;
  /** The one before, where the lines have only got other values. */
  formerVersion?: number;
  before: string[];
  after: string[];
  /** "lost": something else was typed then, and Redo does not bring it back. */
  state: 'there' | 'taken back' | 'lost';
}

/** No version of a text has this number. */
export const NEVER = 0;
/** Of values that are not in the text yet: with any change to it, nothing could be redone any more. */
const WAITING = Infinity;

export const isChanged = ({model, savedVersion}: OpenDocument): boolean =>
  model.getAlternativeVersionId() !== savedVersion;

export function createDocument({editor}: typeof Monaco, text: string, language: string): OpenDocument {
  const model = editor.createModel(text, language);
  // A new file would get the line ends of the system, and conflicts in it would not be found.
  model.setEOL(editor.EndOfLineSequence.LF);
  model.updateOptions({tabSize: 2});
  const version = model.getAlternativeVersionId();
  const document: OpenDocument = {model, base: text, savedVersion: version, renewals: [], version, replaced: new Set()};
  model.onDidChangeContent(event => followRenewals(document, event));
  return document;
}

function followRenewals(document: OpenDocument, {isUndoing, isRedoing, changes}: ChangeEvent): void {
  const {model, renewals} = document;
  const version = model.getAlternativeVersionId();
  const before = document.version;
  document.version = version;
  for (const renewal of renewals) {
    if (renewal.state === 'lost') continue;
    if (isUndoing || isRedoing) renewal.state = renewal.version > version ? 'taken back' : 'there';
    else if (renewal.state === 'taken back') renewal.state = 'lost';
  }
  if (isUndoing || isRedoing) {
    // Values that came after a click are a step of their own, which belongs to what was typed before it.
    const isHalf = renewals.some(each => each.formerVersion === version && (isRedoing || each.version === before));
    if (isHalf)
      queueMicrotask(() => !model.isDisposed() && void (isUndoing && model.canUndo() ? model.undo() : model.redo()));
    return;
  }
  if (!renewals.some(({state}) => state === 'lost')) return;
  // Who types a value means it, be it the former one.
  const typed = new Set(changes.map(({range}) => subjectOf(model.getLineContent(range.startLineNumber))));
  const isLeft = (line: string): boolean => !typed.has(subjectOf(line));
  for (const renewal of renewals) {
    if (renewal.state !== 'lost') continue;
    renewal.before = renewal.before.filter(isLeft);
    renewal.after = renewal.after.filter(isLeft);
  }
}

/** What the user means: taking back takes back what was typed, and no values that the project has had since. */
export const meantText = ({model, renewals}: OpenDocument): string =>
  renewals
    .filter(({state}) => state !== 'there')
    .reduce((text, {before, after}) => {
      const base = before.join('\n');
      return takeValues({text, base}, {text: after.join('\n'), base});
    }, model.getValue());

/**
 * Takes over what the working tree holds. It can be taken back like typing, and the cursor stays at its text. Only when it is
 * taken back does the cursor go there: nobody takes back a new costume without seeing it. Mere values go with what was typed
 * before them.
 */
export function replaceText({Selection}: typeof Monaco, document: OpenDocument, text: string): void {
  const {model} = document;
  const before = model.getValue();
  document.renewals = document.renewals.filter(({version}) => version !== WAITING);
  const meant = meantText(document);
  if (model.canRedo() && hasOnlyOtherValues(text, meant)) {
    const [former, present] = [meant, text].map(each => each.split('\n'));
    document.renewals.push({version: WAITING, before: former, after: present, state: 'taken back'});
  } else if (before !== text) {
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
    const [former, present] = [before, text].map(each => linesAround(each, start, each.length - end));
    const hasOnlyValues = hasOnlyOtherValues(present.join('\n'), former.join('\n'));
    const formerVersion = hasOnlyValues ? model.getAlternativeVersionId() : undefined;
    if (!hasOnlyValues) model.pushStackElement();
    document.replaced.add(model.getVersionId());
    // Listeners hear of it before this function ends, and take all that is not saved for typed.
    document.savedVersion = model.getVersionId() + 1;
    model.pushEditOperations(
      [Selection.fromPositions(from)],
      [{range, text: text.slice(start, text.length - end)}],
      () => null
    );
    model.pushStackElement();
    const version = model.getAlternativeVersionId();
    document.renewals = document.renewals.filter(({state}) => state === 'there');
    document.renewals.push({version, formerVersion, before: former, after: present, state: 'there'});
  }
  document.base = text;
  document.savedVersion = model.getAlternativeVersionId();
}

/** A file may also have got the end of its last line. */
const hasOnlyOtherValues = (text: string, former: string): boolean =>
  withFormerValues(text, former).trimEnd() === former.trimEnd();

function linesAround(text: string, start: number, end: number): string[] {
  const next = text.indexOf('\n', end);
  return text.slice(start && text.lastIndexOf('\n', start - 1) + 1, next < 0 ? undefined : next).split('\n');
}

/** Typed text with what has changed in the file since it was read. */
export const joinText = (path: string, text: string, base: string, now: string | null): string =>
  now === null || now === base || now === text ? text : mergeFile(path, text, base, now, conflictLabels()).text;
