/*
 * Prepares the settings window and then renders its page inside an error boundary. The set-up
 * calls run before showPage, so theme, window manager and account session have been started when
 * the first component renders.
 */
import '../ui/styles/page';
import {leaveKeysToInputMethod} from '../common/composition';
import {startAccount} from '../ui/accounts/account-session';
import {setDesktopApp} from '../ui/desktop/is-desktop-app';
import {showPage} from '../ui/locales/show-page';
import {ErrorBoundary} from '../ui/notices/error-boundary';
import {showDetectedTheme} from '../ui/themes/detect-theme';
import {showCompactSave} from '../ui/themes/menu-bar-appearance';
import {installWindowManager} from '../ui/windows/window-manager';
import {CommunitySettingsPage} from './community-settings-page';

/**
 * Undefined where no bridge has published it, as in a plain browser; alert and confirm then stay
 * the browser's own.
 */
const prompts = window.PromptsPreload;
if (prompts) Object.assign(window, {alert: prompts.alert, confirm: prompts.confirm});
setDesktopApp(window.EditorPreload !== undefined);
leaveKeysToInputMethod();
installWindowManager();
showDetectedTheme();
showCompactSave();
startAccount();

// Takes the place of the page's first ground.
document.body.classList.add('zp-loaded');
showPage(() => (
  <ErrorBoundary action="Settings">
    <CommunitySettingsPage />
  </ErrorBoundary>
));
