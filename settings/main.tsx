import '../ui/styles/page';
import {createRoot} from 'react-dom/client';
import {leaveKeysToInputMethod} from '../common/composition';
import {IntlProvider} from 'react-intl';
import {startAccount} from '../ui/accounts/account-session';
import {setDesktopApp} from '../ui/desktop/is-desktop-app';
import {messagesOf} from '../ui/locales/catalogue';
import {chosenLanguage, detectLocale, formattingLocale, supportedLocales} from '../ui/locales/languages';
import {setPageMessages} from '../ui/locales/page-text';
import {ErrorBoundary} from '../ui/notices/error-boundary';
import {showDetectedTheme} from '../ui/themes/detect-theme';
import {showCompactSave} from '../ui/themes/menu-bar-appearance';
import {installWindowManager} from '../ui/windows/window-manager';
import {CommunitySettingsPage} from './community-settings-page';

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
const root = createRoot(document.getElementById('app')!);
function show(): void {
  const locale = detectLocale(Object.keys(supportedLocales));
  const messages = messagesOf(locale);
  document.documentElement.lang = locale;
  setPageMessages(() => messages);
  root.render(
    <IntlProvider locale={formattingLocale(locale)} messages={messages} onError={() => {}}>
      <ErrorBoundary action="Settings">
        <CommunitySettingsPage />
      </ErrorBoundary>
    </IntlProvider>
  );
}
show();
chosenLanguage.subscribe(show);
