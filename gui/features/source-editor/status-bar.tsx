/*
 * Renders the line below the editor: an error if there is one, the current status, and the
 * cursor's place and language when a file is open. It holds no state of its own; it selects single
 * values from the workbench and sends the user's actions back to it.
 */
import {CircleAlert, X} from 'lucide-react';
import {useIntl} from 'react-intl';
import {errorText} from '../../../common/error-text';
import {IconButton} from '../../../ui/controls/icon-button';
import {classes} from '../../../ui/styles/classes';
import {problemText, SourceProblems} from '../version-control/tree-interface';
import {languageForPath} from './files';
import {currentFile} from './groups/layout';
import {messages} from './messages';
import {useBench, useWorkbench} from './use-workbench';
import styles from './source-editor.module.css';

export function StatusBar() {
  const workbench = useWorkbench();
  const {formatMessage} = useIntl();
  const error = useBench(state => state.error);
  const status = useBench(state => state.status);
  const {line, column} = useBench(state => state.cursor);
  const path = useBench(({layout}) => currentFile(layout));
  // Goes to the first problem only, while the button's title lists them all. It needs an error
  // with at least one problem.
  const show = ({problems: [first]}: SourceProblems): void =>
    void workbench.openAt(first.path, first.line, first.column);
  // The benchmark finds the message with `footer > [role="status"]` and compares its whole text.
  // The span therefore has to stay a direct child of the footer and hold nothing but the status.
  return (
    <footer className={classes(styles.status, error !== null && styles['is-error'])}>
      {error !== null && (
        <span className={styles.error} role="alert">
          <CircleAlert size={14} />
          {error instanceof SourceProblems ? (
            <button
              type="button"
              className={styles.reason}
              title={error.problems.map(problemText).join('\n')}
              onClick={() => show(error)}
            >
              {error.message}
            </button>
          ) : (
            <span className={styles.reason} title={errorText(error)}>
              {errorText(error)}
            </span>
          )}
          <IconButton
            icon={X}
            title={formatMessage(messages.dismissError)}
            onClick={() => workbench.update({error: null})}
          />
        </span>
      )}
      <span className={styles.message} role="status">
        {status}
      </span>
      {path && (
        <>
          <span className={styles.number}>{`Ln ${line}, Col ${column}`}</span>
          <span>{languageForPath(path)}</span>
        </>
      )}
    </footer>
  );
}
