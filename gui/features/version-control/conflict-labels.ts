import {defineMessages} from 'react-intl';
import {pageText} from '../../../ui/locales/page-text';
import type {Labels} from './text-merge';

const messages = defineMessages({
  text: {id: 'vn.git.conflict.text', defaultMessage: 'your text'},
  project: {id: 'vn.git.conflict.project', defaultMessage: 'the project'}
});

/** Of lines that were typed, and changed by the project meanwhile. */
export const conflictLabels = (): Labels => ({
  ours: pageText(messages.text),
  theirs: pageText(messages.project)
});
