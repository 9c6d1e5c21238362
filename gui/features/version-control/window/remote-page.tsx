/*
 * Manages the remotes of the repository and exchanges commits with them. What is shown comes from
 * the store by way of `useGit`, and the actions go back to the store inside `run`, so a notice of
 * success is reached only if the store call has not thrown. The chosen remote is handed down from
 * `Page`, typed texts lie in the window's shared map, and the token lies in `gitTokenHolder`, so
 * none of them is lost when another page is shown. Push, pull and fetch share that one remote.
 */
import {Cloud, Download, Plus, RefreshCw, Trash2, Upload, type LucideIcon} from 'lucide-react';
import {useSyncExternalStore, type ReactNode} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../../ui/controls/empty-state';
import {RemoveButton} from '../../../../ui/controls/remove-button';
import {SelectMenu} from '../../../../ui/controls/select-menu';
import {addresses} from '../../../../ui/desktop/brand';
import {signIn} from '../remotes/credentials';
import {gitTokenHolder} from '../remotes/git-token';
import * as store from '../store';
import {CloneForm} from './clone-form';
import {ConfigSection} from './config-section';
import {exampleAddress, hostingServices} from './hosting-services';
import {BranchChip} from './pieces';
import {useGit} from './use-git';
import {useTyped} from './use-typed';
import styles from './window.module.css';

const texts = {
  heading: {id: 'vn.git.remote.heading', defaultMessage: 'Remotes'},
  none: {id: 'vn.git.remote.none', defaultMessage: 'No remotes yet. Add one below to push your project.'},
  remove: {id: 'vn.git.remote.remove', defaultMessage: 'Remove remote'},
  service: {id: 'vn.git.remote.service', defaultMessage: 'Service'},
  servicePlaceholder: {id: 'vn.git.remote.servicePlaceholder', defaultMessage: 'Select a Git hosting service…'},
  serviceOther: {id: 'vn.git.remote.serviceOther', defaultMessage: 'Other'},
  add: {id: 'vn.git.remote.add', defaultMessage: 'Add remote'},
  name: {id: 'vn.git.remote.name', defaultMessage: 'Name'},
  address: {id: 'vn.git.remote.address', defaultMessage: 'Address'},
  required: {id: 'vn.git.error.remoteRequired', defaultMessage: 'Remote name and URL are required'},
  token: {id: 'vn.git.remote.token', defaultMessage: 'Personal access token (PAT)'},
  tokenPlaceholder: {id: 'vn.git.remote.tokenPlaceholder', defaultMessage: 'Personal access token…'},
  tokenHelp: {
    id: 'vn.git.remote.tokenHelp',
    defaultMessage: 'Personal access token for authentication when pushing or cloning.'
  },
  tokenLink: {id: 'vn.git.remote.tokenLink', defaultMessage: 'Generate one on {service}'},
  push: {id: 'vn.git.remote.push', defaultMessage: 'Push'},
  pushBranch: {id: 'vn.git.remote.pushBranch', defaultMessage: 'Push a branch'},
  pushHelp: {
    id: 'vn.git.remote.pushHelp',
    defaultMessage: 'Creates the branch on the remote and sets it as upstream (like git push -u).'
  },
  pull: {id: 'vn.git.remote.pull', defaultMessage: 'Pull'},
  pullBranch: {id: 'vn.git.remote.pullBranch', defaultMessage: 'Pull into current branch'},
  pullHelp: {
    id: 'vn.git.remote.pullHelp',
    defaultMessage:
      'Fetches from the remote and fast-forwards your current branch (git pull). Needs a checked-out local branch.'
  },
  noBranch: {id: 'vn.git.remote.noBranch', defaultMessage: 'no branch (detached HEAD)'},
  fetch: {id: 'vn.git.remote.fetch', defaultMessage: 'Fetch'},
  fetchLabel: {id: 'vn.git.remote.fetchLabel', defaultMessage: 'Fetch from remote'},
  fetchHelp: {
    id: 'vn.git.remote.fetchHelp',
    defaultMessage:
      'Downloads remote branches and tags without touching your project (like git fetch). New origin/… refs then show up in History and Branches.'
  },
  noneOption: {id: 'vn.git.remote.noneOption', defaultMessage: 'No remotes'},
  branch: {id: 'vn.git.remote.branch', defaultMessage: 'Branch'},
  remote: {id: 'vn.git.remote.remote', defaultMessage: 'Remote'},
  cloneHeading: {id: 'vn.git.remote.cloneHeading', defaultMessage: 'Clone another repository'},
  cloneHelp: {
    id: 'vn.git.remote.cloneHelp',
    defaultMessage:
      'Open a different project from a remote URL, like switching repositories in an IDE. You are asked before commits are lost that are nowhere else.'
  },
  pushed: {id: 'vn.git.notice.pushDone', defaultMessage: 'Pushed {branch} to {remote}.'},
  upToDate: {id: 'vn.git.notice.pullNoUpdate', defaultMessage: 'Already up to date.'},
  pulled: {id: 'vn.git.notice.pullDone', defaultMessage: 'Pulled the latest changes.'},
  fetched: {id: 'vn.git.notice.fetchDone', defaultMessage: 'Fetched from the remote.'}
} satisfies Record<string, MessageDescriptor>;

/** Which remote push, pull and fetch mean. It stays chosen for as long as the window is open. */
export interface RemoteChoice {
  /**
   * Name of the remote, or an empty string if the repository has none. The empty string turns the
   * three buttons of `Exchange` off.
   */
  remote: string;
  setRemote(name: string): void;
}

export function RemotePage({choice}: {choice: RemoteChoice}) {
  return (
    <>
      <h2 className={styles.title}>
        <FormattedMessage {...texts.heading} />
      </h2>
      <RemoteList />
      <div className={styles.form}>
        <AddRemote />
        <Token />
      </div>
      <Exchange {...choice} />
      <h3 className="section">
        <FormattedMessage {...texts.cloneHeading} />
      </h3>
      <p className={`hint ${styles.help}`}>
        <FormattedMessage {...texts.cloneHelp} />
      </p>
      <CloneForm />
      <ConfigSection />
    </>
  );
}

function RemoteList() {
  const {state, vm, isBusy, run} = useGit();
  const {formatMessage} = useIntl();
  // The hooks above have already run here, so returning early does not change their order between
  // renders when the first remote is added or the last one removed.
  if (!state.remotes.length) return <EmptyState icon={Cloud} title={<FormattedMessage {...texts.none} />} />;
  return (
    <ul className={styles.list}>
      {state.remotes.map(({name, url}) => (
        <li key={name}>
          <Cloud size={16} />
          <b>{name}</b>
          <span className={`${styles.name} ${styles.quiet}`} title={url}>
            {url}
          </span>
          <RemoveButton
            icon={Trash2}
            title={formatMessage(texts.remove)}
            label={`${formatMessage(texts.remove)}: ${name}`}
            disabled={isBusy}
            onClick={() => void run(() => store.removeRemoteEntry({vm, name}))}
          />
        </li>
      ))}
    </ul>
  );
}

/**
 * Sets a caption, a row of controls and an optional hint below one another. The caption is a plain
 * span and not tied to a control, so each input or menu put inside needs an `aria-label` of its
 * own.
 */
const Named = ({label, help, children}: {label: MessageDescriptor; help?: ReactNode; children: ReactNode}) => (
  <div className={styles.named}>
    <FormattedMessage {...label} tagName="span" />
    <div className={styles.lineUp}>{children}</div>
    {help && <p className="hint">{help}</p>}
  </div>
);

function AddRemote() {
  const {vm, isBusy, run, fail} = useGit();
  const {formatMessage} = useIntl();
  // The names given to `useTyped` are keys in one map for the whole window, so a second field with
  // the same key would share its text with this one.
  const [service, setService] = useTyped('service');
  // "origin" stands here only until something is typed. Once the user clears the field, an empty
  // string is stored and stays, and `add` then asks for a name.
  const [name, setName] = useTyped('remote name', 'origin');
  const [url, setUrl] = useTyped('remote address');
  const add = (): void => {
    // Trimmed before the check, so a name of blanks only becomes empty and is refused, and "origin
    // " is added as "origin".
    const remote = {vm, name: name.trim(), url: url.trim()};
    if (!remote.name || !remote.url) return fail(formatMessage(texts.required));
    void run(async () => {
      // The address is cleared only after the remote has been added. On a failure the line below
      // is skipped, and the user can correct what was typed. The name stays in both cases.
      await store.addRemoteEntry(remote);
      setUrl('');
    });
    return undefined;
  };
  // The empty value stands for no choice yet and matches the initial text of `service`, so the
  // menu begins with the prompt. The service is not passed to the store: it only helps to fill in
  // the address.
  const services = [
    {value: '', label: formatMessage(texts.servicePlaceholder)},
    ...hostingServices.map(({id, name: label}) => ({value: id, label})),
    {value: 'other', label: formatMessage(texts.serviceOther)}
  ];
  return (
    <>
      <Named label={texts.service}>
        <SelectMenu
          className={styles.grow}
          ariaLabel={formatMessage(texts.service)}
          options={services}
          value={service}
          onChange={chosen => {
            // The choice is kept on its own, as it cannot be told from the address once the user
            // has edited that.
            setService(chosen);
            const site = hostingServices.find(({id}) => id === chosen)?.site;
            // Replaces whatever is in the address field. A known site is entered with a slash at
            // its end, so that the user goes on with the path; a choice for which no site is found
            // empties the field.
            setUrl(site ? `${site}/` : '');
          }}
        />
      </Named>
      <form
        onSubmit={event => {
          // Without this the browser would submit the form itself and load the page anew. As a
          // form, it also adds the remote when Enter is pressed in one of the two fields.
          event.preventDefault();
          add();
        }}
      >
        <Named label={texts.add}>
          <input
            className={`field ${styles.short}`}
            aria-label={formatMessage(texts.name)}
            placeholder="origin"
            value={name}
            disabled={isBusy}
            onChange={event => setName(event.target.value)}
          />
          <input
            className={`field ${styles.grow}`}
            aria-label={formatMessage(texts.address)}
            placeholder={exampleAddress}
            value={url}
            disabled={isBusy}
            onChange={event => setUrl(event.target.value)}
          />
          <button
            type="submit"
            className={`icon-button ${styles.bordered}`}
            title={formatMessage(texts.add)}
            aria-label={formatMessage(texts.add)}
            disabled={isBusy}
          >
            <Plus size={16} />
          </button>
        </Named>
      </form>
    </>
  );
}

function Token() {
  const {formatMessage} = useIntl();
  // The token is read from a holder outside React and written back with each keystroke, so there
  // is no step of saving it. The subscription renders the field again when the holder tells of a
  // change.
  const token = useSyncExternalStore(gitTokenHolder.subscribe, gitTokenHolder.get);
  // The first hosting service is the one named in the link. It is undefined if the list is empty,
  // so the link needs both a service and the address of its token page; otherwise only the general
  // hint is shown.
  const [service] = hostingServices;
  const help = (
    <>
      <FormattedMessage {...texts.tokenHelp} />{' '}
      {service && addresses.gitTokenPage && (
        <>
          <a href={addresses.gitTokenPage} target="_blank" rel="noreferrer">
            <FormattedMessage {...texts.tokenLink} values={{service: service.name}} />
          </a>{' '}
          →
        </>
      )}
    </>
  );
  return (
    <Named label={texts.token} help={help}>
      <input
        type="password"
        className={`field ${styles.grow}`}
        aria-label={formatMessage(texts.token)}
        placeholder={formatMessage(texts.tokenPlaceholder)}
        autoComplete="off"
        value={token}
        onChange={event => gitTokenHolder.set(event.target.value)}
      />
    </Named>
  );
}

/** Push, pull and fetch. */
function Exchange({remote, setRemote}: RemoteChoice) {
  // The three actions are built alike: call the store inside `run` with the chosen remote and a
  // fresh `signIn()`, then tell of the success. An error skips the notice and is shown by `run`.
  const {state, vm, title, isBusy, run, succeed} = useGit();
  const {formatMessage} = useIntl();
  const {remotes, branches, repo} = state;
  // May name a branch that has been deleted since it was chosen, as the text outlives changes of
  // the list. The next line therefore checks it against `branches`.
  const [chosen, setChosen] = useTyped('branch to push');
  // Takes the first candidate that exists: the user's choice, the current branch, "main", then the
  // first in the list. With nothing chosen, a detached HEAD and the branches "dev" and "test", the
  // first three fail and "dev" is taken. Without branches the result is empty, which turns Push
  // off.
  const branch = [chosen, repo.branch, 'main', branches[0]].find(name => name && branches.includes(name)) ?? '';

  const push = (): void =>
    void run(async () => {
      // Pushes the branch shown in the menu, which need not be the one that is checked out.
      await store.pushBranch({vm, remote, branch, onAuth: signIn()});
      succeed(formatMessage(texts.pushed, {branch, remote}));
    });
  const pull = (): void =>
    void run(async () => {
      // Unlike push, this passes the project's title as the label of a restore point. No branch is
      // passed either, which is why the button depends on `repo.branch`.
      const {kind} = await store.pullBranch({vm, remote, onAuth: signIn(), restorePointLabel: title});
      // Only "fast-forwarded" is told as new changes; each other kind that comes back without an
      // error reads as already up to date.
      succeed(formatMessage(kind === 'fast-forwarded' ? texts.pulled : texts.upToDate));
    });
  const fetch = (): void =>
    void run(async () => {
      // Neither `vm` nor a branch is needed here, so fetching stays possible with a detached HEAD.
      await store.fetchRemote({remote, onAuth: signIn()});
      succeed(formatMessage(texts.fetched));
    });

  // Without remotes the list holds one empty name. It matches the empty `remote`, so the menu has
  // a selected entry, labelled "No remotes", though it is disabled.
  const names = remotes.length ? remotes.map(({name}) => name) : [''];
  // One element, placed in all three rows. Each copy shows and sets the same choice, so picking a
  // remote for Push also changes it for Pull and Fetch.
  const remoteMenu = (
    <SelectMenu
      className={styles.short}
      ariaLabel={formatMessage(texts.remote)}
      options={names.map(value => ({value, label: value || formatMessage(texts.noneOption)}))}
      value={remote}
      disabled={isBusy || !remotes.length}
      onChange={setRemote}
    />
  );
  // Called as a function and not used as a component: a component defined in here would be a new
  // type at each render, and React would mount the buttons anew, losing the focus. `isPossible`
  // adds what the action itself needs to the common conditions, which are a remote and nothing
  // else running.
  const button = (label: MessageDescriptor, Icon: LucideIcon, isPossible: boolean, act: () => unknown): ReactNode => (
    <button
      type="button"
      className={`button button-primary ${styles.act}`}
      disabled={isBusy || !remote || !isPossible}
      onClick={() => void act()}
    >
      <Icon size={16} />
      <FormattedMessage {...label} />
    </button>
  );
  return (
    <div className={`${styles.form} ${styles.exchange}`}>
      <Named label={texts.pushBranch} help={<FormattedMessage {...texts.pushHelp} />}>
        {remoteMenu}
        <SelectMenu
          className={styles.grow}
          ariaLabel={formatMessage(texts.branch)}
          options={branches.map(value => ({value, label: value}))}
          value={branch}
          disabled={isBusy}
          onChange={setChosen}
        />
        {button(texts.push, Upload, branch !== '', push)}
      </Named>
      <Named label={texts.pullBranch} help={<FormattedMessage {...texts.pullHelp} />}>
        {remoteMenu}
        <span className={styles.grow}>
          {repo.branch ? (
            <BranchChip name={repo.branch} isCurrent />
          ) : (
            <span className={styles.quiet}>
              <FormattedMessage {...texts.noBranch} />
            </span>
          )}
        </span>
        {button(texts.pull, Download, repo.branch !== null, pull)}
      </Named>
      <Named label={texts.fetchLabel} help={<FormattedMessage {...texts.fetchHelp} />}>
        {remoteMenu}
        <span className={styles.grow} />
        {button(texts.fetch, RefreshCw, true, fetch)}
      </Named>
    </div>
  );
}
