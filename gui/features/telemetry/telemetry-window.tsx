/*
 * Shows the question about usage statistics as a window with two radio buttons. It does not hold
 * the choice itself: isTelemetryEnabled comes in as a prop, a click only calls back to the page
 * around the editor, and the mark moves when a new value is passed in. Its own state merely counts
 * the choices made, so that each can be confirmed for a moment. Closing goes through the store,
 * where a flag says whether the window is open.
 */
import {ChartNoAxesColumn} from 'lucide-react';
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {addresses} from '../../../ui/desktop/brand';
import {classes} from '../../../ui/styles/classes';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import type {EditorProps} from '../../base/editor-props';
import {useAppDispatch} from '../../base/reducers/app-state';
import {closeModal} from '../../base/reducers/modals';
import styles from './telemetry.module.css';

const messages = defineMessages({
  title: {id: 'gui.telemetryOptIn.label', defaultMessage: 'Report statistics to improve Scratch'},
  optIn: {id: 'gui.telemetryOptIn.optInText', defaultMessage: 'Share my usage data with the Scratch Team'},
  optInTooltip: {id: 'gui.telemetryOptIn.optInTooltip', defaultMessage: 'Enable telemetry'},
  optOut: {id: 'gui.telemetryOptIn.optOutText', defaultMessage: 'Do not share my usage data with the Scratch Team'},
  optOutTooltip: {id: 'gui.telemetryOptIn.optOutTooltip', defaultMessage: 'Disable telemetry'}
});

/**
 * In milliseconds, how long a confirmation stays.
 */
const CONFIRMATION = 3000;

/** Asks whether usage statistics may be sent. The page around the editor keeps the choice and does the sending. */
export default function TelemetryWindow(props: EditorProps) {
  const {isTelemetryEnabled, onTelemetryModalCancel, onTelemetryModalOptIn, onTelemetryModalOptOut} = props;
  const {formatMessage} = useIntl();
  const dispatch = useAppDispatch();
  // A count and not a yes or no, because it is also the key of Confirmation: each choice mounts a
  // new one with a new timer. After choices at 0 and at 2 seconds, the message stays until second
  // 5.
  const [changes, setChanges] = useState(0);
  const close = (): unknown => dispatch(closeModal('telemetryModal'));
  // Each value is compared with isTelemetryEnabled. While that is undefined, neither button is
  // checked and the Close button is disabled, so that way out needs a choice first.
  const choices = [
    {value: true, label: messages.optIn, tooltip: messages.optInTooltip, choose: onTelemetryModalOptIn},
    {value: false, label: messages.optOut, tooltip: messages.optOutTooltip, choose: onTelemetryModalOptOut}
  ];
  return (
    <WindowedModal
      id="telemetry-modal"
      centered
      className="telemetry-modal"
      contentLabel={formatMessage(messages.title)}
      onRequestClose={() => {
        // The page hears of a cancellation only on this way. The Close button below closes without
        // calling it, since a choice has been reported by then.
        close();
        onTelemetryModalCancel?.();
      }}
    >
      <div className={styles.page}>
        <div className={styles.illustration}>
          <ChartNoAxesColumn size={48} aria-hidden />
        </div>
        <p>
          <FormattedMessage
            id="gui.telemetryOptIn.body1"
            defaultMessage={
              'The Scratch Team is always looking to better understand how Scratch is used around the ' +
              'world. To help support this effort, you can allow Scratch to automatically send usage information to ' +
              'the Scratch Team.'
            }
          />
        </p>
        <p>
          <FormattedMessage
            id="gui.telemetryOptIn.body2"
            defaultMessage={
              'The information we collect includes language selection, blocks usage, and some events ' +
              'like saving, loading, and uploading a project. We DO NOT collect any personal information. Please see ' +
              'our {privacyPolicyLink} for more information.'
            }
            values={{privacyPolicyLink: <PrivacyPolicy key="link" onShow={props.onShowPrivacyPolicy} />}}
          />
        </p>
        <div role="radiogroup" aria-label={formatMessage(messages.title)}>
          {choices.map(({value, label, tooltip, choose}) => (
            <label
              key={String(value)}
              title={formatMessage(tooltip)}
              className={classes(styles.choice, value === isTelemetryEnabled && styles.chosen)}
            >
              <input
                type="radio"
                name="optInOut"
                value={String(value)}
                checked={value === isTelemetryEnabled}
                onChange={() => {
                  // The page may leave the callback out; the confirmation below appears all the
                  // same.
                  choose?.();
                  setChanges(changes + 1);
                }}
              />
              <FormattedMessage {...label} />
            </label>
          ))}
        </div>
        <footer>
          {changes > 0 && <Confirmation key={changes} />}
          <button
            type="button"
            className="button button-primary"
            disabled={isTelemetryEnabled === undefined}
            onClick={close}
          >
            <FormattedMessage id="gui.telemetryOptIn.buttonClose" defaultMessage="Close" />
          </button>
        </footer>
      </div>
    </WindowedModal>
  );
}

function PrivacyPolicy({onShow}: {onShow?: () => void}) {
  const text = <FormattedMessage id="gui.telemetryOptIn.privacyPolicyLink" defaultMessage="Privacy Policy" />;
  // Without an address the words stay in the sentence as plain text. onShow is tied to the click
  // on the link, so it is not called then.
  if (!addresses.privacyPolicy) return text;
  return (
    <a href={addresses.privacyPolicy} target="_blank" rel="noopener noreferrer" onClick={onShow}>
      {text}
    </a>
  );
}

/** Each change shows it afresh. */
function Confirmation() {
  const [isShown, setIsShown] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsShown(false), CONFIRMATION);
    // A confirmation may be replaced, or the window closed, before its 3 seconds are over; its
    // timer must end with it.
    return () => clearTimeout(timer);
  }, []);
  return (
    isShown && (
      <span role="status">
        <FormattedMessage id="gui.telemetryOptIn.settingWasUpdated" defaultMessage="Your setting was updated." />
      </span>
    )
  );
}
