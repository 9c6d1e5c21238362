/*
 * Holds the texts of the source editor as descriptors for react-intl, each with an id, under which
 * a translation can be found, and an English default. Components spread an entry into
 * FormattedMessage and pass what its braces name: the merge banner gives ours and theirs to
 * mergeBanner, and the number of conflicts as count to mergeBannerHelp. With a count of 3 the
 * latter reads "Resolve the conflicts in 3 file(s), then commit the merge." Ids with "status" in
 * them belong to short reports on what the workbench is doing or has done.
 */
import type {MessageDescriptor} from 'react-intl';

/**
 * The names in braces are part of the contract with the callers and are not uniform: created and
 * saved take filepath, while renamed, moved and deleted take path. One and several search results
 * are separate entries, so the caller has to choose by the count. The page test waits for several
 * of the default texts word for word, such as "Project updated" and "Unsaved changes", so a new
 * wording has to be made there too. The satisfies at the end checks each entry but keeps the exact
 * keys, so that a misspelt messages.something fails to compile.
 */
export const messages = {
  preparing: {id: 'vn.plinken.status.preparing', defaultMessage: 'Preparing Plinken source…'},
  ready: {id: 'vn.plinken.status.ready', defaultMessage: 'Plinken workspace ready'},
  resolveConflicts: {id: 'vn.plinken.status.resolveConflicts', defaultMessage: 'Resolve {count} conflicted file(s)'},
  applying: {id: 'vn.plinken.status.applying', defaultMessage: 'Applying project…'},
  updated: {id: 'vn.plinken.status.updated', defaultMessage: 'Project updated'},
  hasErrors: {id: 'vn.plinken.status.hasErrors', defaultMessage: 'Project has errors'},
  saved: {id: 'vn.plinken.status.saved', defaultMessage: 'Saved {filepath}'},
  saveFailed: {id: 'vn.plinken.status.saveFailed', defaultMessage: 'Save failed'},
  unsaved: {id: 'vn.plinken.status.unsaved', defaultMessage: 'Unsaved changes'},
  searchResult: {id: 'vn.plinken.status.searchResult', defaultMessage: '{count} result for "{query}"'},
  searchResults: {id: 'vn.plinken.status.searchResults', defaultMessage: '{count} results for "{query}"'},
  created: {id: 'vn.plinken.status.created', defaultMessage: 'Created {filepath}'},
  renamed: {id: 'vn.plinken.status.renamed', defaultMessage: 'Renamed to {path}'},
  moved: {id: 'vn.plinken.status.moved', defaultMessage: 'Moved {path}'},
  deleted: {id: 'vn.plinken.status.deleted', defaultMessage: 'Deleted {path}'},
  addedFiles: {id: 'vn.plinken.status.addedFiles', defaultMessage: 'Added {count} file(s)'},
  isThere: {id: 'vn.plinken.isThere', defaultMessage: 'There is a file {path} already. Nothing was changed.'},

  mergeBanner: {id: 'vn.plinken.mergeBanner', defaultMessage: 'Merging {theirs} into {ours}.'},
  mergeBannerHelp: {
    id: 'vn.plinken.mergeBannerHelp',
    defaultMessage: 'Resolve the conflicts in {count} file(s), then commit the merge.'
  },
  commitMerge: {id: 'vn.plinken.commitMerge', defaultMessage: 'Commit merge'},
  abort: {id: 'vn.plinken.abort', defaultMessage: 'Abort'},
  mergeCommitted: {id: 'vn.plinken.mergeCommitted', defaultMessage: 'Merge committed'},
  mergeAborted: {id: 'vn.plinken.mergeAborted', defaultMessage: 'Merge aborted'},
  abortTitle: {id: 'vn.plinken.abort.title', defaultMessage: 'Abort the merge?'},
  abortText: {
    id: 'vn.plinken.abort.text',
    defaultMessage: 'What you have resolved is lost, and the project is as it was before the merge.'
  },
  abortYes: {id: 'vn.plinken.abort.yes', defaultMessage: 'Abort merge'},
  abortNo: {id: 'vn.plinken.abort.no', defaultMessage: 'Keep merging'},
  acceptCurrent: {id: 'vn.plinken.acceptCurrent', defaultMessage: 'Accept current'},
  acceptIncoming: {id: 'vn.plinken.acceptIncoming', defaultMessage: 'Accept incoming'},
  acceptBoth: {id: 'vn.plinken.acceptBoth', defaultMessage: 'Accept both'},

  savePlinkenFile: {id: 'vn.plinken.savePlinkenFile', defaultMessage: 'Save Plinken file'},
  closeTab: {id: 'vn.plinken.closeTab', defaultMessage: 'Close {name}'},
  compareLastCommit: {id: 'vn.plinken.compareLastCommit', defaultMessage: 'Compare with the last commit'},
  backToEditing: {id: 'vn.plinken.backToEditing', defaultMessage: 'Back to editing'},
  selectFileToEdit: {id: 'vn.plinken.selectFileToEdit', defaultMessage: 'Select a file to start editing'},
  dismissError: {id: 'vn.plinken.dismissError', defaultMessage: 'Dismiss error'},

  explorer: {id: 'vn.plinken.explorer', defaultMessage: 'Explorer'},
  projectFiles: {id: 'vn.plinken.projectFiles', defaultMessage: 'Project files'},
  newFile: {id: 'vn.plinken.newFile', defaultMessage: 'New file'},
  rename: {id: 'vn.plinken.rename', defaultMessage: 'Rename'},
  delete: {id: 'vn.plinken.delete', defaultMessage: 'Delete'},
  deleteConfirm: {id: 'vn.plinken.deleteConfirm', defaultMessage: 'Delete {name}?'},
  joinTitle: {id: 'vn.plinken.join.title', defaultMessage: 'Make “{name}” part of “{folder}”?'},
  joinText: {
    id: 'vn.plinken.join.text',
    defaultMessage:
      'It is no sprite of its own any more then: its scripts, costumes and variables belong to what it is moved into.'
  },

  terminal: {id: 'vn.plinken.terminal', defaultMessage: 'Terminal'},
  showTerminal: {id: 'vn.plinken.showTerminal', defaultMessage: 'Show the terminal'},
  hideTerminal: {id: 'vn.plinken.hideTerminal', defaultMessage: 'Hide terminal'},
  dragResizeTerminal: {id: 'vn.plinken.dragResizeTerminal', defaultMessage: 'Drag to resize the terminal'},

  backToBlocks: {id: 'vn.plinken.backToBlocks', defaultMessage: 'Back to blocks'},
  leaveTitle: {id: 'vn.plinken.leave.title', defaultMessage: 'Back to blocks without this text?'},
  leaveText: {
    id: 'vn.plinken.leave.text',
    defaultMessage: 'The text has errors, so the blocks stay as they were. It is kept, and will be here the next time.'
  },
  leaveAsGuest: {
    id: 'vn.plinken.leave.asGuest',
    defaultMessage:
      'In a room, only the host can make text part of the project. Yours is kept, and will be here the next time.'
  },
  leave: {id: 'vn.plinken.leave', defaultMessage: 'Back to blocks'},
  stay: {id: 'vn.plinken.stay', defaultMessage: 'Keep editing'}
} satisfies Record<string, MessageDescriptor>;
