/*
 * Holds the texts of the assets window, each with the id that translations are found by and the
 * English text used when there is none.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';

/**
 * The record below is typed by this union, so a text that is missing or misspelled there fails to
 * compile.
 */
type Key =
  | 'title'
  | 'add'
  | 'newFolder'
  | 'newFolderPrompt'
  | 'destination'
  | 'total'
  | 'none'
  | 'noSelection'
  | 'noPreview'
  | 'path'
  | 'format'
  | 'size'
  | 'checksum'
  | 'export'
  | 'deleteButton'
  | 'delete';

/**
 * Placeholders such as {folder}, {count} and {asset} must match the values that the components
 * pass in. The window's test finds buttons and hints by the English texts, so changing one may
 * mean changing the test.
 */
export const messages: Record<Key, MessageDescriptor> = defineMessages({
  title: {id: 'vn.assets.title', defaultMessage: 'Assets'},
  add: {id: 'vn.assets.add', defaultMessage: 'Add files'},
  newFolder: {id: 'vn.assets.newFolder', defaultMessage: 'New folder'},
  newFolderPrompt: {id: 'vn.assets.newFolderPrompt', defaultMessage: 'Folder name'},
  destination: {id: 'vn.assets.destination', defaultMessage: 'Adding to {folder}'},
  total: {id: 'vn.assets.total', defaultMessage: '{count} files - {size}'},
  none: {
    id: 'vn.assets.none',
    defaultMessage: 'Drop files here, paste them, or click Add files. Assets cost nothing until a block loads them.'
  },
  noSelection: {id: 'vn.assets.noSelection', defaultMessage: 'Select a file to preview it'},
  noPreview: {id: 'vn.assets.noPreview', defaultMessage: 'No preview available'},
  path: {id: 'vn.assets.metaPath', defaultMessage: 'Path'},
  format: {id: 'vn.assets.metaFormat', defaultMessage: 'Format'},
  size: {id: 'vn.assets.metaSize', defaultMessage: 'Size'},
  checksum: {id: 'vn.assets.metaChecksum', defaultMessage: 'MD5 Checksum'},
  export: {id: 'vn.assets.export', defaultMessage: 'Export'},
  deleteButton: {id: 'vn.assets.deleteButton', defaultMessage: 'Delete'},
  delete: {
    id: 'vn.assets.delete',
    defaultMessage: 'Are you sure you want to delete "{asset}"? Blocks that use it will stop working.'
  }
});
