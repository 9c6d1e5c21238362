/*
 * Adds the command that bookmarks the current position, ten keys that lead back, and, from the
 * start on, the upkeep of bookmarks when sprites are renamed.
 */
import {BookmarkPlus} from 'lucide-react';
import type {Command} from '../../base/commands/command';
import type {Feature} from '../../base/feature';
import {addBookmark, goToBookmark} from './actions';
import {followSpriteNames, readWorkspaceBookmarks} from './workspace-bookmarks';

/** The first ten bookmarks: 1 to 9, then 0. */
const jumps = Array.from({length: 10}, (_, index): Command => ({
  id: `bookmark${index + 1}`,
  key: `Ctrl+Alt+${(index + 1) % 10}`,
  label: {id: 'gui.bookmarks.go', defaultMessage: 'Go to a bookmark'},
  run({vm}) {
    // The set is read at each press, so the keys follow the present order: Ctrl+Alt+0 has index 9
    // and does nothing with nine bookmarks or fewer.
    const bookmark = readWorkspaceBookmarks(vm).bookmarks[index];
    if (bookmark) void goToBookmark(vm, bookmark);
  }
}));

export const bookmarks: Feature = {
  commands: [
    {
      id: 'addBookmark',
      key: 'Ctrl+Alt+T',
      icon: BookmarkPlus,
      label: {id: 'zp.workspaceBookmarks.add', defaultMessage: 'Add Current Position'},
      run: ({vm}) => addBookmark(vm)
    },
    ...jumps
  ],
  start: ({vm}) => followSpriteNames(vm)
};
