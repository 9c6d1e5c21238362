/*
 * Keeps the login of the accounts service in a child window that stays tied to its opener. The
 * description from `open` wraps the runtime's window in this class, so later navigation and nested
 * windows meet the same address test before the inherited rules apply.
 */
import type {ShellWindow} from '../../platform/desktop-runtime';
import {AbstractWindow, isAccountsLogin, openers, type ChildWindow, type OpenRequest} from './abstract-window';

/** The accounts service's login, inside the application and connected to the page that waits for its result. */
export class AccountsLoginWindow extends AbstractWindow {
  static open(): ChildWindow {
    return {
      options: {content: {width: 520, height: 700}, title: 'Ovelt Accounts', titleFromPage: false, visible: true},
      wrap: window => new AccountsLoginWindow(window)
    };
  }

  constructor(existingWindow: ShellWindow) {
    super(null, existingWindow);
  }

  override isPopup(): boolean {
    return true;
  }

  override handleWillNavigate(url: string): boolean {
    return isAccountsLogin(url) || super.handleWillNavigate(url);
  }

  override handleWindowOpen(request: OpenRequest): ChildWindow | 'deny' {
    return isAccountsLogin(request.url) ? AccountsLoginWindow.open() : super.handleWindowOpen(request);
  }
}
// Can be handed over unbound, since `open` does not use `this`.
openers.accountsLogin = AccountsLoginWindow.open;
