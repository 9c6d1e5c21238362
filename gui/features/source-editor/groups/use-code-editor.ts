/*
 * Keeps a Monaco editor in a group's element and gives it the text of the active file. The first
 * effect creates a plain editor or a diff editor, registers it through connect and puts it into
 * `shown`. That reruns the other two, of which one serves the plain editor and the other the
 * comparison, again for each new path. The models of documents come from the workbench and are
 * only attached and detached here, whereas the originals made for comparing are disposed here.
 */
import {useEffect, useLayoutEffect, useRef, useState, type RefObject} from 'react';
import {pageText} from '../../../../ui/locales/page-text';
import {addUndoOwner} from '../../../base/commands/undo';
import {workingTree} from '../../version-control/git-operations';
import {markConflicts} from '../conflicts/conflict-lenses';
import {languageForPath} from '../files';
import {messages} from '../messages';
import {CODE_FONT, type Monaco} from '../monaco';
import {useWorkbench} from '../use-workbench';
import type {CodeEditor, Workbench} from '../workbench';
import {currentFile} from './layout';

type DiffEditor = ReturnType<typeof Monaco.editor.createDiffEditor>;
type ViewState = ReturnType<CodeEditor['saveViewState']>;

const look = {
  automaticLayout: true,
  fontFamily: CODE_FONT,
  fontLigatures: false,
  fontSize: 13,
  lineNumbersMinChars: 3,
  minimap: {enabled: false},
  padding: {top: 8},
  scrollbar: {verticalScrollbarSize: 10, horizontalScrollbarSize: 10},
  scrollBeyondLastLine: false
} as const;

/** Shows the file in the element: as it is, or beside what the last commit has of it. */
export function useCodeEditor(
  group: number,
  path: string | null,
  isComparing: boolean
): RefObject<HTMLDivElement | null> {
  const workbench = useWorkbench();
  const body = useRef<HTMLDivElement>(null);
  const [views] = useState(() => new Map<string, ViewState>());
  const [shown, setShown] = useState<{code: CodeEditor; diff: DiffEditor | null} | null>(null);

  useLayoutEffect(() => {
    const {editor} = workbench.monaco;
    const diff = isComparing
      ? editor.createDiffEditor(body.current!, {...look, renderSideBySide: false, renderOverviewRuler: false})
      : null;
    // Without an explicit null Monaco would create an empty model of its own.
    const code = diff ? diff.getModifiedEditor() : editor.create(body.current!, {...look, model: null});
    const end = connect(workbench, group, code, body.current!);
    setShown({code, diff});
    return () => {
      end();
      if (diff) endComparison(diff);
      // The code editor of a comparison is part of the diff editor and ends with it.
      (diff ?? code).dispose();
    };
  }, [workbench, group, isComparing]);

  useLayoutEffect(() => {
    const document = path === null ? undefined : workbench.documents.get(path);
    if (!shown || shown.diff) return undefined;
    const {code} = shown;
    code.setModel(document?.model ?? null);
    const view = path !== null && views.get(path);
    if (view) code.restoreViewState(view);
    return () => {
      // When the editor is replaced or the group goes away, the first effect has disposed it
      // before this runs. It then has no model, and saving would overwrite the last view with
      // null.
      if (path !== null && code.getModel()) views.set(path, code.saveViewState());
    };
  }, [workbench, shown, views, path]);

  useEffect(() => {
    const document = path === null ? undefined : workbench.documents.get(path);
    if (!shown?.diff) return undefined;
    const {diff} = shown;
    // The committed text arrives later. By then another path may be shown or the diff editor may
    // be gone, so an answer that is no longer wanted must not set a model.
    let isWanted = true;
    const show = (text: string | null): void => {
      if (!isWanted || document?.model.isDisposed()) return;
      // Without a committed text the original is empty, and the whole file shows as added.
      const original = document && workbench.monaco.editor.createModel(text ?? '', languageForPath(path!));
      if (original) diff.setModel({original, modified: document.model});
    };
    if (document) workingTree.readHeadFile(path!).then(show, () => show(null));
    return () => {
      isWanted = false;
      endComparison(diff);
    };
  }, [workbench, shown, path]);
  return body;
}

/** Before one of its texts ends. */
function endComparison(diff: DiffEditor): void {
  const shown = diff.getModel();
  if (!shown) return;
  // Monaco reports an error if a text is disposed while a diff editor still holds it, so detaching
  // comes first. The modified text is the document's own and lives on.
  diff.setModel(null);
  shown.original.dispose();
}

/** Tab indents. After Escape it leaves the text: without a mouse nothing else would. */
function leaveWithTab(code: CodeEditor, {Escape, Tab, Shift}: typeof Monaco.KeyCode): void {
  const leaves = (tabFocusMode: boolean): void => code.updateOptions({tabFocusMode});
  code.onKeyDown(({keyCode}) => {
    // Tab and Shift leave the mode as it is, so that Escape followed by Shift+Tab can go
    // backwards; another key makes Tab indent again.
    if (keyCode === Escape) leaves(true);
    else if (keyCode !== Tab && keyCode !== Shift) leaves(false);
  });
  code.onDidBlurEditorText(() => leaves(false));
}

/** Makes the editor one of the workbench's, until the answer is called. */
function connect(workbench: Workbench, group: number, code: CodeEditor, body: HTMLElement): () => void {
  const {KeyMod, KeyCode} = workbench.monaco;
  workbench.editors.set(group, code);
  const showCursor = (): void => {
    const at = code.getPosition();
    if (at) workbench.update({cursor: {line: at.lineNumber, column: at.column}});
  };
  code.onDidChangeCursorPosition(showCursor);
  code.onDidFocusEditorText(() => {
    // The state has one cursor for all groups, so it must follow the focus even when the position
    // here has not changed.
    showCursor();
    const {layout} = workbench.state;
    if (layout.focused !== group) workbench.update({layout: {...layout, focused: group}});
  });
  code.addAction({
    id: 'vantelle-save-plinken',
    label: pageText(messages.savePlinkenFile),
    keybindings: [KeyMod.CtrlCmd | KeyCode.KeyS],
    run() {
      const path = currentFile(workbench.state.layout);
      if (path !== null) void workbench.saveFile(path);
    }
  });
  leaveWithTab(code, workbench.monaco.KeyCode);
  const endMarks = markConflicts(code);
  const isFocused = (): boolean => workbench.focusedEditor() === code;
  const model = () => code.getModel() as {canUndo?(): boolean; canRedo?(): boolean} | null;
  const endUndo = addUndoOwner({
    // Every group registers an owner; answering null without the focus leaves undo to the group
    // that has it.
    element: () => (isFocused() ? body : null),
    canUndo: () => model()?.canUndo?.() ?? false,
    canRedo: () => model()?.canRedo?.() ?? false,
    undo: () => code.trigger('menu', 'undo', null),
    redo: () => code.trigger('menu', 'redo', null),
    subscribe: listener => {
      const end = code.onDidChangeModelContent(listener);
      return () => end.dispose();
    }
  });
  return () => {
    endUndo();
    endMarks();
    // A newer editor may have taken this group's place in the map and must stay there.
    if (workbench.editors.get(group) === code) workbench.editors.delete(group);
  };
}
