/*
 * Puts up the version control window: a sidebar to choose a page, a status bar, and the page
 * itself. `useGitWindow` is called once at the top, and its result reaches the pages through
 * `GitProvider`, so `useGit` works only below that provider. `Page` stays mounted while its `id`
 * changes and therefore holds the choices that must outlast a single page. The notice of success
 * is handed to `StatusBar` directly, as it is not part of the shared `Git` value.
 */
import {
  BookOpen,
  CircleCheck,
  Cloud,
  FileDiff,
  FilePenLine,
  GitBranch,
  History,
  RefreshCw,
  TriangleAlert,
  type LucideIcon
} from 'lucide-react';
import {useEffect, useState, type ReactNode} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {SelectMenu} from '../../../../ui/controls/select-menu';
import {Sidebar, SidebarFooter, SidebarItem, SidebarLayout} from '../../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {useAppDispatch} from '../../../base/reducers/app-state';
import {closeModal} from '../../../base/reducers/modals';
import {checkoutBranch} from '../store';
import {BranchesPage} from './branches-page';
import {busyText} from './busy-texts';
import {ChangesPage} from './changes-page';
import {DiffPage} from './diff-page';
import {HistoryPage} from './history-page';
import {ReadmePage, useReadme} from './readme-page';
import {RemotePage} from './remote-page';
import {StartPage} from './start-page';
import {GitProvider, useGit, useGitWindow} from './use-git';
import styles from './window.module.css';

const texts = {
  title: {id: 'vn.git.title', defaultMessage: 'Version Control'},
  sections: {id: 'vn.git.sidebar.ariaLabel', defaultMessage: 'Version control sections'},
  refresh: {id: 'vn.git.refresh', defaultMessage: 'Refresh'},
  detached: {
    id: 'vn.git.detached.banner',
    defaultMessage:
      'Detached HEAD: you are not on any branch, so commits here cannot be pushed. Switch back to a branch to continue.'
  },
  pick: {id: 'vn.git.detached.pick', defaultMessage: 'Switch to branch…'}
} satisfies Record<string, MessageDescriptor>;

/**
 * The keys are the ids of the pages, and their order is the order in the sidebar. A new entry also
 * needs a case in `Page`, or choosing it shows nothing.
 */
const pages = {
  changes: {icon: FilePenLine, label: {id: 'vn.git.nav.changes', defaultMessage: 'Changes'}},
  history: {icon: History, label: {id: 'vn.git.nav.history', defaultMessage: 'History'}},
  branches: {icon: GitBranch, label: {id: 'vn.git.nav.branches', defaultMessage: 'Branches'}},
  diff: {icon: FileDiff, label: {id: 'vn.git.nav.diff', defaultMessage: 'Diff'}},
  remote: {icon: Cloud, label: {id: 'vn.git.nav.remote', defaultMessage: 'Remote'}},
  readme: {icon: BookOpen, label: {id: 'vn.git.nav.readme', defaultMessage: 'Readme'}}
} satisfies Record<string, {icon: LucideIcon; label: MessageDescriptor}>;
type PageId = keyof typeof pages;

/** The versions of the open project: what has changed, what was before, and what others have. */
export default function VersionControlWindow() {
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  // Closing means taking the modal out of the store's state. The hook keeps the latest of these
  // callbacks, so a new function at each render does no harm.
  const [git, success] = useGitWindow(() => dispatch(closeModal('gitModal')));
  // Lives in the window, so each opening begins with the changes.
  const [page, setPage] = useState<PageId>('changes');
  return (
    <WindowedModal
      id="gitModal"
      centered
      contentLabel={formatMessage(texts.title)}
      width={880}
      height={560}
      minWidth={640}
      minHeight={400}
      onRequestClose={git.close}
    >
      <GitProvider value={git}>
        <SidebarLayout>
          <Sidebar
            ariaLabel={formatMessage(texts.sections)}
            width="narrow"
            footer={
              <SidebarFooter>
                <button
                  type="button"
                  className={`button button-quiet ${styles.refresh}`}
                  disabled={git.isBusy}
                  onClick={() => void git.run(git.refresh)}
                >
                  <RefreshCw size={16} />
                  <FormattedMessage {...texts.refresh} />
                </button>
              </SidebarFooter>
            }
          >
            {Object.entries(pages).map(([id, {icon, label}]) => (
              <SidebarItem
                key={id}
                icon={icon}
                label={formatMessage(label)}
                selected={id === page}
                onClick={() => setPage(id as PageId)}
              />
            ))}
          </Sidebar>
          <main className={styles.main}>
            <StatusBar success={success} />
            <div className={styles.content}>
              <Page id={page} />
            </div>
          </main>
        </SidebarLayout>
      </GitProvider>
    </WindowedModal>
  );
}

/** What is chosen on a page is still chosen after a look at another one. */
function Page({id}: {id: PageId}): ReactNode {
  const {state} = useGit();
  const {repo, remotes, changes} = state;
  // These states stand here and not in the pages, which are unmounted on a switch. All hooks must
  // also stay above the return for a missing repository, since React needs the same ones in the
  // same order at each render.
  const [commit, setCommit] = useState<string | null>(null);
  const [chosen, setRemote] = useState('');
  // The list of changes serves as the version: when the store holds a new one, the README is read
  // again, so a checkout or pull that brings one is noticed. A typed draft stays.
  const readme = useReadme(changes);
  if (!repo.initialized) return <StartPage />;
  // The choice is checked at each render instead of being corrected when a remote goes. If
  // "backup" was chosen and then removed, the first remaining remote is used; without remotes the
  // name is empty.
  const remote = (remotes.find(({name}) => name === chosen) ?? remotes[0])?.name ?? '';
  switch (id) {
    case 'changes':
      return <ChangesPage />;
    case 'history':
      return <HistoryPage selected={commit} onSelect={setCommit} />;
    case 'branches':
      return <BranchesPage />;
    case 'diff':
      return <DiffPage />;
    case 'remote':
      return <RemotePage choice={{remote, setRemote}} />;
    case 'readme':
      return <ReadmePage draft={readme} />;
  }
}

/** In milliseconds: the page below must not jump for less. */
const SHORT = 200;

/** What runs. Otherwise that no branch is checked out, and what has just succeeded. */
function StatusBar({success}: {success: string}) {
  const {state, vm, isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  const {op, repo, branches} = state;
  const [isLong, setLong] = useState(false);
  useEffect(() => {
    if (!isBusy) return undefined;
    // Work that ends within 200 ms never shows the bar: after 150 ms the cleanup stops the timer,
    // while work of 500 ms shows it for about the last 300.
    const timer = setTimeout(() => setLong(true), SHORT);
    return () => {
      clearTimeout(timer);
      // Without this, the next work would show its bar at once instead of waiting again.
      setLong(false);
    };
  }, [isBusy]);
  // Both are asked, because `isLong` is reset only by the cleanup, after a render in which
  // `isBusy` is already false.
  if (isBusy && isLong) {
    return (
      <div className={`${styles.bar} ${styles.isBusy}`} role="status">
        <span>{op?.message || formatMessage(busyText(op?.name))}</span>
        {typeof op?.progress === 'number' && (
          <div className="progress">
            <i style={{width: `${Math.round(op.progress * 100)}%`}} />
          </div>
        )}
      </div>
    );
  }
  // Also shown during the first 200 ms of work, so the warning does not flicker for short work.
  // Its menu is disabled meanwhile.
  return (
    <>
      {repo.detached && (
        <div className={`${styles.bar} ${styles.isWarning}`}>
          <TriangleAlert size={16} />
          <span>
            <FormattedMessage {...texts.detached} />
          </span>
          <SelectMenu
            className={styles.pick}
            ariaLabel={formatMessage(texts.pick)}
            placeholder={formatMessage(texts.pick)}
            options={branches.map(value => ({value, label: value}))}
            value=""
            disabled={!branches.length || isBusy}
            onChange={ref => void run(() => checkoutBranch({vm, ref}))}
          />
        </div>
      )}
      {success && (
        <div className={`${styles.bar} ${styles.isDone}`} role="status">
          <CircleCheck size={16} />
          <span>{success}</span>
        </div>
      )}
    </>
  );
}
