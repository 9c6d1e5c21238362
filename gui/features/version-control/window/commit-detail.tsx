/*
 * Shows a single commit of the history: its message, people, date, parents, branches and files.
 * Most of it comes straight from the row passed in; the list of files is loaded by the commit's
 * id, and a diff is loaded only when a text file in that list is opened. Choosing a parent merely
 * reports its id through onSelect, so the owner of the selection decides what is shown next.
 */
import {useState, type ReactNode} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {detachedLabel} from '../history/commit-graph';
import {isTextFile} from '../text-merge';
import {DiffView} from './diff-view';
import type {GraphRow} from './graph-layout';
import {BranchChip, FileBadge, formatDay, Path, Row, Rows, subjectOf, twoDigits} from './pieces';
import {diffInCommit, listCommitFiles} from './read-versions';
import {useGit} from './use-git';
import {useLoaded} from './use-loaded';
import styles from './window.module.css';

const texts = {
  author: {id: 'vn.git.history.detail.author', defaultMessage: 'Author'},
  committer: {id: 'vn.git.history.detail.committer', defaultMessage: 'Committer'},
  date: {id: 'vn.git.history.detail.committedAt', defaultMessage: 'Date'},
  parent: {id: 'vn.git.history.detail.parent', defaultMessage: 'Parent'},
  parents: {id: 'vn.git.history.detail.parents', defaultMessage: 'Parents'},
  root: {id: 'vn.git.history.detail.rootCommit', defaultMessage: '(root commit)'},
  branches: {id: 'vn.git.history.detail.branches', defaultMessage: 'Branches'},
  files: {id: 'vn.git.history.files', defaultMessage: 'Files changed in this commit'},
  noFiles: {id: 'vn.git.history.noFiles', defaultMessage: 'No file-level changes to show.'}
} satisfies Record<string, MessageDescriptor>;

interface Person {
  name: string;
  /**
   * May be empty; PersonText then leaves out the angle brackets too.
   */
  email: string;
}

/**
 * Yields a bare dt and dd without a wrapper, so it has to be used inside a dl.
 */
const Fact = ({label, children}: {label: MessageDescriptor; children: ReactNode}) => (
  <>
    <dt>
      <FormattedMessage {...label} />
    </dt>
    <dd>{children}</dd>
  </>
);

/**
 * The address is put together as a string because bare angle brackets would be read as JSX.
 */
const PersonText = ({name, email}: Person) => (
  <>
    {name} {email && <span className={styles.quiet}>{`<${email}>`}</span>}
  </>
);

/** Stays in sight under the list, however long that is. */
export function CommitDetail({row, onSelect}: {row: GraphRow; onSelect: (oid: string) => void}) {
  const {remoteBranches} = useGit().state.history;
  const {formatMessage} = useIntl();
  const [open, setOpen] = useState<string | null>(null);
  const {oid, commit, parents} = row;
  const {author, committer, message} = commit;
  // Everything after the first line, which serves as the heading: 'Add bass\n\nLouder too' leaves
  // 'Louder too'. A message of one line gives an empty string, and the paragraph is left out.
  const body = message.split('\n').slice(1).join('\n').trim();
  // The label for a detached HEAD stands among the branch names in the row but is no branch, so it
  // gets no chip.
  const branches = row.branches.filter(name => name !== detachedLabel);
  // Until the list has arrived, neither rows nor the text about missing files appear; that text
  // needs a list that is really there and empty.
  const files = useLoaded(oid, listCommitFiles);
  // One difference in name or email is enough to show the committer; otherwise the line would only
  // repeat the author.
  const isCommitted = committer.name !== author.name || committer.email !== author.email;
  // A removed file no longer exists in this commit, so its path is tied to the first parent
  // instead. The diff is keyed by its path, which mounts it anew for another file; CommitDiff
  // relies on that.
  return (
    <section className={`${styles.pane} ${styles.detail}`} aria-label={subjectOf(message)}>
      <header>
        <b>{subjectOf(message)}</b> <code>{oid.slice(0, 7)}</code>
      </header>
      {body && <p className={styles.message}>{body}</p>}
      <dl>
        <Fact label={texts.author}>
          <PersonText {...author} />
        </Fact>
        {isCommitted && (
          <Fact label={texts.committer}>
            <PersonText {...committer} />
          </Fact>
        )}
        <Fact label={texts.date}>{formatMoment(author.timestamp)}</Fact>
        <Fact label={parents.length > 1 ? texts.parents : texts.parent}>
          {parents.map(parent => (
            <button key={parent} type="button" className={styles.link} onClick={() => onSelect(parent)}>
              <code>{parent.slice(0, 7)}</code>
            </button>
          ))}
          {!parents.length && (
            <span className={styles.quiet}>
              <FormattedMessage {...texts.root} />
            </span>
          )}
        </Fact>
        {branches.length > 0 && (
          <Fact label={texts.branches}>
            {branches.map(name => (
              <BranchChip key={name} name={name} isRemote={remoteBranches.includes(name)} />
            ))}
          </Fact>
        )}
      </dl>
      <h3>
        <FormattedMessage {...texts.files} />
      </h3>
      {files?.length === 0 && (
        <p className={styles.quiet}>
          <FormattedMessage {...texts.noFiles} />
        </p>
      )}
      <Rows label={formatMessage(texts.files)}>
        {files?.map(({path, type}, i) => (
          <Row
            key={path}
            isFirst={i === 0}
            isSelected={path === open}
            onOpen={isTextFile(path) ? () => setOpen(path === open ? null : path) : undefined}
          >
            <FileBadge kind={type} />
            <Path path={path} commit={type === 'removed' ? parents[0] : oid} />
          </Row>
        ))}
      </Rows>
      {open !== null && <CommitDiff key={open} oid={oid} path={open} />}
    </section>
  );
}

function CommitDiff({oid, path}: {oid: string; path: string}) {
  // The outer function is the initializer, which React calls once; the inner one is the loader
  // that is kept. This way useLoaded gets the same function on every render, where an inline arrow
  // would be a new one each time. The loader holds on to the path it was mounted with, hence the
  // key at the place of use.
  const [load] = useState(() => () => diffInCommit(oid, path));
  return (
    <div className={styles.under}>
      <DiffView path={path} commit={oid} diff={useLoaded(path, load)} />
    </div>
  );
}

/**
 * Git counts in seconds and Date in milliseconds, hence the factor: 90 becomes 90000, a minute and
 * a half after the start of 1970. A missing timestamp counts as 0. Hours and minutes are in the
 * local time zone of the computer.
 */
function formatMoment(seconds = 0): string {
  const date = new Date(seconds * 1000);
  return `${formatDay(seconds)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
}
