/*
 * Shows the account window in two states, chosen by the username in the store: an invitation with
 * the button that starts the login, or a greeting for who is signed in, both above the same list
 * of features. start hands the login to signIn, which closes the window itself on success, so only
 * failures come back to be shown. Progress and errors come from two places, the window's own state
 * and the store, and are merged before drawing. The components below the window lay out its parts.
 */
import {Activity, CircleAlert, Cloud, GitBranch, UserRound, Users, type LucideIcon} from 'lucide-react';
import {useEffect, useRef, useState, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {useStore} from 'react-redux';
import {failureText} from '../../../ui/accounts/accounts-client';
import {cancelTalvoLogin} from '../../../ui/accounts/talvo-client';
import {areTokensKept} from '../../../ui/accounts/tokens';
import {Spinner} from '../../../ui/controls/spinner';
import {addresses} from '../../../ui/desktop/brand';
import {classes} from '../../../ui/styles/classes';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch, useAppSelector, type AppState} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {signIn} from './follow-account';
import styles from './talvo-login.module.css';
import {UserAvatar} from './user-avatar';

const messages = defineMessages({
  title: {id: 'vn.talvoLogin.title', defaultMessage: 'Sign in with Ovelt Accounts'},
  infoTitle: {id: 'vn.talvoLogin.infoTitle', defaultMessage: 'Ovelt Accounts in Ovelt'},
  activityTitle: {id: 'vn.talvoLogin.feature.activity.title', defaultMessage: "Show what you're editing"},
  activityText: {
    id: 'vn.talvoLogin.feature.activity.desc',
    defaultMessage: 'Share Ovelt activity on your Ovelt Accounts profile.'
  },
  cloudTitle: {id: 'vn.talvoLogin.feature.cloud.title', defaultMessage: 'Cloud themes and settings'},
  cloudText: {
    id: 'vn.talvoLogin.feature.cloud.desc',
    defaultMessage: 'Sync themes and settings across devices when signed in.'
  },
  gitTitle: {id: 'vn.talvoLogin.feature.git.title', defaultMessage: 'Ovelt Git in the Git window'},
  gitText: {
    id: 'vn.talvoLogin.feature.git.desc',
    defaultMessage: 'Create repos on {host}, push your project, and clone others.'
  },
  friendsTitle: {id: 'vn.talvoLogin.coming.friends.title', defaultMessage: 'Friends and collab invites'},
  friendsText: {
    id: 'vn.talvoLogin.coming.friends.desc',
    defaultMessage: 'See online friends on Ovelt and invite them to collab.'
  },
  unreachable: {
    id: 'vn.talvoLogin.unreachable',
    defaultMessage: "Couldn't reach Ovelt Accounts. Check your connection, then try again."
  }
});

/**
 * The host keeps a port that is not the default one. new URL throws on what is not a full address,
 * so an empty accountGit has to be sorted out before it gets here.
 */
const hostOf = (address: string): string => new URL(address).host;

/** Signs in and, for who is signed in, tells what that is good for. */
export default function TalvoLoginModal() {
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  // signIn is a plain function and cannot call hooks, so it is handed the store.
  const store = useStore<AppState>();
  const {username, status, error} = useAppSelector(state => state.scratchGui.talvo);
  // True from the click until signIn has settled, whatever the store's status says in between.
  const [isBusy, setIsBusy] = useState(false);
  // The failure of a login started in this window, in words for the user; null while there is
  // none.
  const [ownError, setOwnError] = useState<string | null>(null);
  const main = useRef<HTMLButtonElement>(null);
  // Runs once, after the first drawing, so that Enter starts the login. Who is already signed in
  // has no such button, and the ref is then still null.
  useEffect(() => main.current?.focus(), []);
  // The store may report a running login that was not started by this window's button; the button
  // is disabled then too.
  const isWorking = isBusy || status === 'logging-in';
  // The window's own text wins over the message that signIn has put in the store for the same
  // failure. During a new attempt start has cleared the first and the second is held back, so an
  // old error does not stand beside the spinner.
  const shownError = ownError ?? (isWorking ? null : error);
  // Serves the Close and Not now buttons as well as the window's own closing. The login is
  // cancelled first, so that none goes on behind a closed window. When it then fails with the code
  // 'aborted', signIn returns null and no error is shown.
  const close = (): void => {
    cancelTalvoLogin();
    dispatch(closeModal('talvoLoginModal'));
  };
  const start = (): void => {
    // Disables the button without waiting for the store to report the login, so a second click
    // does not start a second one.
    setIsBusy(true);
    setOwnError(null);
    // A login that was given up comes back as null and passes the catch by. The finally stands
    // after the catch, so the button is freed after success, failure and giving up alike.
    signIn(store)
      .catch(failure => {
        setOwnError(failureText(failure, formatMessage(messages.unreachable)));
      })
      .finally(() => setIsBusy(false));
  };
  // Which state is drawn hangs on the username alone, so an open window changes from one to the
  // other in place when the account does.
  return (
    <WindowedModal
      id="talvoLoginModal"
      contentLabel={formatMessage(username ? messages.infoTitle : messages.title)}
      width={440}
      height={480}
      minWidth={320}
      minHeight={320}
      maximizable={false}
      centered
      onRequestClose={close}
    >
      <div className={styles.body}>
        {username ? <SignedIn username={username} /> : <SignedOut />}
        <h3 className={styles.title}>
          <FormattedMessage id="vn.talvoLogin.unlocks" defaultMessage="What you unlock" />
        </h3>
        <ul>
          <Row icon={Activity} title={messages.activityTitle} text={messages.activityText} />
          <Row icon={Cloud} title={messages.cloudTitle} text={messages.cloudText} />
          {addresses.accountGit && (
            <Row
              icon={GitBranch}
              title={messages.gitTitle}
              text={messages.gitText}
              host={hostOf(addresses.accountGit)}
            />
          )}
        </ul>
        <h3 className={styles.title}>
          <FormattedMessage id="vn.talvoLogin.comingSoon" defaultMessage="Coming soon" />
        </h3>
        <ul>
          <Row icon={Users} title={messages.friendsTitle} text={messages.friendsText} isComing />
        </ul>
      </div>
      <footer className={styles.foot}>
        {shownError && (
          <p className={styles.problem} role="alert">
            <CircleAlert size={16} />
            {shownError}
          </p>
        )}
        <div className={styles.buttons}>
          {username ? (
            <button type="button" className="button button-primary" onClick={close}>
              <FormattedMessage id="vn.talvoLogin.close" defaultMessage="Close" />
            </button>
          ) : (
            <>
              <button type="button" className="button" onClick={close}>
                <FormattedMessage id="vn.talvoLogin.notNow" defaultMessage="Not now" />
              </button>
              <button type="button" className="button button-primary" disabled={isWorking} ref={main} onClick={start}>
                {isWorking && <Spinner small />}
                {isWorking ? (
                  <FormattedMessage id="vn.talvoLogin.opening" defaultMessage="Opening Ovelt Accounts..." />
                ) : (
                  <FormattedMessage id="vn.talvoLogin.continue" defaultMessage="Continue with Ovelt Accounts" />
                )}
              </button>
            </>
          )}
        </div>
        <p className={styles.note}>
          <FormattedMessage
            id="vn.talvoLogin.footnote"
            defaultMessage="Secure sign-in on {link}. Your account powers presence, cloud sync, and Ovelt Git."
            values={{
              link: (
                <a key="link" href={addresses.accountsLogin} target="_blank" rel="noopener noreferrer">
                  {hostOf(addresses.accountsLogin)}
                </a>
              )
            }}
          />
        </p>
      </footer>
    </WindowedModal>
  );
}

/**
 * The warning about the key store is decided anew at each drawing, by asking areTokensKept; it
 * stands here because it matters only to who has something to lose by closing the program.
 */
const SignedIn = ({username}: {username: string}) => (
  <Intro picture={<UserAvatar username={username} size={40} />}>
    <h2>
      <FormattedMessage id="vn.talvoLogin.infoHeadline" defaultMessage="Ovelt Accounts in Ovelt" />
    </h2>
    <p>
      <FormattedMessage
        id="vn.talvoLogin.infoSubtitle"
        defaultMessage="You're signed in as {username}. Here's what your account enables."
        values={{username}}
      />
    </p>
    {!areTokensKept() && (
      <p className={styles.warning}>
        <FormattedMessage
          id="vn.talvoLogin.notKept"
          defaultMessage="This computer has no key store: you'll have to sign in again after closing Ovelt."
        />
      </p>
    )}
  </Intro>
);

/**
 * Has the logo where SignedIn has the avatar, since there is no user yet whose picture could be
 * shown.
 */
const SignedOut = () => (
  <Intro picture={<Logo />}>
    <h2>
      <FormattedMessage id="vn.talvoLogin.headline" defaultMessage="Connect Ovelt to Ovelt Accounts" />
    </h2>
    <p>
      <FormattedMessage
        id="vn.talvoLogin.subtitle"
        defaultMessage="Sign in for presence, your profile picture, and cloud sync of themes and settings."
      />
    </p>
  </Intro>
);

/**
 * The common head of both states, which keeps picture and text in the same places when one gives
 * way to the other.
 */
const Intro = ({picture, children}: {picture: ReactNode; children: ReactNode}) => (
  <header className={styles.intro}>
    {picture}
    <div>{children}</div>
  </header>
);

/** The service's own, once it has loaded. */
function Logo() {
  // Turns true once and stays so. If the picture cannot be loaded, onLoad does not fire and the
  // user icon remains in its place.
  const [isLoaded, setIsLoaded] = useState(false);
  // The img is in the page from the start, only hidden, because it has to load for onLoad to be
  // called. Drawn only after isLoaded, it would never get there.
  return (
    <span className={classes(!isLoaded && styles.brand)}>
      {!isLoaded && <UserRound size={20} />}
      <img
        src={`${addresses.accountsLogin}/logo.png`}
        width={40}
        height={40}
        alt=""
        draggable={false}
        hidden={!isLoaded}
        onLoad={() => setIsLoaded(true)}
      />
    </span>
  );
}

interface RowProps {
  icon: LucideIcon;
  title: MessageDescriptor;
  text: MessageDescriptor;
  /**
   * Fills {host} in the text. Texts without that placeholder ignore it, so the other rows leave it
   * out.
   */
  host?: string;
  /**
   * Marks a feature that is only announced; it changes the style of the row and nothing else.
   */
  isComing?: boolean;
}

/**
 * icon is renamed to Icon because JSX takes a lower-case tag for an HTML element. The messages are
 * spread into FormattedMessage, which takes id and defaultMessage as props.
 */
const Row = ({icon: Icon, title, text, host, isComing}: RowProps) => (
  <li className={classes(isComing && styles.coming)}>
    <Icon size={18} />
    <span>
      <b>
        <FormattedMessage {...title} />
      </b>
      <FormattedMessage {...text} values={{host}} />
    </span>
  </li>
);
