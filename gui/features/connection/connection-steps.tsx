/*
 * Draws the phases in which no device is being searched for or updated: connecting, connected,
 * failed and unreachable. The steps keep no state; they fill a StepFrame with dots, buttons and a
 * message. Clicks go out through callbacks, and the owner of the phase decides what follows.
 */
import {BluetoothConnected, BluetoothSearching, TriangleAlert, X} from 'lucide-react';
import {FormattedMessage} from 'react-intl';
import type {Device} from './connection-modal';
import {DeviceSign, StepFrame} from './step-frame';
import styles from './connection-modal.module.css';

/**
 * The primary button is disabled and merely shows the state, so cancelling is the one action
 * offered. The text comes from the device's own `connectingMessage`; a device without one, such as
 * a fallback made of a name alone, gets the general 'Connecting'.
 */
export const ConnectingStep = ({device, onCancel}: {device: Device; onCancel: () => void}) => (
  <StepFrame
    dots={{counter: 1}}
    buttons={
      <>
        <CancelButton onClick={onCancel} />
        <button type="button" className="button button-primary" disabled>
          <FormattedMessage id="gui.connection.connecting-cancelbutton" defaultMessage="Connecting..." />
        </button>
      </>
    }
  >
    <DeviceSign device={device} icon={BluetoothSearching} />
    <b>
      <FormattedMessage
        {...(device.connectingMessage ?? {
          id: 'gui.extension.microbit.connectingMessage',
          defaultMessage: 'Connecting'
        })}
      />
    </b>
  </StepFrame>
);

/**
 * Defined after ConnectingStep, which uses it, yet this works: a component's body runs on
 * rendering, when the whole module has been evaluated. The explicit button type keeps a click from
 * submitting a surrounding form.
 */
export const CancelButton = ({onClick}: {onClick: () => void}) => (
  <button type="button" className="button" onClick={onClick}>
    <X size={16} />
    <FormattedMessage id="zp.simpleDialog.cancel" defaultMessage="Cancel" />
  </button>
);

/**
 * Reached both after a fresh connection and when the dialog is opened on a device that is already
 * connected. Both buttons end the dialog, but they differ in what becomes of the connection.
 */
export const ConnectedStep = ({
  device,
  onDisconnect,
  onClose
}: {
  device: Device;
  /**
   * Gives up the connection, then closes the dialog.
   */
  onDisconnect: () => void;
  /**
   * Closes the dialog and keeps the connection, as long as the VM still reports one.
   */
  onClose: () => void;
}) => (
  <StepFrame
    dots={{success: true}}
    buttons={
      <>
        <button type="button" className={`button ${styles.dangerous}`} onClick={onDisconnect}>
          <FormattedMessage id="gui.connection.disconnect" defaultMessage="Disconnect" />
        </button>
        <button type="button" className="button button-primary" onClick={onClose}>
          <FormattedMessage id="gui.connection.go-to-editor" defaultMessage="Go to Editor" />
        </button>
      </>
    }
  >
    <DeviceSign device={device} icon={BluetoothConnected} kind="is-success" />
    <b>
      <FormattedMessage id="gui.connection.connected" defaultMessage="Connected" />
    </b>
  </StepFrame>
);

/**
 * Shared by both failure steps. Retrying goes back to scanning; it does not repeat the attempt
 * with the same device, so the user chooses again.
 */
interface FailureProps {
  onRetry: () => void;
  /**
   * Absent when the device has no help link; the button is then not drawn at all.
   */
  onHelp?: () => void;
}

/**
 * Serves a refused attempt and a lost connection alike, which is why its message names no cause.
 * It needs the device for the sign, whereas UnavailableStep shows hints about the computer
 * instead.
 */
export const ErrorStep = ({device, onRetry, onHelp}: FailureProps & {device: Device}) => (
  <StepFrame
    dots={{error: true}}
    buttons={
      <>
        <button type="button" className="button button-primary" onClick={onRetry}>
          <FormattedMessage id="gui.connection.error.tryagainbutton" defaultMessage="Try again" />
        </button>
        {onHelp && (
          <button type="button" className="button" onClick={onHelp}>
            <FormattedMessage id="gui.connection.error.helpbutton" defaultMessage="Help" />
          </button>
        )}
      </>
    }
  >
    <DeviceSign device={device} icon={TriangleAlert} kind="is-error" />
    <b>
      <FormattedMessage
        id="gui.connection.error.errorMessage"
        defaultMessage="Oops, looks like something went wrong."
      />
    </b>
  </StepFrame>
);

/** The program that speaks to devices does not answer. */
export const UnavailableStep = ({onRetry, onHelp}: FailureProps) => (
  <StepFrame
    dots={{error: true}}
    buttons={
      <>
        <button type="button" className="button button-primary" onClick={onRetry}>
          <FormattedMessage id="gui.connection.unavailable.tryagainbutton" defaultMessage="Try again" />
        </button>
        {onHelp && (
          <button type="button" className="button" onClick={onHelp}>
            <FormattedMessage id="gui.connection.unavailable.helpbutton" defaultMessage="Help" />
          </button>
        )}
      </>
    }
  >
    <ol className={styles.hints}>
      <li>
        <i>1</i>
        <FormattedMessage
          id="gui.connection.unavailable.installscratchlink"
          defaultMessage="Make sure you have Scratch Link installed and running"
        />
      </li>
      <li>
        <i>2</i>
        <FormattedMessage
          id="gui.connection.unavailable.enablebluetooth"
          defaultMessage="Check that Bluetooth is enabled"
        />
      </li>
    </ol>
  </StepFrame>
);
