/*
 * Leads the user through a firmware update: instructions, progress, then success or failure. One
 * Activity value decides what is on screen and which buttons there are. A click on the update
 * button runs send, which hands the work to updateMicrobit and turns its progress reports, its
 * completion or its error into the next Activity. Failures can be tried again, which repeats the
 * whole course including the choice of the board.
 */
import {Check, TriangleAlert, Usb} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage} from 'react-intl';
import {errorText} from '../../../common/error-text';
import {addresses} from '../../../ui/desktop/brand';
import type {Device} from './connection-modal';
import {updateMicrobit} from './microbit-firmware-update';
import {DeviceSign, StepFrame} from './step-frame';
import styles from './connection-modal.module.css';

/** What the flashing library says of a board whose own firmware is too old. */
const TOO_OLD = 'No valid interfaces found.';

/**
 * The percentage exists only while sending and the problem only at the end. A problem of null
 * means success; any string, even an empty one, is a failure.
 */
type Activity = {kind: 'getReady'} | {kind: 'sendUpdate'; percent: number} | {kind: 'results'; problem: string | null};

/** Writes the firmware that the extension needs onto a board at the USB port. */
export function UpdateStep({device, name, onBack}: {device: Device; name: string; onBack: () => void}) {
  const [activity, setActivity] = useState<Activity>({kind: 'getReady'});
  // Handles its own errors, since the buttons do nothing with the promise it returns. A user who
  // closes the browser's chooser without a choice makes the update reject too, and so arrives at
  // the failed result.
  const send = async (): Promise<void> => {
    setActivity({kind: 'sendUpdate', percent: 0});
    try {
      // Rounds down to half percents: a share of 0.337 gives 67.4, then 67, then 33.5. As it never
      // rounds up, 100 appears only when the share has reached 1.
      await updateMicrobit(share => setActivity({kind: 'sendUpdate', percent: Math.floor(share * 200) / 2}));
      setActivity({kind: 'results', problem: null});
    } catch (error) {
      setActivity({kind: 'results', problem: errorText(error)});
    }
  };
  // TypeScript narrows activity by checks on this constant, which gives access to percent and
  // problem below. During sendUpdate the buttons are left out, so the user can neither go back nor
  // start a second update while the first is writing.
  const {kind} = activity;
  return (
    <StepFrame
      dots={null}
      buttons={
        kind !== 'sendUpdate' && (
          <>
            <button type="button" className="button" onClick={onBack}>
              <FormattedMessage id="gui.connection.updatePeripheral.goBackButton" defaultMessage="Go Back" />
            </button>
            {kind === 'getReady' && (
              <button type="button" className="button button-primary" onClick={send}>
                <FormattedMessage id="gui.connection.updatePeripheral.updateNowButton" defaultMessage="Do Update" />
              </button>
            )}
            {kind === 'results' && activity.problem !== null && (
              <button type="button" className="button button-primary" onClick={send}>
                <FormattedMessage id="gui.connection.updatePeripheral.updateAgainButton" defaultMessage="Try Again" />
              </button>
            )}
          </>
        )
      }
    >
      {kind === 'getReady' && <Instructions device={device} name={name} />}
      {kind === 'sendUpdate' && <Progress percent={activity.percent} />}
      {kind === 'results' && <Result device={device} problem={activity.problem} />}
      {kind !== 'results' && (
        <p>
          <FormattedMessage
            id="gui.connection.updatePeripheral.doNotDisconnect"
            defaultMessage={
              'Do not leave or reload Scratch or disconnect your {extensionName} until the update is ' + 'complete.'
            }
            values={{extensionName: name}}
          />
        </p>
      )}
    </StepFrame>
  );
}

/**
 * Shown before anything is sent. Without a small icon of the extension, a USB sign takes its
 * place.
 */
const Instructions = ({device: {connectionSmallIconURL: icon}, name}: {device: Device; name: string}) => (
  <>
    {icon ? <img src={icon} width={64} alt="" draggable={false} /> : <Usb size={40} aria-hidden />}
    <ol className={styles.hints}>
      <li>
        <i>1</i>
        <FormattedMessage
          id="gui.connection.updatePeripheral.microBitConnect"
          defaultMessage="Connect your {extensionName} to this device using a USB cable."
          values={{extensionName: name}}
        />
      </li>
      <li>
        <i>2</i>
        <FormattedMessage
          id="gui.connection.updatePeripheral.pressUpdate"
          defaultMessage={'Press "Do Update" and allow the update to complete.'}
        />
      </li>
    </ol>
  </>
);

/**
 * The ring gets the half percents, while the text rounds down to whole ones: 33.5 is drawn as such
 * and reads 33%.
 */
const Progress = ({percent}: {percent: number}) => (
  <>
    <ProgressRing sizePx={36} value={percent} />
    <b>
      <FormattedMessage
        id="gui.connection.updatePeripheral.progress"
        defaultMessage="Updating {progressPercentage}%"
        values={{progressPercentage: Math.floor(percent)}}
      />
    </b>
  </>
);

/**
 * Draws a full circle as the track and a dash of the same circle over it. The value is measured in
 * the unit of max and is expected between 0 and max; it is not clamped.
 */
function ProgressRing({
  sizePx,
  value,
  max = 100,
  strokeWidthPx = 4
}: {
  sizePx: number;
  value: number;
  max?: number;
  strokeWidthPx?: number;
}) {
  // Half the stroke lies outside the radius, so that much is taken off to keep it within the
  // picture: 36 and 4 give a radius of 16, and the stroke's outer edge at 18 touches the border.
  const radius = (sizePx - strokeWidthPx) / 2;
  // Shared by both circles, so that they cover each other exactly. Setting pathLength to max on
  // the upper one lets its dash be given as the value itself: 33.5 of 100 draws about a third. The
  // gap of a whole max keeps a second dash from appearing, and the turn by -90 degrees makes it
  // start at the top instead of the right.
  const circle = {cx: sizePx / 2, cy: sizePx / 2, r: radius, fill: 'none', strokeWidth: strokeWidthPx};
  return (
    <svg
      width={sizePx}
      height={sizePx}
      transform="rotate(-90)"
      role="progressbar"
      aria-valuenow={value}
      aria-valuemax={max}
    >
      <circle {...circle} stroke="var(--surface-tile)" />
      <circle {...circle} stroke="var(--accent-text)" pathLength={max} strokeDasharray={`${value} ${max}`} />
    </svg>
  );
}

/**
 * Tells three outcomes apart: success, a board that needs newer firmware of its own first, and any
 * other failure.
 */
function Result({device, problem}: {device: Device; problem: string | null}) {
  const guide = addresses.microbitFirmwareGuide;
  if (problem === null) {
    return (
      <>
        <DeviceSign device={device} icon={Check} kind="is-success" />
        <b>
          <FormattedMessage id="gui.connection.updatePeripheral.updateSuccessful" defaultMessage="Update successful!" />
        </b>
      </>
    );
  }
  // Compares the whole message, so different wording from the library would lead to the general
  // failure below. That also happens when there is no guide to link to.
  if (problem === TOO_OLD && guide) {
    return (
      <p>
        <FormattedMessage
          id="gui.connection.updatePeripheral.updateMicroBitFirmware"
          defaultMessage="Please visit this link to update your micro:bit firmware: {microBitFirmwareLink}"
          values={{
            microBitFirmwareLink: (
              <a key="link" href={guide} target="_blank" rel="noreferrer">
                {guide}
              </a>
            )
          }}
        />
      </p>
    );
  }
  return (
    <>
      <DeviceSign device={device} icon={TriangleAlert} kind="is-error" />
      <b>
        <FormattedMessage id="gui.connection.updatePeripheral.updateFailed" defaultMessage="Update failed." />
      </b>
      <textarea className={`field ${styles.problem}`} readOnly value={problem} />
    </>
  );
}
