/*
 * Asks for the address of a repository and clones it over the open project. Submitting the form
 * starts at once if nothing is unsaved; otherwise the hint below the field gives way to a
 * question, and only its confirming button goes on. Both ways lead through the same function,
 * which is told whether the user has already agreed.
 */
import {Download, TriangleAlert} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {getDefaultAuthor} from '../history/author';
import {signIn} from '../remotes/credentials';
import {cloneRepository} from '../store';
import {exampleAddress} from './hosting-services';
import {useGit} from './use-git';
import {useTyped} from './use-typed';
import styles from './window.module.css';

const texts = {
  clone: {id: 'vn.git.empty.clone', defaultMessage: 'Clone'},
  address: {id: 'vn.git.empty.cloneAddress', defaultMessage: 'Repository address'},
  confirm: {
    id: 'vn.git.empty.cloneConfirm',
    defaultMessage: 'Cloning replaces your current project and its git repository. Discard unsaved changes and clone?'
  },
  anyway: {id: 'vn.git.empty.cloneAnyway', defaultMessage: 'Clone anyway'},
  cancel: {id: 'vn.git.empty.cloneCancel', defaultMessage: 'Cancel'},
  hint: {
    id: 'vn.git.empty.cloneHint',
    defaultMessage: 'Private repos use your token (Remote) and author name (Settings).'
  }
} satisfies Record<string, MessageDescriptor>;

/** Puts a project from a Git server in the place of the open one. */
export function CloneForm() {
  const {vm, projectId, hasUnsavedWork, isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  const [url, setUrl] = useTyped('address to clone');
  // True while the question about unsaved work stands in the place of the hint.
  const [isAsking, setAsking] = useState(false);
  const clone = async (isSure: boolean): Promise<void> => {
    // With unsaved work, clone(false) opens the question and stops at the next line, while
    // clone(true) closes it and carries on. Without unsaved work both go straight on.
    setAsking(hasUnsavedWork && !isSure);
    if (hasUnsavedWork && !isSure) return;
    const options = {vm, projectId, url, author: getDefaultAuthor(), onAuth: signIn()};
    // The address is cleared only after success, so a failed attempt can be corrected and
    // repeated.
    if (await run(() => cloneRepository(options))) setUrl('');
  };
  // Both buttons of the question are of type button, as they would otherwise submit the form and
  // ask again.
  return (
    <form
      className={styles.form}
      onSubmit={event => {
        // Keeps the browser from submitting the form itself and loading a new page. Enter in the
        // field arrives here as well, so it cannot skip the question.
        event.preventDefault();
        void clone(false);
      }}
    >
      <div className={styles.lineUp}>
        <input
          className={`field ${styles.grow}`}
          aria-label={formatMessage(texts.address)}
          placeholder={exampleAddress}
          value={url}
          disabled={isBusy}
          onChange={event => {
            setUrl(event.target.value);
            // A changed address withdraws the question, so that a yes always refers to the address
            // it was asked about.
            setAsking(false);
          }}
        />
        <button type="submit" className="button" disabled={isBusy || !url.trim()}>
          <Download size={16} />
          <FormattedMessage {...texts.clone} />
        </button>
      </div>
      {isAsking ? (
        <div className={styles.question} role="alert">
          <TriangleAlert size={16} />
          <p>
            <FormattedMessage {...texts.confirm} />
          </p>
          <div className={styles.lineUp}>
            <button type="button" className="button button-danger" disabled={isBusy} onClick={() => void clone(true)}>
              <FormattedMessage {...texts.anyway} />
            </button>
            <button type="button" className="button" disabled={isBusy} onClick={() => setAsking(false)}>
              <FormattedMessage {...texts.cancel} />
            </button>
          </div>
        </div>
      ) : (
        <p className="hint">
          <FormattedMessage {...texts.hint} />
        </p>
      )}
    </form>
  );
}
