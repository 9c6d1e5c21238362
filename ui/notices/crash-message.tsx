/*
 * Draws the screen that takes the place of a failed part of the page, with advice, buttons and the
 * raw error text. One state, saving, drives both the save button and the live line beneath it: a
 * click moves it to 'now', and the promise from onSaveProject then settles it as 'done', as
 * 'failed' or back to 'not yet'. Reloading is left to the caller through onReload, and that button
 * stays usable in every state.
 */
import {Download, RotateCw, TriangleAlert} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {Spinner} from '../controls/spinner';
import styles from './crash-message.module.css';

interface Props {
  errorMessage: string;
  onReload: () => void;
  /** Resolves to whether it was saved: the user may have cancelled. Pages without a project have none. */
  onSaveProject?: () => Promise<boolean>;
}

/** What happened, and the way to save the project before the page starts again. */
export function CrashMessage({errorMessage, onReload, onSaveProject}: Props) {
  // A cancelled save returns to 'not yet', which shows no message at all. Only 'now' disables the
  // button, so the user can save again after 'done' as well as after 'failed'.
  const [saving, setSaving] = useState<'not yet' | 'now' | 'done' | 'failed'>('not yet');
  const save = (): void => {
    setSaving('now');
    // The assertion holds because the one button that calls save is rendered only when
    // onSaveProject exists. A rejected promise must end in 'failed' here, or the button would stay
    // disabled with its spinner turning.
    onSaveProject!().then(
      isSaved => setSaving(isSaved ? 'done' : 'not yet'),
      () => setSaving('failed')
    );
  };
  return (
    <div className={styles.screen} role="alert">
      <div className={styles.message}>
        <TriangleAlert size={40} aria-hidden />
        <h1>
          <FormattedMessage id="gui.crashMessage.label" defaultMessage="Something went wrong" />
        </h1>
        <p>
          {onSaveProject ? (
            <FormattedMessage
              id="gui.crashMessage.description"
              defaultMessage="This part of the editor has stopped. Save your project first, then reload the editor."
            />
          ) : (
            <FormattedMessage
              id="ui.crashMessage.pageDescription"
              defaultMessage="This page has stopped. Reload it to go on."
            />
          )}
        </p>
        <div className={styles.buttons}>
          <button type="button" className="button" onClick={onReload}>
            <RotateCw size={16} />
            <FormattedMessage id="gui.crashMessage.reload" defaultMessage="Reload" />
          </button>
          {onSaveProject && (
            <button type="button" className="button button-primary" disabled={saving === 'now'} onClick={save}>
              {saving === 'now' ? <Spinner small /> : <Download size={16} />}
              <FormattedMessage id="gui.crashMessage.save" defaultMessage="Save your project" />
            </button>
          )}
        </div>
        <p className={saving === 'failed' ? styles.failed : undefined} aria-live="polite">
          {saving === 'done' && (
            <FormattedMessage
              id="gui.crashMessage.saved"
              defaultMessage="Your project was saved. You can reload now."
            />
          )}
          {saving === 'failed' && (
            <FormattedMessage
              id="gui.crashMessage.notSaved"
              defaultMessage={
                'The project could not be saved. Do not reload yet: try again. The last version that ' +
                'you saved is untouched.'
              }
            />
          )}
        </p>
        <pre>{errorMessage}</pre>
      </div>
    </div>
  );
}
