import {hasAccounts} from '../../ui/accounts/service';
import type {Feature} from '../features';
import {AccountItem} from './account-item';
import {followAccount} from './follow-account';

/** People sign in, and find their settings on every computer. */
export const userAccount: Feature = {
  AccountItem,
  windows: {talvoLoginModal: () => import('./talvo-login')},
  start: editor => (hasAccounts ? followAccount(editor) : () => {})
};
