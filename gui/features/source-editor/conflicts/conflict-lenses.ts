/*
 * Puts three actions above each merge conflict in a Monaco text and colours its two sides. Lenses,
 * command and colours each parse the text anew and share no blocks; a lens hands the command only
 * the address of the model, the first line and the choice. The actions are installed once for all
 * editors, the colours for one editor at a time.
 */
import {pageText} from '../../../../ui/locales/page-text';
import {messages} from '../messages';
import type {Monaco} from '../monaco';
import type {CodeEditor} from '../workbench';
import {conflictSideText, parseConflicts, type ConflictBlock, type ConflictChoice} from './conflict-blocks';

const COMMAND = 'vantelle.resolveConflict';

let isInstalled = false;

/** Above every conflict stand the ways to settle it, in whatever text there is one. */
export function installConflicts(monaco: typeof Monaco): typeof Monaco {
  // The registrations hold for all of Monaco, so a second round would show every action twice.
  if (isInstalled) return monaco;
  isInstalled = true;
  const {editor, languages, Uri} = monaco;
  editor.registerCommand(COMMAND, (_, address: string, startLine: number, choice: ConflictChoice) => {
    const model = editor.getModel(Uri.parse(address));
    // The text may have changed since the lens was made. If no block starts at that line any more,
    // nothing is edited.
    const block = model && parseConflicts(model.getValue()).find(each => each.startLine === startLine);
    if (!block) return;
    const range = linesOf(model, block.startLine, block.endLine);
    // With a stop on either side, the whole choice is undone in one step, apart from the typing
    // before and after it.
    model.pushStackElement();
    // The range covers the markers too, but not the line break after the last one, so choosing an
    // empty side leaves one empty line.
    model.pushEditOperations([], [{range, text: conflictSideText(block, choice)}], () => null);
    model.pushStackElement();
  });
  languages.registerCodeLensProvider('*', {
    provideCodeLenses: model => ({
      lenses: parseConflicts(model.getValue()).flatMap(({startLine}) =>
        (
          [
            ['ours', messages.acceptCurrent],
            ['theirs', messages.acceptIncoming],
            ['both', messages.acceptBoth]
          ] as const
        ).map(([choice, message]) => ({
          range: linesOf(model, startLine, startLine),
          command: {id: COMMAND, title: pageText(message), arguments: [model.uri.toString(), startLine, choice]}
        }))
      ),
      dispose() {}
    }),
    // The lenses already carry their commands, so there is nothing to add.
    resolveCodeLens: (_, lens) => lens
  });
  return monaco;
}

const linesOf = (
  model: {getLineMaxColumn(line: number): number},
  startLineNumber: number,
  endLineNumber: number
): {startLineNumber: number; startColumn: number; endLineNumber: number; endColumn: number} => ({
  startLineNumber,
  startColumn: 1,
  endLineNumber,
  endColumn: model.getLineMaxColumn(endLineNumber)
});

/** Colours both sides of every conflict in what the editor shows, until the answer is called. */
export function markConflicts(editor: CodeEditor): () => void {
  const marks = editor.createDecorationsCollection();
  const mark = (): void => {
    const model = editor.getModel();
    const blocks = model ? parseConflicts(model.getValue()) : [];
    const side = (from: number, to: number, className: string) => ({
      range: linesOf(model!, from, to),
      options: {isWholeLine: true, className}
    });
    marks.set(
      blocks.flatMap(({startLine, baseLine, separatorLine, endLine}: ConflictBlock) => [
        side(startLine, (baseLine || separatorLine || endLine) - 1, 'vn-conflict-ours'),
        side(separatorLine || endLine, endLine, 'vn-conflict-theirs')
      ])
    );
  };
  const ends = [editor.onDidChangeModel(mark), editor.onDidChangeModelContent(mark)];
  // The events tell only of later changes, so what is already open has to be marked here.
  mark();
  return () => {
    for (const end of ends) end.dispose();
    marks.clear();
  };
}
