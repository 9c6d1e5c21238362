/*
 * Lists the changed text files and shows, below the list, how the selected one differs from the
 * last commit. It only reads: staging and committing are left to the changes page, from which it
 * borrows the pane with the diff.
 */
import {useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {isTextFile} from '../text-merge';
import {WorkingDiff} from './changes-page';
import {FileBadge, Path, Row, Rows} from './pieces';
import {useGit} from './use-git';
import styles from './window.module.css';

const texts = {
  heading: {id: 'vn.git.diff.heading', defaultMessage: 'Diff'},
  explain: {
    id: 'vn.git.diff.explain',
    defaultMessage: 'Working tree vs. last commit. Select a file to view its readable plinken diff.'
  },
  none: {id: 'vn.git.diff.none', defaultMessage: 'No uncommitted changes to diff.'}
} satisfies Record<string, MessageDescriptor>;

export function DiffPage() {
  const {changes} = useGit().state;
  const {formatMessage} = useIntl();
  // Holds one path at most; choosing the open file again sets it back to null.
  const [open, setOpen] = useState<string | null>(null);
  // Staged and unstaged changes are not told apart here. Files that are not text are left out, so
  // this page can report nothing to diff while the changes page still lists some.
  const files = changes.filter(({filepath}) => isTextFile(filepath));
  return (
    <>
      <h2 className={styles.title}>
        <FormattedMessage {...texts.heading} />
      </h2>
      <p className="hint">
        <FormattedMessage {...texts.explain} />
      </p>
      {files.length ? (
        <Rows label={formatMessage(texts.heading)}>
          {files.map(({filepath, description}, i) => (
            <Row
              key={filepath}
              isFirst={i === 0}
              isSelected={open === filepath}
              onOpen={() => setOpen(open === filepath ? null : filepath)}
            >
              <FileBadge kind={description} />
              <Path path={filepath} />
            </Row>
          ))}
        </Rows>
      ) : (
        <p className={styles.none}>
          <FormattedMessage {...texts.none} />
        </p>
      )}
      {open !== null && <WorkingDiff path={open} />}
    </>
  );
}
