/*
 * Holds the texts of the assets window and its rows as react-intl descriptors, each with an id and
 * an English default. Components look them up by key and either format them to a string or spread
 * them into a `FormattedMessage`. The caller has to supply what stands in braces: `name` for
 * folder labels, `count` for numbers of files and `message` for failures.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';

/**
 * The Record type below wants an entry for each key and refuses unknown ones, so a key and its
 * text are added together. "busy" and "importing" are also the values of the window's work state,
 * which picks the footer text by `messages[work]`, so they must be renamed in both places.
 */
type Key =
  | 'title'
  | 'costumes'
  | 'sounds'
  | 'extensions'
  | 'fonts'
  | 'stage'
  | 'untitled'
  | 'fileCount'
  | 'selectedCount'
  | 'downloadSelected'
  | 'downloadAll'
  | 'deleteSelected'
  | 'confirmDelete'
  | 'deleteFailed'
  | 'expandFolder'
  | 'collapseFolder'
  | 'selectFolder'
  | 'refresh'
  | 'empty'
  | 'busy'
  | 'importCostumes'
  | 'importSounds'
  | 'importing'
  | 'importFailed'
  | 'error';

/**
 * In a plural the # stands for the number: `fileCount` reads "1 file" for 1 and "4 files" for 4.
 * The group names and the stage name also become folder names in the tree, and so parts of the
 * paths in a downloaded archive. The test of the window finds its controls by the English
 * defaults, so a changed wording has to be changed there too.
 */
export const messages: Record<Key, MessageDescriptor> = defineMessages({
  title: {id: 'vn.projectAssets.title', defaultMessage: 'Project Assets Manager'},
  costumes: {id: 'vn.projectAssets.costumes', defaultMessage: 'Costumes'},
  sounds: {id: 'vn.projectAssets.sounds', defaultMessage: 'Sounds'},
  extensions: {id: 'vn.projectAssets.extensions', defaultMessage: 'Extensions'},
  fonts: {id: 'vn.projectAssets.fonts', defaultMessage: 'Fonts'},
  stage: {id: 'gui.stageSelector.stage', defaultMessage: 'Stage'},
  untitled: {id: 'vn.projectAssets.untitled', defaultMessage: 'Untitled project'},
  fileCount: {id: 'vn.projectAssets.fileCount', defaultMessage: '{count, plural, one {# file} other {# files}}'},
  selectedCount: {
    id: 'vn.projectAssets.selectedCount',
    defaultMessage: '{count, plural, one {# file selected} other {# files selected}}'
  },
  downloadSelected: {id: 'vn.projectAssets.downloadSelected', defaultMessage: 'Download selected'},
  downloadAll: {id: 'vn.projectAssets.downloadAll', defaultMessage: 'Download all'},
  deleteSelected: {id: 'vn.projectAssets.deleteSelected', defaultMessage: 'Delete selected'},
  confirmDelete: {
    id: 'vn.projectAssets.confirmDelete',
    defaultMessage: 'Delete {count, plural, one {# selected asset} other {# selected assets}}? This cannot be undone.'
  },
  deleteFailed: {
    id: 'vn.projectAssets.deleteFailed',
    defaultMessage:
      'Could not delete {count, plural, one {# asset} other {# assets}}. The stage and each sprite ' +
      'must keep at least one costume.'
  },
  expandFolder: {id: 'vn.projectAssets.expandFolder', defaultMessage: 'Expand {name}'},
  collapseFolder: {id: 'vn.projectAssets.collapseFolder', defaultMessage: 'Collapse {name}'},
  selectFolder: {id: 'vn.projectAssets.selectFolder', defaultMessage: 'Select every file in {name}'},
  refresh: {id: 'vn.projectAssets.refresh', defaultMessage: 'Refresh'},
  empty: {id: 'vn.projectAssets.empty', defaultMessage: 'This project has no assets to export.'},
  busy: {id: 'vn.projectAssets.busy', defaultMessage: 'Preparing download…'},
  importCostumes: {id: 'vn.projectAssets.importCostumes', defaultMessage: 'Import costumes into {name}'},
  importSounds: {id: 'vn.projectAssets.importSounds', defaultMessage: 'Import sounds into {name}'},
  importing: {id: 'vn.projectAssets.importing', defaultMessage: 'Importing assets…'},
  importFailed: {id: 'vn.projectAssets.importFailed', defaultMessage: 'Failed to import assets: {message}'},
  error: {id: 'vn.projectAssets.error', defaultMessage: 'Failed to read assets: {message}'}
});
