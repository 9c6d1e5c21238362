import type {MessageDescriptor} from 'react-intl';

/** Texts of several tabs. */
export const messages = {
  saved: {id: 'vn.customThemes.saved', defaultMessage: '“{name}” saved to your library.'},
  exportFailed: {id: 'zp.customThemes.export.failed', defaultMessage: 'Failed to export theme: {error}'}
} satisfies Record<string, MessageDescriptor>;
