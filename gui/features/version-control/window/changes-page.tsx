/*
 * Shows the uncommitted changes as a staged and an unstaged list, with the commit form and the
 * comparison with the remote above them and the deletion of the repository at the end. Buttons and
 * checkboxes hand store operations to run from useGit, and the lists are derived anew from its
 * state on each render. The page itself keeps only the path of the file whose diff is open, which
 * both lists share and which a successful commit or undo clears. The pane with the diff is
 * exported, as the diff page shows it too.
 */
import {GitCompareArrows, Trash2} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {Checkbox} from '../../../../ui/controls/checkbox';
import {SelectMenu} from '../../../../ui/controls/select-menu';
import {confirmDeletion, showConfirm, whileOpen} from '../../../base/dialogs/simple-dialogs';
import {getDefaultAuthor} from '../history/author';
import * as store from '../store';
import {isTextFile} from '../text-merge';
import {DiffView} from './diff-view';
import {FileBadge, Path, Row, Rows} from './pieces';
import {diffWithHead} from './read-versions';
import {useGit} from './use-git';
import {useLoaded} from './use-loaded';
import {useTyped} from './use-typed';
import styles from './window.module.css';

/**
 * Checked with satisfies instead of a type annotation, so the exact keys stay known and a misspelt
 * texts.xyz fails to compile. The {ref} in the sync texts is filled in by SyncBar and {filepath}
 * by ChangeGroup; a translation has to keep these names.
 */
const texts = {
  heading: {id: 'vn.git.changes.heading', defaultMessage: 'Working changes'},
  type: {id: 'vn.git.changes.typeLabel', defaultMessage: 'Commit type'},
  placeholder: {id: 'vn.git.changes.placeholder', defaultMessage: 'Describe your changes…'},
  commit: {id: 'vn.git.changes.commit', defaultMessage: 'Commit'},
  undo: {id: 'vn.git.changes.undo', defaultMessage: 'Undo last commit'},
  staged: {id: 'vn.git.changes.staged', defaultMessage: 'Staged changes'},
  unstageAll: {id: 'vn.git.changes.unstageAll', defaultMessage: 'Unstage all'},
  unstaged: {id: 'vn.git.changes.unstaged', defaultMessage: 'Changes'},
  stageAll: {id: 'vn.git.changes.stageAll', defaultMessage: 'Stage all'},
  nothingStaged: {
    id: 'vn.git.changes.nothingStaged',
    defaultMessage: 'Check files above to stage them, then commit.'
  },
  none: {id: 'vn.git.changes.none', defaultMessage: 'No uncommitted changes.'},
  stageFile: {id: 'vn.git.changes.stageFile', defaultMessage: 'Stage {filepath}'},
  unstageFile: {id: 'vn.git.changes.unstageFile', defaultMessage: 'Unstage {filepath}'},
  danger: {id: 'vn.git.settings.danger', defaultMessage: 'Danger zone'},
  deleteRepo: {id: 'vn.git.settings.deleteRepo', defaultMessage: 'Delete repository'},
  deleteConfirm: {
    id: 'vn.git.confirm.deleteRepo',
    defaultMessage:
      'Delete this repository? Every commit, branch and remote stored in this browser is removed for good — this cannot be undone. Your open project is not affected. Continue?'
  },
  detachedConfirm: {
    id: 'vn.git.confirm.detachedCommit',
    defaultMessage:
      'You are on a detached HEAD (not on any branch). This commit will not show up in any branch and cannot be pushed. Create or switch to a branch first (Branches tab). Commit anyway?'
  },
  messageRequired: {id: 'vn.git.error.commitMessageRequired', defaultMessage: 'Commit message is required'},
  inSync: {id: 'vn.git.sync.upToDate', defaultMessage: 'In sync with {ref}.'},
  drift: {id: 'vn.git.sync.drift', defaultMessage: 'Compared with {ref}:'},
  untracked: {
    id: 'vn.git.sync.untracked',
    defaultMessage: '{ref} is not fetched yet — push once to start tracking it.'
  },
  ahead: {id: 'vn.git.sync.ahead', defaultMessage: 'Commits to push'},
  behind: {id: 'vn.git.sync.behind', defaultMessage: 'Commits to pull'}
} satisfies Record<string, MessageDescriptor>;

/**
 * The keys go into the commit message as they are, untranslated; only the labels beside them in
 * the menu are translated. The menu lists them in the order written here. The form starts with
 * 'feat', so that key has to remain.
 */
const types: Record<string, MessageDescriptor> = {
  feat: {id: 'vn.git.commitType.feat', defaultMessage: 'New feature'},
  fix: {id: 'vn.git.commitType.fix', defaultMessage: 'Bug fix'},
  docs: {id: 'vn.git.commitType.docs', defaultMessage: 'Documentation'},
  style: {id: 'vn.git.commitType.style', defaultMessage: 'Code style'},
  refactor: {id: 'vn.git.commitType.refactor', defaultMessage: 'Refactor'},
  perf: {id: 'vn.git.commitType.perf', defaultMessage: 'Performance'},
  test: {id: 'vn.git.commitType.test', defaultMessage: 'Tests'},
  build: {id: 'vn.git.commitType.build', defaultMessage: 'Build system'},
  ci: {id: 'vn.git.commitType.ci', defaultMessage: 'Continuous integration'},
  chore: {id: 'vn.git.commitType.chore', defaultMessage: 'Chore'},
  revert: {id: 'vn.git.commitType.revert', defaultMessage: 'Revert'}
};

export function ChangesPage() {
  const {state, vm, isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  const [open, setOpen] = useState<string | null>(null);
  const {changes} = state;
  // The two filters are independent: a file that was staged and then edited again can carry both
  // flags and is then listed twice, so the two counts may add up to more than changes.length.
  const staged = changes.filter(change => change.staged);
  const unstaged = changes.filter(change => change.unstaged);
  // Deletes only after the user has confirmed; any other answer leaves the repository as it is.
  const deleteRepo = async (): Promise<void> => {
    const isSure = await confirmDeletion(
      formatMessage(texts.deleteRepo),
      formatMessage(texts.deleteConfirm),
      whileOpen(vm)
    );
    if (isSure) await run(store.deleteRepository);
  };
  // Spread into both groups, so at most one diff is open on the page. Choosing the open path again
  // closes it: with 'a.txt' open, a click on 'a.txt' gives null and a click on 'b.txt' gives
  // 'b.txt'.
  const group = {open, onOpen: (path: string) => setOpen(open === path ? null : path)};
  return (
    <>
      <h2 className={styles.title}>
        <FormattedMessage {...texts.heading} />
      </h2>
      <SyncBar />
      <CommitForm canCommit={staged.length > 0} onCommit={() => setOpen(null)} />
      {changes.length === 0 && (
        <p className={styles.none}>
          <FormattedMessage {...texts.none} />
        </p>
      )}
      <ChangeGroup {...group} title={texts.staged} all={texts.unstageAll} changes={staged} isStaged />
      <ChangeGroup {...group} title={texts.unstaged} all={texts.stageAll} changes={unstaged} />
      {changes.length > 0 && staged.length === 0 && (
        <p className="hint">
          <FormattedMessage {...texts.nothingStaged} />
        </p>
      )}
      {open !== null && <WorkingDiff path={open} isPane />}
      <h3 className="section">
        <FormattedMessage {...texts.danger} />
      </h3>
      <button type="button" className={`button ${styles.delete}`} disabled={isBusy} onClick={deleteRepo}>
        <Trash2 size={16} />
        <FormattedMessage {...texts.deleteRepo} />
      </button>
    </>
  );
}

/** Follows the file for as long as it is shown. */
export function WorkingDiff({path, isPane}: {path: string; isPane?: boolean}) {
  // The current changes are handed over besides the path, because the path alone stays the same
  // when the file is edited again.
  const diff = useLoaded(path, diffWithHead, useGit().state.changes);
  return (
    <div className={isPane ? styles.pane : styles.under}>
      <DiffView path={path} diff={diff} />
    </div>
  );
}

interface ChangeGroupProps {
  title: MessageDescriptor;
  /** What the button for all of them says. */
  all: MessageDescriptor;
  /**
   * Already filtered by the page; the group does not look at the flags of a change itself.
   */
  changes: readonly store.Change[];
  /**
   * Sets the direction of the whole group. When true, the boxes are ticked and both a toggle and
   * the button unstage; when left out it counts as false and they stage.
   */
  isStaged?: boolean;
  /**
   * Path of the file whose diff is shown, or null. It may belong to the other group, in which case
   * no row here is selected.
   */
  open: string | null;
  /**
   * Also called for the row that is already open; the page decides that this closes it.
   */
  onOpen(path: string): void;
}

function ChangeGroup({title, all, changes, isStaged = false, open, onOpen}: ChangeGroupProps) {
  const {isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  // An empty group disappears with its heading and button. The return has to stay below the hooks,
  // since React needs them called in the same order on every render.
  if (!changes.length) return null;
  const toggle = (path: string): void => {
    const files = {filepaths: path};
    // The check for isBusy is needed here because the row hands on its toggle even while the
    // checkbox is disabled. The result is of no interest, hence unknown.
    if (!isBusy) void run<unknown>(() => (isStaged ? store.unstageFiles(files) : store.stageFiles(files)));
  };
  // A row can be toggled as a whole, so its checkbox is taken out of the tab order, and its click
  // is stopped from bubbling up, where it would also count as a click on the row. Files that are
  // not text get no onOpen, as there is no readable diff to show for them. If a change has an old
  // path, that is drawn before the new one with an arrow between.
  return (
    <>
      <div className={styles.group}>
        <h3>
          <FormattedMessage {...title} /> <span className="count">{changes.length}</span>
        </h3>
        <button
          type="button"
          className={styles.link}
          disabled={isBusy}
          onClick={() => void run<unknown>(isStaged ? store.unstageAllFiles : store.stageAllFiles)}
        >
          <FormattedMessage {...all} />
        </button>
      </div>
      <Rows label={formatMessage(title)}>
        {changes.map(({filepath, oldPath, description}, i) => (
          <Row
            key={filepath}
            isFirst={i === 0}
            isSelected={open === filepath}
            onOpen={isTextFile(filepath) ? () => onOpen(filepath) : undefined}
            onToggle={() => toggle(filepath)}
          >
            <Checkbox
              tabIndex={-1}
              checked={isStaged}
              disabled={isBusy}
              aria-label={formatMessage(isStaged ? texts.unstageFile : texts.stageFile, {filepath})}
              onClick={event => event.stopPropagation()}
              onChange={() => toggle(filepath)}
            />
            <FileBadge kind={description} />
            {oldPath && (
              <>
                <Path path={oldPath} />
                <span>→</span>
              </>
            )}
            <Path path={filepath} />
          </Row>
        ))}
      </Rows>
    </>
  );
}

/** Such a message names its type itself: "fix(music): …". */
const hasType = (message: string): boolean => /^[a-z]+(\([^)]*\))?!?: /i.test(message);

/**
 * Commits what is staged and undoes the last commit. A commit passes through fixed steps: trim the
 * message, refuse an empty one, ask on a detached HEAD, put the type in front, run. Each step can
 * end it early, and the typed message is cleared only once the commit has succeeded.
 */
function CommitForm({canCommit, onCommit}: {canCommit: boolean; onCommit: () => void}) {
  const {state, vm, title, isBusy, run, fail} = useGit();
  const {formatMessage} = useIntl();
  const [type, setType] = useTyped('commit type', 'feat');
  const [message, setMessage] = useTyped('commit message');
  const {repo, commits} = state;
  const commit = async (): Promise<void> => {
    const text = message.trim();
    // The commit button is not disabled for an empty message, so this is where one is caught,
    // including one made up of spaces only.
    if (!text) return fail(formatMessage(texts.messageRequired));
    // The order of the list decides which text becomes the name and which the question.
    const [name, question] = [texts.commit, texts.detachedConfirm].map(each => formatMessage(each));
    // Asked only on a detached HEAD, as such a commit belongs to no branch. Declining keeps the
    // message in the field.
    if (repo.detached && !(await showConfirm(name, question, undefined, whileOpen(vm)))) return undefined;
    // With 'fix' chosen, 'Correct tempo' becomes 'fix: Correct tempo', while 'feat(ui): Add knob'
    // stays as typed and the menu is ignored. Any single word followed by a colon and a space
    // counts as a type, so 'Note: bar 4' gets no prefix either.
    const options = {vm, message: hasType(text) ? text : `${type}: ${text}`, author: getDefaultAuthor()};
    // A falsy result leaves both the message and the open diff in place, so the user can try
    // again.
    if (!(await run(() => store.commit(options)))) return undefined;
    setMessage('');
    onCommit();
    return undefined;
  };
  // Closes the open diff on success, just as a commit does, but leaves a message that is being
  // typed alone. The title of the project goes along as the label of the restore point.
  const undo = async (): Promise<void> => {
    if (await run(() => store.undoLastCommit({vm, restorePointLabel: title}))) onCommit();
  };
  // Undo needs a branch and at least two commits: with a single one there is no earlier commit to
  // go back to, so the button stays disabled.
  return (
    <div className={styles.commit}>
      <SelectMenu
        ariaLabel={formatMessage(texts.type)}
        options={Object.entries(types).map(([value, label]) => ({value, label: `${value} · ${formatMessage(label)}`}))}
        value={type}
        disabled={isBusy}
        onChange={setType}
      />
      <textarea
        className="field"
        aria-label={formatMessage(texts.placeholder)}
        placeholder={formatMessage(texts.placeholder)}
        value={message}
        disabled={isBusy}
        onChange={event => setMessage(event.target.value)}
        onKeyDown={event => {
          // Enter alone still starts a new line. The check for canCommit is repeated because a
          // disabled button does not hold back the keyboard; isBusy needs none, since the field
          // itself is disabled then.
          if (event.key === 'Enter' && (event.ctrlKey || event.metaKey) && canCommit) void commit();
        }}
      />
      <div className={styles.lineUp}>
        <button
          type="button"
          className="button button-primary"
          disabled={isBusy || !canCommit}
          onClick={() => void commit()}
        >
          <FormattedMessage {...texts.commit} />
        </button>
        <button
          type="button"
          className="button"
          disabled={isBusy || repo.detached || commits.length < 2}
          onClick={() => void undo()}
        >
          <FormattedMessage {...texts.undo} />
        </button>
      </div>
    </div>
  );
}

/** How the branch stands to that of the remote. */
function SyncBar() {
  // The upstream of the branch comes first; whatever it lacks is filled in from the first remote
  // and the current branch. Without an upstream, a remote 'origin' and the branch 'main' give
  // 'origin/main'.
  const {repo, upstream, remotes} = useGit().state;
  const {formatMessage} = useIntl();
  const remote = upstream.remote ?? remotes[0]?.name;
  const branch = upstream.branch ?? repo.branch;
  // With no remote or no branch name there is nothing to compare with, so the bar is left out.
  if (!remote || !branch) return null;
  const {tracking, ahead, behind} = upstream;
  // Tracking is decided first, as counts mean nothing without it. When tracked, 2 ahead and 0
  // behind give the drift text with only ↑2 after it, and 0 and 0 give the text for being in sync.
  const text = tracking ? (ahead || behind ? texts.drift : texts.inSync) : texts.untracked;
  // The counts are drawn with a conditional and null, because React would print the 0 that a plain
  // && leaves behind.
  return (
    <p className={styles.sync}>
      <GitCompareArrows size={16} />
      <FormattedMessage {...text} values={{ref: `${remote}/${branch}`}} />
      {ahead ? (
        <b className={`tag ${styles.ahead}`} title={formatMessage(texts.ahead)}>
          ↑{ahead}
        </b>
      ) : null}
      {behind ? (
        <b className={`tag ${styles.behind}`} title={formatMessage(texts.behind)}>
          ↓{behind}
        </b>
      ) : null}
    </p>
  );
}
