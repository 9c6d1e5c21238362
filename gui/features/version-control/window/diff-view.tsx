/*
 * Draws a diff computed elsewhere: the path and totals on top, then the hunks with their added and
 * deleted lines. It loads nothing itself and only tells apart a diff that is pending, empty or
 * filled.
 */
import {FormattedMessage, type MessageDescriptor} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import type {Diff, DiffLine} from './line-diff';
import {Path} from './pieces';
import styles from './window.module.css';

const texts = {
  computing: {id: 'vn.git.diff.computing', defaultMessage: 'Computing diff…'},
  noChanges: {id: 'vn.git.diff.noChanges', defaultMessage: 'No changes in this file.'}
} satisfies Record<string, MessageDescriptor>;

/** What has changed in a file. Null while that is being found out. */
export function DiffView({path, commit, diff}: {path: string; commit?: string; diff: Diff | null}) {
  return (
    <section className={styles.diff} aria-label={path}>
      <header>
        <Path path={path} commit={commit} />
        {diff && (
          <>
            <b className={styles.plus}>+{diff.totalAdditions}</b>
            <b className={styles.minus}>-{diff.totalDeletions}</b>
          </>
        )}
      </header>
      {diff?.hunks.length ? (
        <div className={styles.hunks} tabIndex={0}>
          <div>
            {diff.hunks.map(({oldStart, oldLines, newStart, newLines, changes}) => (
              <div key={`${oldStart} ${newStart}`}>
                <div className={styles.hunk}>{`@@ -${oldStart},${oldLines} +${newStart},${newLines} @@`}</div>
                {changes.map((line, i) => (
                  <Line key={i} {...line} />
                ))}
              </div>
            ))}
          </div>
        </div>
      ) : (
        <p className={styles.quiet}>
          <FormattedMessage {...(diff ? texts.noChanges : texts.computing)} />
        </p>
      )}
    </section>
  );
}

/**
 * Whatever is not 'add' is drawn as deleted. An empty line gets a non-breaking space so that its
 * span is not left without content.
 */
const Line = ({type, content}: DiffLine) => (
  <div className={classes(styles.line, type === 'add' ? styles.isAdded : styles.isDeleted)}>
    <i>{type === 'add' ? '+' : '-'}</i>
    <span>{content || '\u00a0'}</span>
  </div>
);
