import {hasAccounts} from '../../../ui/accounts/service';
import type {Feature} from '../../base/feature';
import {AccountItem} from './account-item';
import {offerAccount} from './account-host';
import {ConsentOverlay} from './consent-overlay';
import {followAccount} from './follow-account';

/** People sign in, and find their settings on every computer. */
export const userAccount: Feature = {
  AccountItem,
  Overlay: ConsentOverlay,
  windows: {talvoLoginModal: () => import('./talvo-login')},
  start(editor) {
    if (!hasAccounts) return () => {};
    const ends = [followAccount(editor)];
    // The page around an editor has an account of its own.
    if (!editor.store.getState().scratchGui.mode.isEmbedded) ends.push(offerAccount(editor));
    return () => {
      for (const end of ends) end();
    };
  }
};
