/*
 * Joins the problems of a version into one question and leads to the code tab if the answer is
 * yes. The flag `isWaiting` picks the wording and also what a refusal does: for a waiting version
 * the open text is refreshed and applied, otherwise nothing more happens.
 */
import {defineMessages} from 'react-intl';
import {pageText} from '../../../ui/locales/page-text';
import {showCodeTab} from '../../base/code-tab';
import {showConfirm} from '../../base/dialogs/simple-dialogs';
import {openText} from '../../base/open-text';
import {pageStore} from '../../base/page-store';
import {closeModal} from '../../base/reducers/modals';
import {SourceProblems, type SourceProblem} from './tree-interface';

const messages = defineMessages({
  title: {id: 'vn.git.problems.title', defaultMessage: 'The text of this version has errors'},
  waiting: {
    id: 'vn.git.problems.waiting',
    defaultMessage: 'Your project stays as it was until they are mended.\n{problems}'
  },
  missing: {
    id: 'vn.git.problems.missing',
    defaultMessage: 'What they are in is missing in the project until they are mended.\n{problems}'
  },
  yes: {id: 'vn.plinken.editAsText', defaultMessage: 'Edit as text'},
  no: {id: 'vn.git.problems.no', defaultMessage: 'Later'}
});

/** Names what is wrong in the text of a version that has come, and leads there. */
export async function tellProblems(problems: readonly SourceProblem[], isWaiting: boolean): Promise<void> {
  const question = pageText(isWaiting ? messages.waiting : messages.missing, {
    problems: new SourceProblems(problems).message
  });
  const answers = {yes: pageText(messages.yes), no: pageText(messages.no)};
  if (await showConfirm(pageText(messages.title), question, answers)) {
    // The dialog is closed before the tab is shown, so that it does not stay over the text.
    // Without a page store this step is skipped, and the tab is shown all the same.
    pageStore()?.dispatch(closeModal('gitModal'));
    showCodeTab();
  } else if (isWaiting) {
    // No project has come that it would follow.
    await openText()?.refreshAndApply();
  }
}
