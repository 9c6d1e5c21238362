import {Cloud} from 'lucide-react';
import {useEffect, useRef, type KeyboardEvent, type ReactNode} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {classes} from '../../../../ui/styles/classes';
import {findReadableName} from '../readable-names';
import {useGit} from './use-git';
import {useLoaded} from './use-loaded';
import styles from './window.module.css';

const kinds = {
  untracked: {id: 'vn.git.file.untracked', defaultMessage: 'New, not under version control yet'},
  added: {id: 'vn.git.file.added', defaultMessage: 'Added'},
  modified: {id: 'vn.git.file.modified', defaultMessage: 'Changed'},
  deleted: {id: 'vn.git.file.deleted', defaultMessage: 'Deleted'},
  removed: {id: 'vn.git.file.removed', defaultMessage: 'Removed'},
  renamed: {id: 'vn.git.file.renamed', defaultMessage: 'Renamed'}
} satisfies Record<string, MessageDescriptor>;
export type FileKind = keyof typeof kinds;

const tones: Partial<Record<FileKind, string>> = {
  untracked: styles.isAdded,
  added: styles.isAdded,
  deleted: styles.isDeleted,
  renamed: styles.isRenamed
};

/** One letter for what has become of a file. */
export function FileBadge({kind}: {kind: FileKind}) {
  const name = useIntl().formatMessage(kinds[kind]);
  return (
    <abbr className={classes(styles.badge, tones[kind] ?? styles.isModified)} title={name} aria-label={name}>
      {kind[0].toUpperCase()}
    </abbr>
  );
}

const findName = (place: string): Promise<string | null> => {
  const [commit, path] = place.split(/:(.*)/s);
  return findReadableName(path, commit || undefined);
};

/** The folder is quiet, and gives way first. Without a commit the file is the working tree's. */
export function Path({path, commit = ''}: {path: string; commit?: string}) {
  const start = path.lastIndexOf('/') + 1;
  const name = useLoaded(`${commit}:${path}`, findName, useGit().state.changes);
  return (
    <span className={styles.path} title={path}>
      {name && <b className={styles.readable}>{name}</b>}
      <span className={styles.folder}>{path.slice(0, start)}</span>
      <span>{path.slice(start)}</span>
    </span>
  );
}

interface BranchChipProps {
  name: string;
  isRemote?: boolean;
  isCurrent?: boolean;
  /** The commit is not the branch's newest. */
  isOld?: boolean;
}

export const BranchChip = ({name, isRemote, isCurrent, isOld}: BranchChipProps) => (
  <span
    className={classes(
      styles.branch,
      isRemote && styles.isRemote,
      isCurrent && styles.isCurrent,
      isOld && styles.isOld
    )}
    title={name}
  >
    {isRemote && <Cloud size={12} />}
    <span>{isCurrent && !isRemote ? `@${name}` : name}</span>
  </span>
);

/** A list of rows that is one stop of the Tab key; the arrow keys lead from row to row. */
export function Rows({label, className, children}: {label: string; className?: string; children: ReactNode}) {
  const list = useRef<HTMLUListElement>(null);
  const move = (event: KeyboardEvent): void => {
    const step = {ArrowDown: 1, ArrowUp: -1}[event.key];
    const rows = [...list.current!.querySelectorAll<HTMLElement>(':scope > li')];
    const next = step && rows[rows.findIndex(row => row.contains(document.activeElement)) + step];
    if (!next) return;
    event.preventDefault();
    next.focus();
  };
  return (
    <ul ref={list} className={classes(styles.rows, className)} aria-label={label} onKeyDown={move}>
      {children}
    </ul>
  );
}

interface RowProps {
  /** Reached by Tab. */
  isFirst: boolean;
  isSelected?: boolean;
  /** Rows without it do not react. */
  onOpen?: () => void;
  /** By the space bar. */
  onToggle?: () => void;
  className?: string;
  children: ReactNode;
}

export function Row({isFirst, isSelected, onOpen, onToggle, className, children}: RowProps) {
  const row = useRef<HTMLLIElement>(null);
  // What opens under the list may cover it.
  useEffect(() => {
    if (isSelected) row.current!.scrollIntoView({block: 'nearest'});
  }, [isSelected]);
  return (
    <li
      ref={row}
      className={classes(styles.row, onOpen && styles.opens, isSelected && styles.isSelected, className)}
      tabIndex={isFirst ? 0 : -1}
      aria-current={isSelected}
      onClick={onOpen}
      onKeyDown={event => {
        // Buttons in the row have keys of their own.
        if (event.target !== event.currentTarget) return;
        const act = {Enter: onOpen, ' ': onToggle ?? onOpen}[event.key];
        if (!act) return;
        event.preventDefault();
        act();
      }}
    >
      {children}
    </li>
  );
}

/** Time as the window writes it: year, month and day, in the user's own time. */
export function formatDay(seconds: number): string {
  const date = new Date(seconds * 1000);
  return [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
}
export const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** The first line says what a commit is about. */
export const subjectOf = (message: string): string => message.split('\n', 1)[0];
