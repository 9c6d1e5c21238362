/*
 * Turns the scopes a project asks for into readable lines under headings, as the consent window
 * lists them. groupScopes takes the heading from the part before the colon and the line from the
 * whole scope, and joins the lines that have the same heading. Both lookups fall back to words
 * built from the scope itself, so an unknown scope is still shown to the user and not left out.
 * The caller hands in the formatter, so nothing here needs a hook.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';

/** What a project may want of an account, by its name there: "category:action". */
const scopes = defineMessages({
  'account:view': {id: 'vn.talvoPermission.account:view', defaultMessage: 'See your account details'},
  'account:profile': {id: 'vn.talvoPermission.account:profile', defaultMessage: 'Update your presence and profile'},
  'account:settings': {id: 'vn.talvoPermission.account:settings', defaultMessage: 'Change your account settings'},
  'credits:view': {
    id: 'vn.talvoPermission.credits:view',
    defaultMessage: 'See your credit balance and transactions'
  },
  'credits:transfer': {
    id: 'vn.talvoPermission.credits:transfer',
    defaultMessage: 'Send your credits to other users'
  },
  'credits:daily': {id: 'vn.talvoPermission.credits:daily', defaultMessage: 'Claim your daily credits'},
  'credits:manage': {id: 'vn.talvoPermission.credits:manage', defaultMessage: 'Manage your credits'},
  'keys:view': {id: 'vn.talvoPermission.keys:view', defaultMessage: 'See the keys you own'},
  'keys:manage': {id: 'vn.talvoPermission.keys:manage', defaultMessage: 'Create and manage your keys'},
  'following:follow': {id: 'vn.talvoPermission.following:follow', defaultMessage: 'Follow users on your behalf'},
  'following:unfollow': {
    id: 'vn.talvoPermission.following:unfollow',
    defaultMessage: 'Unfollow users on your behalf'
  },
  'friends:view': {id: 'vn.talvoPermission.friends:view', defaultMessage: 'See your friends list'},
  'friends:request': {id: 'vn.talvoPermission.friends:request', defaultMessage: 'Send friend requests'},
  'friends:accept': {id: 'vn.talvoPermission.friends:accept', defaultMessage: 'Accept friend requests'},
  'friends:remove': {id: 'vn.talvoPermission.friends:remove', defaultMessage: 'Remove friends'},
  'posts:view': {id: 'vn.talvoPermission.posts:view', defaultMessage: 'See posts you can access'},
  'posts:create': {id: 'vn.talvoPermission.posts:create', defaultMessage: 'Create posts as you'},
  'posts:like': {id: 'vn.talvoPermission.posts:like', defaultMessage: 'Like posts on your behalf'},
  'posts:reply': {id: 'vn.talvoPermission.posts:reply', defaultMessage: 'Reply to posts as you'}
}) as Record<string, MessageDescriptor>;

/**
 * The cast lets this be read with any string, so the type no longer tells of a missing entry and
 * the lookups have to check for it. A category may stand here without a scope above:
 * "status:update" gets this label and a built description.
 */
const categories = defineMessages({
  account: {id: 'vn.talvoCategory.account', defaultMessage: 'Account'},
  credits: {id: 'vn.talvoCategory.credits', defaultMessage: 'Economy'},
  keys: {id: 'vn.talvoCategory.keys', defaultMessage: 'Keys'},
  following: {id: 'vn.talvoCategory.following', defaultMessage: 'Following'},
  friends: {id: 'vn.talvoCategory.friends', defaultMessage: 'Friends'},
  posts: {id: 'vn.talvoCategory.posts', defaultMessage: 'Social'},
  status: {id: 'vn.talvoCategory.status', defaultMessage: 'Status'}
}) as Record<string, MessageDescriptor>;

/**
 * Only the first character changes, and empty text stays empty.
 */
const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1);
type Format = (message: MessageDescriptor) => string;

/** One that we do not know is told in its own words. */
export function describeTalvoScope(scope: string, format: Format): string {
  // A plain read would, for a name like "constructor", find what every object inherits and take it
  // for a message.
  if (Object.hasOwn(scopes, scope)) return format(scopes[scope]);
  // "status:update" becomes "Update your status"; "status" alone has no action and becomes "Use
  // your status".
  const [category, action] = scope.split(':');
  return `${capitalized(action || 'use')} your ${category}`;
}

/**
 * With the default texts "credits:view" gives "Economy", and an unlisted "badges:view" gives
 * "Badges".
 */
export function talvoCategoryLabel(scope: string, format: Format): string {
  const [category] = scope.split(':');
  return Object.hasOwn(categories, category) ? format(categories[category]) : capitalized(category);
}

/** The descriptions by the labels of their categories, in the order in which they were asked for. */
export function groupScopes(asked: readonly string[], format: Format): Array<[label: string, texts: string[]]> {
  // Keyed by the label and not the category, so two categories with the same label share one
  // heading. A Map keeps the order of first insertion, which setting the same key again does not
  // change.
  const groups = new Map<string, string[]>();
  for (const scope of asked) {
    const label = talvoCategoryLabel(scope, format);
    // For credits:view, posts:like and credits:daily the result is Economy with two texts, then
    // Social with one.
    groups.set(label, [...(groups.get(label) ?? []), describeTalvoScope(scope, format)]);
  }
  return [...groups];
}
