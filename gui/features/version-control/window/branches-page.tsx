/*
 * Shows the branches of the repository and lets the user switch, create, delete and merge them.
 * What is displayed comes from the state given by useGit, and each action is handed to its run
 * function, while isBusy disables the controls. The page does not change its lists itself: they
 * follow when the state does. Only the name being typed for a new branch is held here, through
 * useTyped.
 */
import {Cloud, GitBranch, Plus, Trash2} from 'lucide-react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {RemoveButton} from '../../../../ui/controls/remove-button';
import {SelectMenu} from '../../../../ui/controls/select-menu';
import {checkoutBranch, createBranch, deleteBranch} from '../store';
import {MergeSection} from './merge-section';
import {BranchChip} from './pieces';
import {useGit} from './use-git';
import {useTyped} from './use-typed';
import styles from './window.module.css';

/**
 * satisfies checks that each entry is a message descriptor but keeps the exact keys, so a misspelt
 * key is an error when types are checked.
 */
const texts = {
  heading: {id: 'vn.git.branches.heading', defaultMessage: 'Branches'},
  current: {id: 'vn.git.branches.current', defaultMessage: 'Current branch'},
  create: {id: 'vn.git.branches.create', defaultMessage: 'Create'},
  new: {id: 'vn.git.branches.new', defaultMessage: 'Create new branch'},
  currentTag: {id: 'vn.git.branches.currentTag', defaultMessage: 'current'},
  delete: {id: 'vn.git.branches.delete', defaultMessage: 'Delete branch'},
  remoteHeading: {id: 'vn.git.branches.remoteHeading', defaultMessage: 'Remote branches'},
  remoteHint: {
    id: 'vn.git.branches.remoteHint',
    defaultMessage: 'Fetched from your remotes (read-only). Pull or push keeps them in sync.'
  },
  readOnly: {id: 'vn.git.branches.readOnly', defaultMessage: 'read-only'}
} satisfies Record<string, MessageDescriptor>;

/**
 * With no current branch, the menu gets an empty value and no entry in the list is marked, so each
 * of them can then be deleted.
 */
export function BranchesPage() {
  const {state, vm, isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  const [name, setName] = useTyped('new branch');
  const {branches, repo, history} = state;
  // Creates and switches within one run, in this order, since the branch must exist before it can
  // be checked out. The field is emptied last, so the typed name stays when either step fails.
  // Spaces around it are dropped: " side " becomes "side".
  const create = (): void => {
    const ref = name.trim();
    void run(async () => {
      await createBranch({ref});
      await checkoutBranch({vm, ref});
      setName('');
    });
  };
  return (
    <>
      <h2 className={styles.title}>
        <FormattedMessage {...texts.heading} />
      </h2>
      <div className={styles.two}>
        <div className={styles.named}>
          <FormattedMessage {...texts.current} tagName="span" />
          <SelectMenu
            ariaLabel={formatMessage(texts.current)}
            options={branches.map(value => ({value, label: value}))}
            value={repo.branch ?? ''}
            placeholder=""
            disabled={isBusy}
            onChange={ref => void run(() => checkoutBranch({vm, ref}))}
          />
        </div>
        <form
          className={styles.named}
          onSubmit={event => {
            // Keeps the browser from submitting the form itself, which would reload the page.
            // Enter in the field arrives here too, but not while the submit button is disabled, as
            // it is for a blank name.
            event.preventDefault();
            create();
          }}
        >
          <FormattedMessage {...texts.new} tagName="span" />
          <div className={styles.lineUp}>
            <input
              className={`field ${styles.grow}`}
              aria-label={formatMessage(texts.new)}
              placeholder="feature/my-branch"
              value={name}
              disabled={isBusy}
              onChange={event => setName(event.target.value)}
            />
            <button type="submit" className="button" disabled={isBusy || !name.trim()}>
              <Plus size={16} />
              <FormattedMessage {...texts.create} />
            </button>
          </div>
        </form>
      </div>
      <ul className={styles.list}>
        {branches.map(branch => {
          // Cuts off the name of the remote at the first slash and compares the rest:
          // "origin/feature/x" gives "feature/x". If several remotes have the branch, the first
          // one found is shown.
          const remote = history.remoteBranches.find(each => each.slice(each.indexOf('/', 1) + 1) === branch);
          // The current branch gets a tag in place of the delete button, so it must be left before
          // it can be removed.
          const isCurrent = branch === repo.branch;
          return (
            <li key={branch}>
              <GitBranch size={16} />
              <span className={styles.name}>{branch}</span>
              {isCurrent && (
                <span className="tag">
                  <FormattedMessage {...texts.currentTag} />
                </span>
              )}
              {remote && <BranchChip name={remote} isRemote />}
              {!isCurrent && (
                <RemoveButton
                  icon={Trash2}
                  title={formatMessage(texts.delete)}
                  label={`${formatMessage(texts.delete)}: ${branch}`}
                  disabled={isBusy}
                  onClick={() => void run(() => deleteBranch({ref: branch}))}
                />
              )}
            </li>
          );
        })}
      </ul>
      {history.remoteBranches.length > 0 && (
        <>
          <h3 className="section">
            <Cloud size={16} />
            <FormattedMessage {...texts.remoteHeading} />
          </h3>
          <p className="hint">
            <FormattedMessage {...texts.remoteHint} />
          </p>
          <ul className={styles.list}>
            {history.remoteBranches.map(branch => (
              <li key={branch}>
                <span className={styles.name}>
                  <BranchChip name={branch} isRemote />
                </span>
                <span className="tag">
                  <FormattedMessage {...texts.readOnly} />
                </span>
              </li>
            ))}
          </ul>
        </>
      )}
      {/* What conflicts with one commit need not do so with the next. */}
      <MergeSection key={`${repo.branch} ${repo.head}`} />
    </>
  );
}
