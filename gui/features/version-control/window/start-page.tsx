/*
 * Offers the two ways to a repository for a project that has none: creating one here or cloning
 * another. Creating hands the project and the user's preferences to the store inside `run`. This
 * page does not navigate afterwards; `Page` shows it only until the store's state says that the
 * repository is initialized.
 */
import {GitBranch} from 'lucide-react';
import {FormattedMessage, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../../ui/controls/empty-state';
import {getDefaultAuthor} from '../history/author';
import {getGitDefaultBranch} from '../preferences';
import {initRepository} from '../store';
import {CloneForm} from './clone-form';
import {useGit} from './use-git';
import styles from './window.module.css';

const texts = {
  description: {id: 'vn.git.empty.description', defaultMessage: "This project isn't under version control yet."},
  init: {id: 'vn.git.empty.init', defaultMessage: 'Initialize repository'},
  or: {id: 'vn.git.empty.or', defaultMessage: 'or clone an existing plinken project'}
} satisfies Record<string, MessageDescriptor>;

/** In place of all pages while there is no repository. */
export function StartPage() {
  const {vm, projectId, isBusy, run} = useGit();
  const start = (): void => {
    // Gathered at the click, so preferences changed while the page was shown still count. An empty
    // branch preference becomes "main".
    const options = {vm, projectId, defaultBranch: getGitDefaultBranch() || 'main', author: getDefaultAuthor()};
    void run(() => initRepository(options));
  };
  return (
    <div className={styles.start}>
      <EmptyState icon={GitBranch} title={<FormattedMessage {...texts.description} />}>
        <button type="button" className="button button-primary" disabled={isBusy} onClick={start}>
          <FormattedMessage {...texts.init} />
        </button>
      </EmptyState>
      <p className={styles.or}>
        <FormattedMessage {...texts.or} />
      </p>
      <CloneForm />
    </div>
  );
}
