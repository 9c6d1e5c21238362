/*
 * Draws the account entry of the menu bar from the username in the store: a button that opens the
 * login window while there is none, and a menu under the user's avatar once there is one. Nothing
 * here changes the name itself. Signing in happens in the talvoLoginModal window and signing out
 * in logoutAccount, and the entry is drawn anew when followAccount has put the result in the
 * store.
 */
import {CircleUserRound, LogIn, LogOut} from 'lucide-react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {logoutAccount} from '../../../ui/accounts/account-session';
import {hasAccounts} from '../../../ui/accounts/service';
import {MenuEntry, MenuGroup} from '../../../ui/menus/menu-list';
import {MenuOpener} from '../../base/menu-bar/menu-opener';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {closeMenu, openMenu} from '../../base/reducers/menus';
import {openModal} from '../../base/reducers/modals';
import styles from './account-item.module.css';
import {UserAvatar} from './user-avatar';

const messages = defineMessages({
  signIn: {id: 'vn.menuBar.signIn', defaultMessage: 'Sign in'},
  signOut: {id: 'vn.menuBar.signOut', defaultMessage: 'Sign out'},
  signedIn: {id: 'vn.menuBar.signedIn', defaultMessage: 'Signed in'},
  accounts: {id: 'vn.menuBar.accounts', defaultMessage: 'Ovelt Accounts'}
});

/** The way in and, for who is in, the way out. */
export function AccountItem() {
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  // An empty name counts as signed out below, just like null.
  const username = useAppSelector(state => state.scratchGui.talvo.username);
  const isOpen = useAppSelector(state => state.scratchGui.menus.accountMenu);
  // Serves both states: without a username the window offers the sign-in, with one it tells what
  // the account is good for.
  const showAccounts = (): unknown => dispatch(openModal('talvoLoginModal'));
  // Stands below the hooks, not above them, because React needs the same hooks in the same order
  // on every render.
  if (!hasAccounts) return null;
  if (!username) {
    return (
      <div className={barStyles['menu-bar-item']} data-vn-item="talvo-account">
        <button type="button" className={barStyles.opener} onClick={showAccounts}>
          <LogIn size={18} />
          <FormattedMessage {...messages.signIn} />
        </button>
      </div>
    );
  }
  // The open state goes round through the store: onOpen and onClose only dispatch, and isOpen
  // comes back from the selector.
  return (
    <MenuOpener
      dataItem="talvo-account"
      picture={
        <span className={styles.own}>
          <UserAvatar username={username} />
        </span>
      }
      title={formatMessage({id: 'vn.menuBar.accountOf', defaultMessage: 'Account of {username}'}, {username})}
      place="left"
      open={isOpen}
      onOpen={() => dispatch(openMenu('accountMenu'))}
      onClose={() => dispatch(closeMenu('accountMenu'))}
    >
      <li role="none" className={styles.user}>
        <UserAvatar username={username} size={40} />
        <span>
          <b>{username}</b>
          <FormattedMessage {...messages.signedIn} />
        </span>
      </li>
      <MenuGroup>
        <MenuEntry icon={CircleUserRound} onClick={showAccounts}>
          <FormattedMessage {...messages.accounts} />
        </MenuEntry>
      </MenuGroup>
      <MenuGroup>
        <MenuEntry icon={LogOut} onClick={logoutAccount}>
          <FormattedMessage {...messages.signOut} />
        </MenuEntry>
      </MenuGroup>
    </MenuOpener>
  );
}
