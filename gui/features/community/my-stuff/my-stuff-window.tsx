/*
 * Lets a signed-in user look through their projects, uploads, library and loved projects, and
 * upload .sb3 files. The page keeps the chosen section, one error text shared by its actions, and
 * a counter whose growth makes the requests run again. Changes to a project go through one helper
 * that refreshes after success. An upload passes the checks of file name and quota, then the
 * agreement, which may hold the file back until the user accepts it.
 */
import {
  Bookmark,
  CircleAlert,
  CloudOff,
  FolderHeart,
  HardDrive,
  Heart,
  LayoutDashboard,
  Plus,
  ScrollText,
  TriangleAlert,
  Upload,
  type LucideIcon
} from 'lucide-react';
import {useCallback, useState, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {failureText} from '../../../../ui/accounts/accounts-client';
import {useAccount} from '../../../../ui/accounts/account-session';
import type {AccountUser} from '../../../../ui/accounts/tokens';
import {EmptyState} from '../../../../ui/controls/empty-state';
import {chooseFile} from '../../../../ui/desktop/choose-file';
import {SidebarItem} from '../../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {confirmDeletion} from '../../../base/dialogs/simple-dialogs';
import {useAppDispatch} from '../../../base/reducers/app-state';
import {closeModal} from '../../../base/reducers/modals';
import {CommunityLink} from '../community-link';
import {formatBytes} from '../figures';
import {buildEditorUrl} from '../links';
import {platformApi} from '../platform-api';
import {mustAgree, platformFailure} from '../save-smart';
import {useAnswer} from '../use-answer';
import {MY_STUFF_WINDOW} from '../window-ids';
import {AgreementSection} from './agreement-section';
import styles from './my-stuff.module.css';
import {OverviewSection} from './overview-section';
import {ProjectCard} from './project-card';
import {ProjectList} from './project-list';
import type {ProjectActions} from './project-row';
import {Question} from './question';
import {NEARLY_FULL, percentOf, type ListedProject, type Quota, type Stats} from './records';
import {uploadSb3File} from './upload-file';
import {UploadsSection} from './uploads-section';

/**
 * The order of the keys is the order of the sidebar, and the Section type comes from them. A new
 * key also needs an icon, and either an entry in `lists` or a branch of its own in MyStuffPage.
 */
const sections = defineMessages({
  overview: {id: 'vn.community.myStuff.section.overview', defaultMessage: 'Overview'},
  projects: {id: 'vn.community.myStuff.section.projects', defaultMessage: 'My Projects'},
  uploads: {id: 'vn.community.myStuff.section.uploads', defaultMessage: 'Uploads'},
  agreement: {id: 'vn.community.myStuff.section.agreement', defaultMessage: 'Agreement'},
  library: {id: 'vn.community.myStuff.section.library', defaultMessage: 'My Library'},
  loves: {id: 'vn.community.myStuff.section.loves', defaultMessage: 'My Loved'}
});
type Section = keyof typeof sections;
const icons: Record<Section, LucideIcon> = {
  overview: LayoutDashboard,
  projects: FolderHeart,
  uploads: HardDrive,
  agreement: ScrollText,
  library: Bookmark,
  loves: Heart
};

/** The sections that are lists of projects, and where those come from. */
const lists: Partial<Record<Section, (username: string) => Promise<{projects?: ListedProject[]}>>> = {
  projects: platformApi.myProjects,
  library: platformApi.library,
  loves: platformApi.userLoves
};

const messages = defineMessages({
  window: {id: 'vn.menuBar.myStuff', defaultMessage: 'My Stuff'},
  ariaLabel: {id: 'vn.community.myStuff.ariaLabel', defaultMessage: 'My stuff sections'},
  loading: {id: 'vn.community.myStuff.loading', defaultMessage: 'Loading…'},
  chooseSb3: {id: 'vn.community.myStuff.chooseSb3', defaultMessage: 'Choose a Scratch .sb3 project file.'},
  quotaFull: {
    id: 'vn.community.myStuff.quotaFull',
    defaultMessage: 'Your weekly upload quota is full. Free up space or reset it before uploading.'
  },
  uploadFailed: {id: 'vn.community.myStuff.uploadFailed', defaultMessage: 'Could not upload that project.'},
  deleteConfirm: {
    id: 'vn.community.myStuff.deleteConfirm',
    defaultMessage: 'Delete this project forever? This cannot be undone.'
  },
  couldNotAccept: {id: 'vn.community.myStuff.couldNotAccept', defaultMessage: 'Could not accept agreement.'}
});
/**
 * Needed for the sections that have an entry in `lists`: ListSection spreads the message found
 * here when a list has no projects.
 */
const empty: Partial<Record<Section, MessageDescriptor>> = defineMessages({
  projects: {id: 'vn.community.myStuff.noProjects', defaultMessage: 'You have not created any projects yet.'},
  library: {
    id: 'vn.community.myStuff.libraryEmpty',
    defaultMessage: 'Projects you buy or save to your library show up here.'
  },
  loves: {id: 'vn.community.myStuff.lovesEmpty', defaultMessage: 'Projects you heart show up here.'}
});

/**
 * The page is mounted only while there is a user, so none of its requests start for somebody who
 * is signed out.
 */
export default function MyStuffWindow() {
  const dispatch = useAppDispatch();
  const {user} = useAccount();
  return (
    <WindowedModal
      id={MY_STUFF_WINDOW}
      contentLabel={useIntl().formatMessage(messages.window)}
      width={940}
      height={640}
      minWidth={480}
      minHeight={400}
      centered
      onRequestClose={() => dispatch(closeModal(MY_STUFF_WINDOW))}
    >
      {user ? (
        // Another user begins anew.
        <MyStuffPage key={user.id} user={user} />
      ) : (
        <EmptyState
          icon={FolderHeart}
          title={<FormattedMessage id="vn.community.myStuff.signIn" defaultMessage="Sign in to see your projects." />}
        />
      )}
    </WindowedModal>
  );
}

/**
 * Becomes '' when nothing is featured, while null means that there is no answer yet. As a string
 * it can be compared with project ids by ===. Like the two below, it stands outside the component
 * to stay the same function in every render.
 */
const askFeatured = async (): Promise<string> => String((await platformApi.me()).featuredProject ?? '');
const askQuota = (): Promise<Quota> => platformApi.quota();
const askStats = async (): Promise<Stats> => (await platformApi.stats()).stats ?? {};

/**
 * Holds the state of the whole window, so what was fetched for the overview and the quota survives
 * a change of section. Only the contents of the chosen section are mounted.
 */
function MyStuffPage({user}: {user: AccountUser}) {
  const {formatMessage} = useIntl();
  const [section, setSection] = useState<Section>('overview');
  // Read by the banner and by the agreement question, so each action clears it before it begins.
  const [error, setError] = useState('');
  const [isUploading, setIsUploading] = useState(false);
  // The chosen file together with the agreement it waits for. The question is open exactly while
  // this is set.
  const [waiting, setWaiting] = useState<{file: File; version: number; text: string} | null>(null);
  // True while the agreement is being accepted; the upload itself has isUploading.
  const [isBusy, setIsBusy] = useState(false);
  /** Grows when the service has to be asked again. */
  const [changes, setChanges] = useState(0);
  // Counting from the previous value lets two refreshes in quick succession both count, and the
  // callback stays the same between renders.
  const refresh = useCallback(() => setChanges(count => count + 1), []);
  const {answer: featured} = useAnswer(askFeatured, changes);
  const {answer: quota} = useAnswer(askQuota, changes);
  const {answer: stats} = useAnswer(askStats, changes);

  // Runs a change on the service and asks for everything again once it succeeded. When the work
  // throws, the lists stay as they are and the reason goes to the banner. It never rejects because
  // of the work, which is why the actions can drop its promise.
  const attempt = async (work: () => Promise<unknown>): Promise<void> => {
    setError('');
    try {
      await work();
      refresh();
    } catch (failure) {
      setError(platformFailure(failure));
    }
  };
  // Takes a project off the profile when it is the featured one. By then it has already been
  // unpublished or deleted, so a failure here is swallowed: otherwise attempt would report the
  // whole action as failed and skip the refresh. Before the featured id is known, nothing is sent.
  const unfeature = async (id: string): Promise<void> => {
    if (id === featured) await platformApi.updateProfile({featuredProject: ''}).catch(() => {});
  };
  // Made anew in each render, so that the actions compare with the latest featured id.
  const actions: ProjectActions = {
    share: ({id}) => void attempt(() => platformApi.publish(id)),
    unshare: ({id}) =>
      void attempt(async () => {
        // First the project, then the profile: if unpublishing fails, the project stays featured.
        await platformApi.unpublish(id);
        await unfeature(id);
      }),
    // Works as a switch. With "7" featured, choosing "7" sends '' and clears it, while choosing
    // "9" sends "9" and replaces it.
    feature: ({id}) => void attempt(() => platformApi.updateProfile({featuredProject: id === featured ? '' : id})),
    async remove({id, title}) {
      // Asked outside attempt, so that declining neither clears an error nor causes a refresh.
      if (!(await confirmDeletion(title, formatMessage(messages.deleteConfirm)))) return;
      await attempt(async () => {
        await platformApi.deleteProject(id);
        await unfeature(id);
      });
    }
  };

  // Sends the file and reports failures itself, so callers needn't catch any. It has its own error
  // handling instead of attempt's because its fallback text speaks of the upload.
  const upload = async (file: File): Promise<void> => {
    setError('');
    setIsUploading(true);
    try {
      await uploadSb3File(file);
      // Opens the list that the new project belongs to; the refresh then fetches it. After a
      // failure the user stays in the section they were in.
      setSection('projects');
      refresh();
    } catch (failure) {
      setError(failureText(failure, formatMessage(messages.uploadFailed)));
    }
    // Runs after a failure too, or the upload button would stay disabled.
    setIsUploading(false);
  };
  // Checks what can be known here before asking the service: a file was chosen, its name fits, the
  // quota has room. Only then does the agreement matter.
  const choose = async (): Promise<void> => {
    const file = await chooseFile('.sb3,application/x.scratch.sb3');
    if (!file) return;
    // A file dialog's filter can usually be switched off, so the name is tested as well. Case
    // doesn't matter: "Game.SB3" passes.
    if (!/\.sb3$/i.test(file.name)) return setError(formatMessage(messages.chooseSb3));
    // Exactly at the limit counts as full. While the quota is unknown, the upload goes on without
    // this check.
    if (quota && quota.used >= quota.limit) return setError(formatMessage(messages.quotaFull));
    setIsUploading(true);
    const agreement = await mustAgree();
    // Nothing has to be accepted, so the upload starts at once and takes over the busy state.
    if (!agreement) return upload(file);
    // Nothing runs while the question waits for the user; upload sets this again after they
    // accept.
    setIsUploading(false);
    setWaiting({file, ...agreement});
  };

  // The overview waits for the stats but not for the quota, which it can do without. The key on
  // ListSection gives each list a component of its own, so that one section's projects never
  // appear under another while loading.
  return (
    <div className={styles.page}>
      <header className={styles.top}>
        <h2>
          <FormattedMessage id="vn.community.myStuff.title" defaultMessage="My stuff" />
        </h2>
        <button type="button" className="button" disabled={isUploading} onClick={choose}>
          <Upload size={16} />
          {isUploading ? (
            <FormattedMessage id="vn.community.myStuff.uploading" defaultMessage="Uploading…" />
          ) : (
            <FormattedMessage id="vn.community.myStuff.uploadSb3" defaultMessage="Upload .sb3" />
          )}
        </button>
        <CommunityLink to={buildEditorUrl()} className="button button-primary">
          <Plus size={16} />
          <FormattedMessage id="vn.community.myStuff.newProject" defaultMessage="New project" />
        </CommunityLink>
      </header>
      {error && (
        <p className={`${styles.banner} ${styles.bad}`} role="alert">
          <CircleAlert size={18} />
          {error}
        </p>
      )}
      {quota && percentOf(quota) >= NEARLY_FULL && <QuotaWarning quota={quota} />}
      <div className={styles.layout}>
        <nav className={styles.nav} aria-label={formatMessage(messages.ariaLabel)}>
          {(Object.keys(sections) as Section[]).map(id => (
            <SidebarItem
              key={id}
              icon={icons[id]}
              label={formatMessage(sections[id])}
              selected={id === section}
              onClick={() => setSection(id)}
            />
          ))}
        </nav>
        <main className={styles.section}>
          {section === 'overview' && (stats ? <OverviewSection stats={stats} quota={quota} /> : <Loading />)}
          {section === 'uploads' && <UploadsSection quota={quota} onRefresh={refresh} />}
          {section === 'agreement' && <AgreementSection />}
          {lists[section] && (
            <ListSection
              key={section}
              section={section}
              username={user.username}
              changes={changes}
              featured={featured}
              actions={actions}
              onRetry={refresh}
            />
          )}
        </main>
      </div>
      {waiting && (
        <Question
          title={
            <FormattedMessage
              id="vn.community.myStuff.uploadAgreement"
              defaultMessage="Upload agreement v{version}"
              values={{version: waiting.version}}
            />
          }
          isBusy={isBusy}
          error={error}
          action={
            isBusy ? (
              <FormattedMessage id="vn.community.myStuff.accepting" defaultMessage="Accepting…" />
            ) : (
              <FormattedMessage
                id="vn.community.myStuff.acceptAndUpload"
                defaultMessage="Accept v{version} & upload"
                values={{version: waiting.version}}
              />
            )
          }
          onAction={async () => {
            // The question has a busy state of its own, which ends with the answer to the
            // acceptance and not with the upload.
            setIsBusy(true);
            setError('');
            try {
              await platformApi.acceptAgreement();
              // Reached only when the service took the acceptance. After a failure the question
              // stays open with the file, ready for another try.
              setWaiting(null);
              // Not awaited: the question is closed already, and upload shows its progress on the
              // button and its failures in the banner.
              void upload(waiting.file);
            } catch (failure) {
              setError(failureText(failure, formatMessage(messages.couldNotAccept)));
            }
            setIsBusy(false);
          }}
          onCancel={() => {
            // Drops the file without accepting anything. The error goes as well, because the
            // banner would go on showing it after the question has closed.
            setWaiting(null);
            setError('');
          }}
        >
          <div className={styles.agreement} tabIndex={0}>
            {waiting.text}
          </div>
          <p>
            <FormattedMessage
              id="vn.community.myStuff.mustAccept"
              defaultMessage="You must accept this agreement before you can upload projects."
            />
          </p>
        </Question>
      )}
    </div>
  );
}

/**
 * Rendered from NEARLY_FULL upwards. The advice depends on the bytes and not on the rounded
 * percentage: at 99.6 the text says 100%, yet it still suggests freeing space, as used is below
 * the limit. The test for full is the one that choose makes.
 */
function QuotaWarning({quota}: {quota: Quota}) {
  const {used, limit} = quota;
  return (
    <p className={`${styles.banner} ${styles.warning}`}>
      <TriangleAlert size={18} />
      <span>
        <FormattedMessage
          id="vn.community.myStuff.quotaWarning"
          defaultMessage="You've used {used} of your {limit} upload quota ({percent}%)."
          values={{used: formatBytes(used), limit: formatBytes(limit), percent: Math.round(percentOf(quota))}}
        />{' '}
        {used >= limit ? (
          <FormattedMessage
            id="vn.community.myStuff.quotaWarningFull"
            defaultMessage="You cannot upload new projects until usage drops."
          />
        ) : (
          <FormattedMessage
            id="vn.community.myStuff.quotaWarningManage"
            defaultMessage="Consider managing your projects to free up space."
          />
        )}
      </span>
    </p>
  );
}

/** Most answers are there before anybody could read it. */
const Loading = () => (
  <p className={styles.loading}>
    <FormattedMessage {...messages.loading} />
  </p>
);

interface ListSectionProps {
  /**
   * Has to be a key of `lists`, which the type alone doesn't ensure.
   */
  section: Section;
  username: string;
  /**
   * Passed on to useAnswer; a higher number fetches the list again.
   */
  changes: number;
  /**
   * Null until the service has answered, and '' when no project is featured.
   */
  featured: string | null;
  actions: ProjectActions;
  /**
   * Raises the page's counter, so a retry also asks for the quota, the stats and the featured
   * project again.
   */
  onRetry(): void;
}

/**
 * Fetches one list and shows it as a failure, a loading line, a hint that it is empty, or the
 * projects themselves.
 */
function ListSection({section, username, changes, featured, actions, onRetry}: ListSectionProps): ReactNode {
  // The assertion holds because MyStuffPage renders this only for sections found in `lists`. The
  // callback changes only with the section or the user name, not with each render. An answer
  // without projects counts as an empty list, or it would look like one still loading.
  const ask = useCallback(async () => (await lists[section]!(username)).projects ?? [], [section, username]);
  const {answer: projects, hasFailed} = useAnswer(ask, changes);
  // Tested before the missing answer, so that a failed request doesn't show as loading.
  if (hasFailed) {
    return (
      <EmptyState
        icon={CloudOff}
        title={<FormattedMessage id="vn.community.myStuff.couldNotLoad" defaultMessage="Couldn't load." />}
      >
        <button type="button" className="button" onClick={onRetry}>
          <FormattedMessage id="vn.community.myStuff.tryAgain" defaultMessage="Try again" />
        </button>
      </EmptyState>
    );
  }
  if (!projects) return <Loading />;
  if (projects.length === 0)
    return <EmptyState icon={icons[section]} title={<FormattedMessage {...empty[section]} />} />;
  // The user's own projects get rows with actions, and the other lists get cards that only link to
  // the project's page.
  if (section === 'projects') return <ProjectList projects={projects} featured={featured} actions={actions} />;
  return (
    <div className={styles.cards}>
      {projects.map(project => (
        <ProjectCard key={project.id} project={project} />
      ))}
    </div>
  );
}
