import '../ui/styles/page';
import {createRoot} from 'react-dom/client';
import {IntlProvider} from 'react-intl';
import {leaveKeysToInputMethod} from '../common/composition';
import {APP_NAME} from '../ui/desktop/brand';
import {isDesktopApp} from '../ui/desktop/is-desktop-app';
import {saveBlobAs} from '../ui/desktop/save-blob-as';
import {messagesOf} from '../ui/locales/catalogue';
import {detectLocale, formattingLocale, supportedLocales} from '../ui/locales/languages';
import {pageText, setPageMessages} from '../ui/locales/page-text';
import {withErrorBoundary} from '../ui/notices/render-error';
import {hideSplash} from '../ui/styles/splash';
import {showDetectedTheme} from '../ui/themes/detect-theme';
import {AddonSettingsPage} from './page';

const locale = detectLocale(Object.keys(supportedLocales));
const messages = messagesOf(locale);
setPageMessages(() => messages);
document.documentElement.lang = locale;
document.title = `${pageText({id: 'addonsPage.title', defaultMessage: 'Addon Settings'})} - ${APP_NAME}`;
showDetectedTheme();
leaveKeysToInputMethod();

const Page = withErrorBoundary(AddonSettingsPage);
hideSplash();
createRoot(document.getElementById('app')!).render(
  <IntlProvider locale={formattingLocale(locale)} messages={messages} onError={() => {}}>
    <Page
      onExportSettings={settings => {
        const text = JSON.stringify(settings, null, 2);
        // The editor around this page has the application ask for a place.
        if (isDesktopApp()) window.parent.postMessage({vnExportAddonSettings: text}, location.origin);
        else saveBlobAs('vantelle-addon-settings.json', new Blob([text], {type: 'application/json'}));
      }}
    />
  </IntlProvider>
);
