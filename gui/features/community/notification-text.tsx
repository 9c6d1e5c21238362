/*
 * Turns a notification into an icon and a translated sentence. Its type is looked up in one table
 * that gives the icon and either a fixed text or a function choosing one by the fields that are
 * filled. The chosen message is then formatted with one common set of values, of which it uses
 * those its placeholders name. Types without an entry still get a heart and a general sentence, so
 * new ones from the service can be shown.
 */
import {
  Bell,
  Flag,
  Gem,
  Heart,
  MessageSquare,
  Newspaper,
  Reply,
  ShieldAlert,
  Shuffle,
  UserPlus,
  type LucideIcon
} from 'lucide-react';
import {createElement, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import type {TalvoNotification} from '../../../ui/accounts/talvo-client';

/**
 * Most of these continue a sentence that begins with the user's name, so they start in lower case;
 * those about standing, moderation, news and reports are whole sentences. Each placeholder must be
 * among the values that `NotificationText` passes. Where a project's title may be missing, some
 * kinds have a second text without it, while the others put in `yourProject`.
 */
const texts = defineMessages({
  love: {id: 'vn.community.notifications.love', defaultMessage: 'loved {title}'},
  loveYours: {id: 'vn.community.notifications.loveYours', defaultMessage: 'loved your project'},
  comment: {id: 'vn.community.notifications.comment', defaultMessage: 'commented on {title}'},
  commentYours: {id: 'vn.community.notifications.commentYours', defaultMessage: 'commented on your project'},
  profileComment: {id: 'vn.community.notifications.profileComment', defaultMessage: 'commented on your profile'},
  replyPost: {id: 'vn.community.notifications.replyPost', defaultMessage: 'replied to your post'},
  replyOn: {id: 'vn.community.notifications.replyOn', defaultMessage: 'replied to your comment on {title}'},
  reply: {id: 'vn.community.notifications.reply', defaultMessage: 'replied to your comment'},
  purchase: {id: 'vn.community.notifications.purchase', defaultMessage: 'bought {title} for {amount} credits'},
  yourProject: {id: 'vn.community.notifications.yourProject', defaultMessage: 'your project'},
  donation: {id: 'vn.community.notifications.donation', defaultMessage: 'donated {amount} credits to you'},
  remix: {id: 'vn.community.notifications.remix', defaultMessage: 'remixed {title}'},
  remixYours: {id: 'vn.community.notifications.remixYours', defaultMessage: 'remixed your project'},
  follow: {id: 'vn.community.notifications.follow', defaultMessage: 'followed you'},
  mentionPost: {id: 'vn.community.notifications.mentionPost', defaultMessage: 'mentioned you in a post'},
  mentionOn: {id: 'vn.community.notifications.mentionOn', defaultMessage: 'mentioned you on {title}'},
  mention: {id: 'vn.community.notifications.mention', defaultMessage: 'mentioned you in a comment'},
  like: {id: 'vn.community.notifications.like', defaultMessage: 'liked your post'},
  repost: {id: 'vn.community.notifications.repost', defaultMessage: 'reposted your post'},
  groupInvite: {id: 'vn.community.notifications.groupInvite', defaultMessage: 'invited you to join {group}'},
  groupRequestAccepted: {
    id: 'vn.community.notifications.groupRequestAccepted',
    defaultMessage: 'accepted your request to join {group}'
  },
  groupRequestDeclined: {
    id: 'vn.community.notifications.groupRequestDeclined',
    defaultMessage: 'declined your request to join {group}'
  },
  groupKicked: {id: 'vn.community.notifications.groupKicked', defaultMessage: 'removed you from {group}'},
  groupBanned: {id: 'vn.community.notifications.groupBanned', defaultMessage: 'banned you from {group}'},
  groupOwnershipTransferred: {
    id: 'vn.community.notifications.groupOwnershipTransferred',
    defaultMessage: 'transferred {group} to you'
  },
  cosmeticGift: {id: 'vn.community.notifications.cosmeticGift', defaultMessage: 'sent you {cosmetic}'},
  itemReceived: {id: 'vn.community.notifications.itemReceived', defaultMessage: 'sent you {item}'},
  itemSold: {id: 'vn.community.notifications.itemSold', defaultMessage: 'bought {item} from you'},
  itemPurchased: {id: 'vn.community.notifications.itemPurchased', defaultMessage: 'you bought {item}'},
  standingReason: {
    id: 'vn.community.notifications.standingReason',
    defaultMessage: 'Your account standing is now {level}: {reason}'
  },
  standing: {id: 'vn.community.notifications.standing', defaultMessage: 'Your account standing is now {level}.'},
  moderatorMessage: {
    id: 'vn.community.notifications.moderatorMessage',
    defaultMessage: 'A moderator sent you a message.'
  },
  news: {id: 'vn.community.notifications.news', defaultMessage: 'New announcement: {title}'},
  reportOutcome: {id: 'vn.community.notifications.reportOutcome', defaultMessage: 'Your report was {outcome}.'},
  didSomething: {id: 'vn.community.notifications.didSomething', defaultMessage: 'did something'}
});

/**
 * The keys are compared with the notification's `action` and must stay as the service spells them,
 * while the message ids are free to differ. The cast allows a lookup by any string, but it also
 * hides that the result may be undefined: `NotificationText` falls back on `dismiss` for that
 * case.
 */
const outcomes = defineMessages({
  dismiss: {id: 'vn.community.notifications.outcome.dismiss', defaultMessage: 'reviewed; no action was taken'},
  warn_user: {
    id: 'vn.community.notifications.outcome.warnUser',
    defaultMessage: 'handled; the user was warned'
  },
  ban_user: {id: 'vn.community.notifications.outcome.banUser', defaultMessage: 'handled; the user was banned'},
  unshare_project: {
    id: 'vn.community.notifications.outcome.unshareProject',
    defaultMessage: 'handled; the project was unshared'
  }
}) as Record<string, MessageDescriptor>;

/**
 * Ties the table below to `texts`: a text that is renamed or removed there makes its uses here
 * fail the type check.
 */
type TextId = keyof typeof texts;

/** Each kind's icon and text; the text may depend on what is known. */
const kinds: Record<string, [LucideIcon, TextId | ((of: TalvoNotification) => TextId)]> = {
  love: [Heart, of => (of.projectTitle ? 'love' : 'loveYours')],
  like: [Heart, 'like'],
  comment: [MessageSquare, of => (of.projectTitle ? 'comment' : 'commentYours')],
  profile_comment: [MessageSquare, 'profileComment'],
  reply: [Reply, of => (of.post_id ? 'replyPost' : of.projectTitle ? 'replyOn' : 'reply')],
  mention: [Heart, of => (of.post_id ? 'mentionPost' : of.projectTitle ? 'mentionOn' : 'mention')],
  remix: [Shuffle, of => (of.projectTitle ? 'remix' : 'remixYours')],
  repost: [Shuffle, 'repost'],
  follow: [UserPlus, 'follow'],
  group_invite: [UserPlus, 'groupInvite'],
  group_request_accepted: [UserPlus, 'groupRequestAccepted'],
  group_request_declined: [UserPlus, 'groupRequestDeclined'],
  group_kicked: [ShieldAlert, 'groupKicked'],
  group_banned: [ShieldAlert, 'groupBanned'],
  group_ownership_transferred: [ShieldAlert, 'groupOwnershipTransferred'],
  cosmetic_gift: [Gem, 'cosmeticGift'],
  item_received: [Gem, 'itemReceived'],
  item_sold: [Gem, 'itemSold'],
  item_purchased: [Gem, 'itemPurchased'],
  purchase: [Gem, 'purchase'],
  donation: [Gem, 'donation'],
  standing: [ShieldAlert, of => (of.reason ? 'standingReason' : 'standing')],
  moderation: [ShieldAlert, 'moderatorMessage'],
  news: [Newspaper, 'news'],
  report_update: [Flag, 'reportOutcome'],
  notification: [Bell, 'didSomething']
};

/**
 * Looks only at the table's own keys. A type such as "constructor" would otherwise find a member
 * that every object inherits, and taking an icon and a text from it would fail. A missing type
 * becomes an empty string, has no entry and ends at the general text, too.
 */
const kindOf = ({type = ''}: TalvoNotification): (typeof kinds)[string] =>
  Object.hasOwn(kinds, type) ? kinds[type] : [Heart, 'didSomething'];

/**
 * The icon's component is known only at run time, so it is created from the table's value instead
 * of being written as a tag.
 */
export const NotificationIcon = ({of}: {of: TalvoNotification}): ReactNode => createElement(kindOf(of)[0], {size: 20});

/** What has happened, after the name of who did it. What others have written stands in bold. */
export function NotificationText({of}: {of: TalvoNotification}) {
  // Either the key of a text or a function that still has to choose one; it is resolved below.
  const [, text] = kindOf(of);
  // Null and undefined become an empty bold element rather than those words on the screen. The
  // same key can serve for all values, since no text has more than one bold placeholder.
  const bold = (value: unknown): ReactNode => <b key="value">{String(value ?? '')}</b>;
  // Any of these may be missing, as each kind fills only its own, yet all values are built for
  // every kind. Hence the conversions: an amount of "12" becomes 12, and one that is missing or no
  // number becomes 0. The reason is the one free text left without bold. News take their title
  // from `title`, the others from `projectTitle`; a purchase without it reads "bought your project
  // for 12 credits".
  const {projectTitle, title, amount, group_name, cosmetic_name, item_name, level, reason, action} = of;
  // For a reply, `post_id` is asked first: with it the text is `replyPost`, even if there is a
  // project title. With only the title it is `replyOn`, and with neither `reply`.
  const message: MessageDescriptor = texts[typeof text === 'string' ? text : text(of)];
  return (
    <FormattedMessage
      {...message}
      values={{
        title: of.type === 'news' ? bold(title) : projectTitle ? bold(projectTitle) : <YourProject />,
        amount: Number(amount) || 0,
        group: bold(group_name),
        cosmetic: bold(cosmetic_name),
        item: bold(item_name),
        level: bold(level),
        reason: String(reason ?? ''),
        outcome: <FormattedMessage key="outcome" {...(outcomes[String(action)] ?? outcomes.dismiss)} />
      }}
    />
  );
}

/**
 * Stands in for a title that is not known, in bold like a real one. The words are a message of
 * their own, so that they are translated as well.
 */
const YourProject = () => (
  <b>
    <FormattedMessage {...texts.yourProject} />
  </b>
);
