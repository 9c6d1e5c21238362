/*
 * Tells the user in a window which needs of the app the browser does not meet. Three checks are
 * made independently while the window renders: whether scripts can be built from text, whether
 * userscripts meet limits, and whether the renderer is supported. Each adds its own paragraphs, so
 * several can show together, and with none failing only the heading remains.
 */
import {MonitorX} from 'lucide-react';
import {FormattedMessage, useIntl} from 'react-intl';
import {APP_NAME} from '../../../ui/desktop/brand';
import {canBuildScripts, getUnsupportedUserscriptWarnings, isRendererSupported} from '../browser-support';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import styles from './browser-support.module.css';

/** Says what the page engine lacks. The editor behind it stays usable. */
export function BrowserSupportModal() {
  const intl = useIntl();
  // One text serves as the window's label and as the visible heading, so both stay the same in
  // each language.
  const label = intl.formatMessage({id: 'gui.unsupportedBrowser.label', defaultMessage: 'Browser is not supported'});
  // The checks inside are plain calls and not subscriptions. A result that changes while the
  // window is open shows only with the next render. Each warning is its own key, so the texts have
  // to differ from one another.
  return (
    <WindowedModal id="browserSupportModal" contentLabel={label} centered>
      <div className={styles.body}>
        <MonitorX size={56} aria-hidden />
        <h2>{label}</h2>
        {!canBuildScripts() && (
          <p>
            Unable to compile JavaScript with new Function(). This is most likely caused by an overly-strict
            Content-Security-Policy. The CSP must include &apos;unsafe-eval&apos;.
          </p>
        )}
        {getUnsupportedUserscriptWarnings().map(warning => (
          <p key={warning}>{warning}</p>
        ))}
        {!isRendererSupported() && (
          <>
            <p>
              <FormattedMessage
                id="zp.browserModal.webgl1"
                defaultMessage={
                  '{APP_NAME} requires WebGL, however your computer does not seem to support it. This ' +
                  'is often a temporary error that can be fixed by restarting your computer.'
                }
                values={{APP_NAME}}
              />
            </p>
            <p>
              <FormattedMessage
                id="zp.browserModal.webglBrowser"
                defaultMessage={
                  'Use a recent version of Chrome, Firefox, or Safari, and ensure your graphics ' +
                  'drivers are up to date. You can also try toggling the "Graphics Acceleration" or "Hardware ' +
                  'Acceleration" option in your browser\'s settings.'
                }
              />
            </p>
          </>
        )}
      </div>
    </WindowedModal>
  );
}
