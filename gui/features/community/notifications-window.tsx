/*
 * Shows the signed-in user's notifications in a window and keeps the list current while it is
 * open. The fetched answer is merged with what arrives by subscription and what window events
 * report as removed. Each entry then becomes a row of one of three forms: a message in its
 * sender's words, a notice from the service, or something a user did. All three end in the same
 * two layouts, one with an avatar and one with only an icon. Fetching the list also marks the
 * notifications as read.
 */
import {Bell, CloudOff} from 'lucide-react';
import {useEffect, useState, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {useAccount} from '../../../ui/accounts/account-session';
import {
  fetchTalvoNotifications,
  markTalvoNotificationsRead,
  subscribeTalvoNotifications,
  type TalvoNotification
} from '../../../ui/accounts/talvo-client';
import type {AccountUser} from '../../../ui/accounts/tokens';
import {addresses} from '../../../ui/desktop/brand';
import {EmptyState} from '../../../ui/controls/empty-state';
import {classes} from '../../../ui/styles/classes';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {UserAvatar} from '../accounts/user-avatar';
import {useAppDispatch} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import {CommunityLink} from './community-link';
import {relativeTimeLabel} from './figures';
import {communityProjectPath} from './links';
import {NotificationIcon, NotificationText} from './notification-text';
import {useAnswer} from './use-answer';
import {NOTIFICATIONS_WINDOW} from './window-ids';
import styles from './notifications-window.module.css';

const messages = defineMessages({
  title: {id: 'vn.menuBar.notifications', defaultMessage: 'Notifications'},
  loading: {id: 'vn.community.notifications.loading', defaultMessage: 'Loading…'},
  signIn: {id: 'vn.community.notifications.signIn', defaultMessage: 'Sign in to see your notifications.'},
  couldNotLoad: {id: 'vn.community.notifications.couldNotLoad', defaultMessage: "Couldn't load."},
  tryAgain: {id: 'vn.community.notifications.tryAgain', defaultMessage: 'Try again'},
  empty: {
    id: 'vn.community.notifications.empty',
    defaultMessage: 'Nothing yet. Activity on your projects shows up here.'
  }
});

/**
 * The list is mounted only for a signed-in user, so nothing is fetched or subscribed to before.
 * Its key is the user's id: a change of user discards the state, including what came for the
 * previous one.
 */
export default function NotificationsWindow() {
  const dispatch = useAppDispatch();
  const {user} = useAccount();
  return (
    <WindowedModal
      id={NOTIFICATIONS_WINDOW}
      contentLabel={useIntl().formatMessage(messages.title)}
      width={460}
      height={640}
      minWidth={480}
      minHeight={400}
      centered
      onRequestClose={() => dispatch(closeModal(NOTIFICATIONS_WINDOW))}
    >
      {user ? (
        // Another user begins anew.
        <NotificationsList key={user.id} user={user} />
      ) : (
        <EmptyState icon={Bell} title={<FormattedMessage {...messages.signIn} />} />
      )}
    </WindowedModal>
  );
}

async function askForNotifications(): Promise<TalvoNotification[]> {
  // Comes first, so that a failed fetch rejects before anything is marked as read.
  const list = await fetchTalvoNotifications();
  // They stay tinted here until the window opens anew.
  markTalvoNotificationsRead().then(
    () => window.dispatchEvent(new Event('vn:notifications-read')),
    () => {}
  );
  // Does not wait for the marking. If that fails, it is ignored and the event is not sent, but the
  // list still appears.
  return list;
}

function NotificationsList({user}: {user: AccountUser}) {
  // Counts the presses of the button; the new number makes `useAnswer` ask again.
  const [tries, setTries] = useState(0);
  const {answer, hasFailed} = useAnswer(askForNotifications, tries);
  /** What has come and gone since. */
  const [news, setNews] = useState<{come: TalvoNotification[]; gone: string[]}>({come: [], gone: []});
  // Runs once per mount. News are kept apart from the answer, so those that come before it has
  // arrived are not lost.
  useEffect(() => {
    // Keeps only the id, which also works when the notification itself arrives later.
    const remove = ({detail}: CustomEvent<TalvoNotification>): void =>
      setNews(({come, gone}) => ({come, gone: [...gone, detail.id]}));
    window.addEventListener('vn:notifications-removed', remove as EventListener);
    const end = subscribeTalvoNotifications(one => setNews(({come, gone}) => ({come: [one, ...come], gone})));
    return () => {
      end();
      window.removeEventListener('vn:notifications-removed', remove as EventListener);
    };
  }, []);
  // One that came by subscription may be in the answer as well. The answer's copy is kept, since
  // two rows with one id would share a React key.
  const come = news.come.filter(one => !answer?.some(({id}) => id === one.id));
  // With c newly come, b and a in the answer and b removed, this gives c, a. Without an answer it
  // stays empty-handed, which below means loading, whereas an empty list means there is nothing to
  // show.
  const list = answer && [...come, ...answer].filter(({id}) => !news.gone.includes(id));

  if (hasFailed) {
    return (
      <EmptyState icon={CloudOff} title={<FormattedMessage {...messages.couldNotLoad} />}>
        <button type="button" className="button" onClick={() => setTries(tries + 1)}>
          <FormattedMessage {...messages.tryAgain} />
        </button>
      </EmptyState>
    );
  }
  if (!list) {
    return (
      <p className={styles.loading}>
        <FormattedMessage {...messages.loading} />
      </p>
    );
  }
  if (list.length === 0) return <EmptyState icon={Bell} title={<FormattedMessage {...messages.empty} />} />;
  return (
    <ul className={styles.list}>
      {list.map(one => (
        <Row key={one.id} of={one} own={user.username} />
      ))}
    </ul>
  );
}

/** Told by the service itself, not by a user. */
const SYSTEM = ['standing', 'moderation', 'news', 'report_update'];
/**
 * One to twenty characters, the first a letter or digit: "a_b-1" passes, "_ab" and "two words" do
 * not. Null and undefined are tested as empty text and fail.
 */
const isUsername = (text: unknown): text is string => /^[a-z\d][\w-]{0,19}$/i.test(String(text ?? ''));
const userPath = (name: unknown): string => `/users/${encodeURIComponent(String(name))}`;
/**
 * A comment id of 7 gives "#comment-id-7", to be appended to the page's path; without an id
 * nothing is appended.
 */
const anchorOf = ({commentId}: TalvoNotification): string =>
  commentId ? `#comment-id-${encodeURIComponent(String(commentId))}` : '';

function Row({of, own}: {of: TalvoNotification; own: string}) {
  const {type = '', title, actor, from} = of;
  // A missing or unreadable time becomes NaN or 0, fails the comparison below and leaves the time
  // blank.
  const age = Number(of.created || of.timestamp);
  let content: ReactNode;
  if (type === 'notification') content = <General of={of} />;
  else if (SYSTEM.includes(type)) {
    const text = <NotificationText of={of} />;
    content = <System of={of}>{of.newsId ? <CommunityLink to="/news">{text}</CommunityLink> : text}</System>;
  } else {
    // The title may hold the user's name. If it has the form of one, it goes before `actor` and
    // `from`; otherwise it is the last resort.
    const isName = isUsername(title) && title.toLowerCase() !== 'vantelle';
    const sender = isName ? title : String(actor || from || title || '');
    // The text would be a sentence without its subject, so there is no row.
    if (!sender) return null;
    content = (
      <Sender name={sender} of={of}>
        <Target of={of} own={own}>
          <NotificationText of={of} />
        </Target>
      </Sender>
    );
  }
  return (
    <li className={classes(styles.row, !of.read && styles.unread)}>
      {content}
      <time>{age > 0 && relativeTimeLabel(age)}</time>
    </li>
  );
}

/** Links the text to what it is about. */
function Target({of, own, children}: {of: TalvoNotification; own: string; children: ReactNode}) {
  // The first case that fits decides: group, project, profile, then plain text. A group
  // notification without a tag goes on to the later cases. For a profile comment without
  // `profile`, the profile is the reader's own.
  const {type = '', group_tag, projectId, profile} = of;
  if (type.startsWith('group_') && group_tag && addresses.accountsLogin) {
    return (
      <CommunityLink to={`${addresses.accountsLogin}/groups/${encodeURIComponent(String(group_tag))}`}>
        {children}
      </CommunityLink>
    );
  }
  if (projectId) {
    return <CommunityLink to={communityProjectPath(String(projectId)) + anchorOf(of)}>{children}</CommunityLink>;
  }
  if (type === 'profile_comment' || profile) {
    return <CommunityLink to={userPath(profile || own) + anchorOf(of)}>{children}</CommunityLink>;
  }
  return children;
}

/**
 * The avatar and the name lead to the same page. The first link is therefore left out of the tab
 * order and hidden from screen readers, so that it is not met twice.
 */
function Sender({name, of, children}: {name: string; of: TalvoNotification; children: ReactNode}) {
  return (
    <>
      <CommunityLink to={userPath(name)} className={styles.sender} tabIndex={-1} aria-hidden>
        <UserAvatar username={name} size={40} />
        <NotificationIcon of={of} />
      </CommunityLink>
      <p>
        <CommunityLink to={userPath(name)} className={styles.name}>
          {name}
        </CommunityLink>{' '}
        {children}
      </p>
    </>
  );
}

function System({of, children}: {of: TalvoNotification; children: ReactNode}) {
  return (
    <>
      <span className={styles.system}>
        <NotificationIcon of={of} />
      </span>
      <p>{children}</p>
    </>
  );
}

/** A message in the words of whoever sent it. */
function General({of}: {of: TalvoNotification}) {
  const {title, from, actor, body, content, channelName, source, projectId} = of;
  // The title serves as the name here, and only its form tells whether it is a user or a heading.
  const name = String(title || from || actor || '');
  const message = String(body || content || '');
  const origin = typeof source === 'string' ? source : '';
  // A name equal to the source is not treated as a user, whatever its case: title "News" with
  // source "news" gets the system layout.
  const isSender = isUsername(name) && !['vantelle', origin.toLowerCase()].includes(name.toLowerCase());
  const text = isSender ? stripSenderPrefix(name, message) : message;
  if (!name && !message) return <span className={styles.nothing} />;

  const isAddress = /^https?:\/\//.test(origin);
  // A project goes before an address in `source`; with neither, the row as a whole has no link.
  const to = projectId ? communityProjectPath(String(projectId)) + anchorOf(of) : isAddress ? origin : null;
  // If the whole is to be a link, addresses within the text stay plain, as links cannot be nested.
  // The heading is left out when there is no text, because the name then takes the text's place.
  const said = (
    <>
      {!isSender && text && name !== text && <b className={styles.head}>{name}</b>}
      {to ? text || name : linkifyText(text || name)}
      {channelName ? ` in #${String(channelName)}` : ''}
    </>
  );
  const linked = to ? <CommunityLink to={to}>{said}</CommunityLink> : said;
  if (isSender) {
    return (
      <Sender name={name} of={of}>
        {linked}
      </Sender>
    );
  }
  // The source is named only if it is not an address, which serves as a link at most.
  return (
    <System of={of}>
      {linked} {origin && origin !== 'vantelle' && !isAddress && <span className={styles.source}>{origin}</span>}
    </System>
  );
}

/** The sender's name stands before the message already. */
function stripSenderPrefix(name: string, text: string): string {
  // Only meaningful if the text begins with the name, which the next check decides. For "Ann",
  // "Ann: hi" leaves ": hi" and ends as "hi", while "Anna left" leaves "a left", begins with a
  // letter and is returned whole.
  const rest = text.slice(name.length);
  // The name may only be how the first word begins.
  if (!text.toLowerCase().startsWith(name.toLowerCase()) || /^[\p{L}\p{N}_]/u.test(rest)) return text;
  return rest.replace(/^[\s:.,—-]+/, '');
}

/**
 * Splitting by a pattern with a group keeps the matches, so addresses stand at the odd places:
 * "see X now", with X an address, gives "see ", X, " now". A text that begins with an address
 * starts with an empty part, which keeps this order.
 */
const linkifyText = (text: string): ReactNode[] =>
  text.split(/(https?:\/\/\S+)/).map((part, i) =>
    i % 2 === 1 ? (
      <CommunityLink key={i} to={part} className={styles.address}>
        {part}
      </CommunityLink>
    ) : (
      part
    )
  );
