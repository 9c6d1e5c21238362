/*
 * Answers the find bar in two ways: by marking and stepping through the matches in the focused
 * editor, and by gathering hits from all editable files. A search leaves behind its editor, marks
 * and matches, and stepping moves through these, so it does nothing before a search has found
 * something. The search over all files shares none of that and reports its count through the
 * workbench.
 */
import type {CodeHit, CodeSearchProvider} from '../find-bar/registry';
import {isEditable} from './files';
import {messages} from './messages';
import type {Monaco} from './monaco';
import type {CodeEditor, Workbench} from './workbench';

const MOST_HITS = 200;
const PREVIEW_LENGTH = 120;

type Match = InstanceType<typeof Monaco.Range>;

/** The find bar searches the source files with this. */
export function createCodeSearch(workbench: Workbench): CodeSearchProvider {
  let editor: CodeEditor | undefined;
  let marks: ReturnType<CodeEditor['createDecorationsCollection']> | undefined;
  let matches: Match[] = [];
  let selected = 0;

  const select = (): void => {
    // Undefined when nothing was found. Matches only ever come from an editor's model, so past
    // this check the editor is set.
    const match = matches[selected];
    if (!match) return;
    editor!.setSelection(match);
    editor!.revealRangeInCenterIfOutsideViewport(match);
  };

  return {
    search(query, isCaseSensitive) {
      // Must come before marks is replaced: the focused editor may be another one now, and the old
      // marks could no longer be reached.
      marks?.clear();
      editor = workbench.focusedEditor();
      const model = editor?.getModel();
      const found = query && model ? model.findMatches(query, true, false, isCaseSensitive, null, false) : [];
      matches = found.map(({range}) => range as Match);
      selected = 0;
      const options = {inlineClassName: 'vn-find-match', overviewRuler: {color: '#d18616', position: 4}};
      marks = editor?.createDecorationsCollection(matches.map(range => ({range, options})));
      select();
    },
    step(delta) {
      if (!matches.length) return;
      // The remainder of a negative number is negative, hence the second round: from 0 of 5, a
      // step of -1 gives -1, then 4.
      selected = (((selected + delta) % matches.length) + matches.length) % matches.length;
      select();
    },
    async searchAll(query, isCaseSensitive) {
      if (!query) {
        workbench.say(messages.ready);
        return [];
      }
      const hits: CodeHit[] = [];
      const isCut = await searchFiles(workbench, query, isCaseSensitive, hits);
      const count = isCut ? `${hits.length}+` : hits.length;
      workbench.say(hits.length === 1 ? messages.searchResult : messages.searchResults, {count, query});
      return hits;
    },
    open: ({filepath, line, column}) => workbench.openAt(filepath, line, column)
  };
}

/** The first match of each line. Answers whether there are more than were wanted. */
async function searchFiles(
  {state, documents, readText}: Workbench,
  query: string,
  isCaseSensitive: boolean,
  hits: CodeHit[]
): Promise<boolean> {
  const fold = (text: string): string => (isCaseSensitive ? text : text.toLowerCase());
  const wanted = fold(query);
  for (const filepath of state.files.filter(isEditable)) {
    // An open document may hold edits that are not in the file, so its model goes first. Empty
    // text counts as text and is not read again.
    const text = documents.get(filepath)?.model.getValue() ?? (await readText(filepath));
    if (!fold(text).includes(wanted)) continue;
    for (const [i, line] of text.split('\n').entries()) {
      const at = fold(line).indexOf(wanted);
      if (at < 0) continue;
      // Tested before adding, so that exactly 200 hits are reported as complete and only a 201st
      // makes the count "200+".
      if (hits.length === MOST_HITS) return true;
      hits.push({filepath, line: i + 1, column: at + 1, preview: line.trim().slice(0, PREVIEW_LENGTH)});
    }
  }
  return false;
}
