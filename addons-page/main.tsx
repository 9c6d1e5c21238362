/*
 * Starts the addon settings page: theme and keys are set up first, then the splash goes and the
 * page is shown. An export comes back here as an object and leaves as JSON text, by a message to
 * the parent window in the desktop app and as a saved file elsewhere.
 */
import '../ui/styles/page';
import {leaveKeysToInputMethod} from '../common/composition';
import {APP_NAME} from '../ui/desktop/brand';
import {isDesktopApp} from '../ui/desktop/is-desktop-app';
import {saveBlobAs} from '../ui/desktop/save-blob-as';
import {pageText} from '../ui/locales/page-text';
import {showPage} from '../ui/locales/show-page';
import {withErrorBoundary} from '../ui/notices/render-error';
import {hideSplash} from '../ui/styles/splash';
import {showDetectedTheme} from '../ui/themes/detect-theme';
import {AddonSettingsPage} from './page';

showDetectedTheme();
leaveKeysToInputMethod();

/**
 * Wrapped once, outside the callback below: a wrapper made anew on a later call would be another
 * component to React, and the page would lose its state.
 */
const Page = withErrorBoundary(AddonSettingsPage);
hideSplash();
showPage(() => {
  document.title = `${pageText({id: 'addonsPage.title', defaultMessage: 'Addon Settings'})} - ${APP_NAME}`;
  return (
    <Page
      onExportSettings={settings => {
        const text = JSON.stringify(settings, null, 2);
        // The editor around this page has the application ask for a place.
        if (isDesktopApp()) window.parent.postMessage({vnExportAddonSettings: text}, location.origin);
        else saveBlobAs('vantelle-addon-settings.json', new Blob([text], {type: 'application/json'}));
      }}
    />
  );
});
