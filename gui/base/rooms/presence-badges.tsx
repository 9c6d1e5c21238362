import {useMemo} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {shallowEqual} from 'react-redux';
import {classes} from '../../../ui/styles/classes';
import {useAppSelector} from '../reducers/app-state';
import type {MemberActivity} from '../reducers/collaboration';
import {colourOf, initialsOf} from './member-colour';
import styles from './presence.module.css';

const messages = {
  here: {id: 'gui.collaboration.isHere', defaultMessage: '{username} is here'},
  onTab: {id: 'gui.collaboration.isOnTab', defaultMessage: '{username} is on this tab'},
  more: {id: 'gui.collaboration.moreHere', defaultMessage: '{count} more here'}
} as const satisfies Record<string, MessageDescriptor>;
const SHOWN = 2;

interface BadgesProps {
  users: readonly MemberActivity[];
  /** What the tooltip says of each. */
  says?: MessageDescriptor;
  /** After a text, in place of over a picture. */
  inline?: boolean;
}

/** Small faces of those who work on something. */
export function CollabPresenceBadges({users, says = messages.here, inline = false}: BadgesProps) {
  const {formatMessage} = useIntl();
  if (!users.length) return null;
  const rest = users.length - SHOWN;
  return (
    <span className={classes(styles.group, inline && styles.inline)}>
      {users.slice(0, SHOWN).map(({userId, username}) => (
        <span
          key={userId}
          className={styles.badge}
          title={formatMessage(says, {username})}
          style={{'--own': colourOf(username)} as React.CSSProperties}
        >
          {initialsOf(username, 2)}
        </span>
      ))}
      {rest > 0 && (
        <span className={classes(styles.badge, styles.more)} title={formatMessage(messages.more, {count: rest})}>
          +{rest}
        </span>
      )}
    </span>
  );
}

/** Those who have a tab open that is not open here. */
export function CollabTabBadges({tab}: {tab: number}) {
  const users = useAppSelector(
    ({scratchGui: {collaboration, editorTab}}) =>
      editorTab.activeTabIndex === tab
        ? []
        : Object.values(collaboration.activity).filter(activity => activity.tab === tab),
    shallowEqual
  );
  return <CollabPresenceBadges inline users={users} says={messages.onTab} />;
}

/** Those who work on a sprite, by its id, or on a costume or sound of the edited target, by its place in the list. */
export function CollabTileBadges({id}: {id: string | number}) {
  const activity = useAppSelector(state => state.scratchGui.collaboration.activity);
  const target = useAppSelector(state => state.scratchGui.targets.editingTarget);
  const tab = useAppSelector(state => state.scratchGui.editorTab.activeTabIndex);
  const users = useMemo(
    () =>
      Object.values(activity).filter(({targetId, tab: theirs, assetIndex}) =>
        typeof id === 'string' ? targetId === id : targetId === target && theirs === tab && assetIndex === id
      ),
    [activity, target, tab, id]
  );
  return <CollabPresenceBadges users={users} />;
}
