/*
 * Shows the recorder's window: a page of options before a recording and a status page during it.
 * The window keeps no state of its own about the recording. It reads the recorder's current state,
 * and its controls call methods of the recorder, whose next state then decides what is shown.
 * Errors appear on both pages through the same component.
 */
import {formatLoadSize} from '../../../common/size-text';
import {TriangleAlert} from 'lucide-react';
import {useSyncExternalStore, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {clamp} from '../../../common/numbers';
import {BufferedInputHOC} from '../../../ui/controls/buffered-input';
import {SwitchRow} from '../../../ui/controls/setting-row';
import {AddonWindow} from '../../../ui/windows/addon-window';
import {extensionOf, videoType} from './capture';
import type {RecorderState, StageRecorder} from './recorder';
import styles from './recorder.module.css';

/**
 * Some keys are looked up at run time: a phase name such as "waiting" finds its title, the same
 * name with "Hint" finds its text, and the switch names find their labels. Renaming such a key
 * means renaming the phase or option too.
 */
const messages = defineMessages({
  title: {id: 'vn.mediaRecorder.title', defaultMessage: 'Project Video Recorder'},
  projectAudio: {id: 'vn.mediaRecorder.includeProjectAudio', defaultMessage: 'Include project audio'},
  microphone: {id: 'vn.mediaRecorder.includeMicrophoneAudio', defaultMessage: 'Include microphone audio'},
  startOnFlag: {id: 'vn.mediaRecorder.waitForFlag', defaultMessage: 'Wait for the green flag'},
  stopOnStop: {id: 'vn.mediaRecorder.stopWhenProjectStops', defaultMessage: 'Stop when the project stops'},
  waiting: {id: 'vn.mediaRecorder.waitingForFlag', defaultMessage: 'Waiting for the green flag'},
  waitingHint: {
    id: 'vn.mediaRecorder.waitingDescription',
    defaultMessage: 'Recording will begin when the project starts.'
  },
  delaying: {id: 'vn.mediaRecorder.startingShortly', defaultMessage: 'Starting shortly'},
  delayingHint: {id: 'vn.mediaRecorder.startingIn', defaultMessage: 'Starting in {countdown} seconds.'},
  recording: {id: 'vn.mediaRecorder.recordingStage', defaultMessage: 'Recording the stage'},
  recordingHint: {
    id: 'vn.mediaRecorder.keepOpenDescription',
    defaultMessage: 'Keep this window open or return to the editor while the capture runs.'
  }
});

/**
 * Each name is at once a key of the messages, a field of the recorder's state and an option for
 * its set method. The switches are shown in this order.
 */
const switches = ['projectAudio', 'microphone', 'startOnFlag', 'stopOnStop'] as const;

export default function RecorderWindow({recorder, onClose}: {recorder: StageRecorder; onClose: () => void}) {
  const {formatMessage} = useIntl();
  // React compares snapshots by identity, so the recorder has to replace its state object on a
  // change and keep it otherwise. The subscribe method is passed on its own and must work without
  // a receiver.
  const state = useSyncExternalStore(recorder.subscribe, () => recorder.state);
  // While "asking", the options stay on screen with the start button disabled, so a second start
  // cannot be pressed meanwhile.
  const isIdle = state.phase === 'options' || state.phase === 'asking';
  return (
    <AddonWindow
      id="media-recorder"
      title={formatMessage(messages.title)}
      width={480}
      height={560}
      minWidth={380}
      minHeight={430}
      maximizable={false}
      minimizable={false}
      onClose={onClose}
    >
      <div className={styles.page}>
        {isIdle ? (
          <Options recorder={recorder} state={state} onClose={onClose} />
        ) : (
          <Status recorder={recorder} state={state} />
        )}
      </div>
    </AddonWindow>
  );
}

interface PageProps {
  recorder: StageRecorder;
  state: RecorderState;
}

/**
 * There is no draft of the options: each change goes to the recorder at once, so "Cancel" closes
 * the window without taking changes back. The promise of start is not awaited here, as the page
 * follows the recorder through its state.
 */
function Options({recorder, state, onClose}: PageProps & {onClose: () => void}) {
  const {formatMessage} = useIntl();
  return (
    <>
      <div className={styles.options}>
        <h2>
          <FormattedMessage id="vn.mediaRecorder.captureStage" defaultMessage="Capture the stage" />
        </h2>
        <p>
          <FormattedMessage
            id="vn.mediaRecorder.captureStageDescription"
            defaultMessage="Save the stage as a .{extension} video. Variable and list monitors are not included."
            values={{extension: extensionOf(videoType())}}
          />
        </p>
        {state.video && (
          <div className={styles.last}>
            <span>
              <b>{state.video.name}</b>
              <small>{formatLoadSize(state.video.size)}</small>
            </span>
            <button type="button" className="button" onClick={() => recorder.save()}>
              <FormattedMessage id="zp.mediaRecorder.saveAgain" defaultMessage="Save again" />
            </button>
          </div>
        )}
        <h3 className="section">
          <FormattedMessage id="vn.mediaRecorder.timing" defaultMessage="Timing" />
        </h3>
        <Seconds
          label={<FormattedMessage id="vn.mediaRecorder.duration" defaultMessage="Duration" />}
          value={state.duration}
          min={1}
          onChange={duration => recorder.set({duration})}
        />
        <Seconds
          label={<FormattedMessage id="vn.mediaRecorder.startDelay" defaultMessage="Start delay" />}
          value={state.delay}
          min={0}
          step={0.1}
          onChange={delay => recorder.set({delay})}
        />
        <h3 className="section">
          <FormattedMessage id="vn.mediaRecorder.captureOptions" defaultMessage="Capture options" />
        </h3>
        {switches.map(name => (
          <SwitchRow
            key={name}
            label={formatMessage(messages[name])}
            checked={state[name]}
            onChange={isOn => recorder.set({[name]: isOn})}
          />
        ))}
        <Problem error={state.error} />
      </div>
      <footer>
        <button type="button" className="button" onClick={onClose}>
          <FormattedMessage id="vn.mediaRecorder.cancel" defaultMessage="Cancel" />
        </button>
        <button
          type="button"
          className="button button-primary"
          disabled={state.phase === 'asking'}
          onClick={() => void recorder.start()}
        >
          <FormattedMessage id="vn.mediaRecorder.startRecording" defaultMessage="Start recording" />
        </button>
      </footer>
    </>
  );
}

/**
 * Made once for the module. Made inside a render it would be a new component type each time, and
 * React would replace the input and lose the focus.
 */
const NumberField = BufferedInputHOC((props: React.InputHTMLAttributes<HTMLInputElement>) => <input {...props} />);

/**
 * Values are in seconds. Without a step the browser's default of 1 applies, as for the duration;
 * the delay takes tenths.
 */
interface SecondsProps {
  label: ReactNode;
  value: number;
  min: number;
  step?: number;
  onChange: (value: number) => void;
}

/**
 * The min and max of a number input do not stop other numbers from being typed, so the value is
 * clamped on submit: 900 becomes 600, and an empty text, which Number turns into 0, becomes 1 for
 * the duration.
 */
const Seconds = ({label, value, min, step, onChange}: SecondsProps) => (
  <label className={styles.seconds}>
    <span>{label}</span>
    <NumberField
      type="number"
      className="field field-number"
      value={value}
      min={min}
      max={600}
      step={step}
      onSubmit={typed => onChange(clamp(Number(typed), min, 600))}
    />
    <FormattedMessage id="vn.mediaRecorder.seconds" defaultMessage="seconds" />
  </label>
);

/**
 * The bar's width is the elapsed share of the duration: 3 of 12 seconds give 25%. The duration
 * field's minimum of 1 keeps the divisor above zero. Saving is offered only while recording,
 * whereas discarding is also possible during the waiting and the delay.
 */
function Status({recorder, state: {phase, countdown, elapsed, duration, bytes, error}}: PageProps) {
  const {formatMessage} = useIntl();
  // The cast holds because the window shows this page only outside "options" and "asking". A
  // further phase would need its two messages.
  const name = phase as 'waiting' | 'delaying' | 'recording';
  // The countdown is passed with each hint, but only the delay's text uses it.
  const hint: MessageDescriptor = messages[`${name}Hint`];
  return (
    <>
      <div className={styles.status}>
        <h2 role="status">{formatMessage(messages[name])}</h2>
        <p>{formatMessage(hint, {countdown: countdown.toFixed(1)})}</p>
        {phase === 'recording' && (
          <>
            <div className="progress">
              <i style={{width: `${(elapsed / duration) * 100}%`}} />
            </div>
            <dl>
              <div>
                <dt>
                  <FormattedMessage id="vn.mediaRecorder.elapsed" defaultMessage="Elapsed" />
                </dt>
                <dd>
                  {elapsed.toFixed(1)}s / {duration}s
                </dd>
              </div>
              <div>
                <dt>
                  <FormattedMessage id="vn.mediaRecorder.captured" defaultMessage="Captured" />
                </dt>
                <dd>{formatLoadSize(bytes)}</dd>
              </div>
            </dl>
          </>
        )}
        <Problem error={error} />
      </div>
      <footer>
        <button type="button" className="button" onClick={() => recorder.stop(false)}>
          <FormattedMessage id="vn.mediaRecorder.discard" defaultMessage="Discard" />
        </button>
        {phase === 'recording' && (
          <button type="button" className="button button-primary" onClick={() => recorder.stop(true)}>
            <FormattedMessage id="vn.mediaRecorder.stopAndSave" defaultMessage="Stop and save" />
          </button>
        )}
      </footer>
    </>
  );
}

/**
 * An error is either ready text or a message descriptor, which is spread into the props of
 * FormattedMessage.
 */
const Problem = ({error}: Pick<RecorderState, 'error'>) =>
  error && (
    <p className={styles.problem} role="alert">
      <TriangleAlert size={16} />
      <span>{typeof error === 'string' ? error : <FormattedMessage {...error} />}</span>
    </p>
  );
