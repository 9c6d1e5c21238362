/*
 * Shows the store's alerts in two ways: popup alerts as a list of boxes with buttons, and inline
 * alerts as passing notices. For the boxes, a container reads the store, each item binds its
 * buttons to actions, and the view below it only draws what it is given. The notices bypass all
 * that: a component that renders nothing watches the store and calls the notification system from
 * an effect.
 */
import {CircleCheck, Info, TriangleAlert} from 'lucide-react';
import {useEffect, useRef, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {operationOf} from '../../base/commands/operations';
import {alertCatalogue} from '../../base/alerts/catalogue';
import {classes} from '../../../ui/styles/classes';
import {closeAlertAt, inlineAlerts, popupAlerts, type AlertRecord} from '../../base/reducers/alerts';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {openConnectionModal} from '../../base/reducers/modals';
import {setConnectionModalExtensionId} from '../../base/reducers/editor/connection-modal';
import {manualUpdateProject} from '../../base/reducers/project-state';
import {CloseButton} from '../../../ui/controls/close-button';
import {Spinner} from '../../../ui/controls/spinner';
import {NotificationSystem, type NotificationType} from '../../../ui/notices/notification-system';
import styles from './alerts.module.css';

export function AlertListContainer({className}: {className?: string}) {
  const alerts = useAppSelector(state => state.scratchGui.alerts.alertsList);
  return <AlertList className={className} alerts={popupAlerts(alerts)} />;
}

/**
 * The position in the key keeps two alerts with the same id apart. It also means that those behind
 * a removed alert get new keys and are mounted anew.
 */
const AlertList = ({className, alerts}: {className?: string; alerts: AlertRecord[]}) => (
  <div className={classes(styles.alerts, className)}>
    <div className={styles['alerts-inner-container']}>
      {alerts.map((alert, index) => (
        <AlertItem key={`${alert.alertId ?? alert.extensionId} ${index}`} alert={alert} index={index} />
      ))}
    </div>
  </div>
);

/**
 * Of the three action buttons only reconnecting closes the alert from here. Downloading does
 * nothing while no operation is registered under that name.
 */
function AlertItem({alert, index}: {alert: AlertRecord; index: number}) {
  const dispatch = useAppDispatch();
  const close = (): unknown => dispatch(closeAlertAt(index));
  return (
    <AlertView
      alert={alert}
      onCloseAlert={close}
      onSaveNow={() => dispatch(manualUpdateProject())}
      onDownload={() => operationOf('saveToComputer')?.()}
      onReconnect={() => {
        // The extension is stored before the modal is opened, so the modal is not open for an
        // earlier one in between. An alert that offers to reconnect must carry an `extensionId`,
        // as nothing checks it here.
        dispatch(setConnectionModalExtensionId(alert.extensionId!));
        dispatch(openConnectionModal());
        close();
      }}
    />
  );
}

interface AlertViewProps {
  alert: AlertRecord;
  onCloseAlert: () => void;
  onSaveNow: () => void;
  onDownload: () => void;
  onReconnect: () => void;
}

/**
 * An alert without a level is drawn as a warning throughout: box, icon and close button. Each
 * button depends on its own flag, so several can stand side by side.
 */
export function AlertView({alert, onCloseAlert, onSaveNow, onDownload, onReconnect}: AlertViewProps) {
  return (
    <div className={`${styles.alert} ${styles[alert.level ?? 'warn']}`} role="alert">
      <div className={styles.icon}>
        <AlertIcon alert={alert} />
      </div>
      <div className={styles.message}>
        <AlertText alert={alert} />
      </div>
      {alert.showSaveNow && (
        <button type="button" className="button" onClick={onSaveNow}>
          <FormattedMessage id="gui.alerts.tryAgain" defaultMessage="Try Again" />
        </button>
      )}
      {alert.showDownload && (
        <button type="button" className="button" onClick={onDownload}>
          <FormattedMessage id="gui.alerts.download" defaultMessage="Download" />
        </button>
      )}
      {alert.showReconnect && (
        <button type="button" className="button" onClick={onReconnect}>
          <FormattedMessage id="gui.connection.reconnect" defaultMessage="Reconnect" />
        </button>
      )}
      {alert.closeButton && <CloseButton color={closeColors[alert.level ?? 'warn']} onClick={onCloseAlert} />}
    </div>
  );
}

const closeColors = {success: 'green', info: 'neutral', warn: 'orange'} as const;
/**
 * Each level that an alert can have needs an entry, because React throws when it has to render an
 * undefined component.
 */
const icons = {success: CircleCheck, info: Info, warn: TriangleAlert};

/**
 * A spinner wins over an image, and an image over the icon of the level.
 */
function AlertIcon({alert: {iconSpinner, iconURL, level}}: {alert: AlertRecord}) {
  if (iconSpinner) return <Spinner small />;
  if (iconURL) return <img src={iconURL} width={20} alt="" draggable={false} />;
  const Icon = icons[level ?? 'warn'];
  return <Icon size={18} aria-hidden />;
}

const CLOUD_HELP = 'https://scratch.mit.edu/faq#clouddata';

/**
 * A lost connection comes first: with an `extensionName`, the alert's own message and content are
 * ignored.
 */
function AlertText({alert: {extensionName, message, content}}: {alert: AlertRecord}): ReactNode {
  if (extensionName) {
    // A plain string is shown as it is; anything else is a message descriptor and gets translated.
    const name = typeof extensionName === 'string' ? extensionName : <FormattedMessage {...extensionName} />;
    return (
      <FormattedMessage
        id="zp.alerts.lostPeripheralConnection"
        defaultMessage="Lost connection to {extensionName}."
        values={{extensionName: name}}
      />
    );
  }
  // A ready message wins over the catalogue's content. With neither, nothing is rendered.
  if (message || !content) return message;
  const learnMoreLink = (
    <a href={CLOUD_HELP} target="_blank" rel="noopener noreferrer">
      <FormattedMessage id="gui.alerts.cloudInfoLearnMore" defaultMessage="Learn more." />
    </a>
  );
  // The link is handed to every content, but appears only where the text has a `{learnMoreLink}`
  // placeholder.
  return <FormattedMessage {...content} values={{learnMoreLink}} />;
}

const typeOfLevel: Record<string, NotificationType> = {success: 'success', info: 'info', warn: 'warning'};

/** Shows the first inline alert of the store as a notice, one at a time. */
export function InlineAlertToasts() {
  const first = useAppSelector(state => inlineAlerts(state.scratchGui.alerts.alertsList)[0]);
  const intl = useIntl();
  // Holds the id of the notice on display. It is a ref because changing it must not cause another
  // render.
  const shown = useRef<string | null>(null);
  useEffect(() => {
    const text = first && (first.message ?? (first.content && intl.formatMessage(first.content)));
    // An alert without any text leaves the notice before it standing. When there is no alert at
    // all, the code goes on and dismisses that notice.
    if (first && !text) return;
    if (shown.current) NotificationSystem.dismiss(shown.current);
    shown.current = null;
    if (!text) return;
    // An alert that the catalogue does not know, or gives no time, gets 4 seconds, passed on as
    // 4000 milliseconds.
    const named = alertCatalogue.find(entry => entry.alertId === first.alertId)?.maxDisplaySecs ?? 4;
    // On a slow drive, somebody who sees nothing any more takes the project for saved.
    const seconds = first.iconSpinner ? 0 : named;
    // A missing or unknown level becomes 'info' here, whereas the popup boxes take a missing one
    // for a warning.
    shown.current = NotificationSystem.show(text, typeOfLevel[first.level] ?? 'info', seconds * 1000);
  }, [first, intl]);
  return null;
}
