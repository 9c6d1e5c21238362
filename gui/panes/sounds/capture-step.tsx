/*
 * Listens to the microphone from the moment it appears, shows the loudness and records between two
 * presses of one button. The recorder lives in a ref for as long as the component is mounted, and
 * its callbacks drive the state. Levels are collected while recording and condensed into bars for
 * the waveform. A finished recording goes to the parent.
 */
import {Mic, Square} from 'lucide-react';
import {useEffect, useRef, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {Spinner} from '../../../ui/controls/spinner';
import {guiLog} from '../../../ui/desktop/gui-log';
import {useLatest} from '../../../ui/hooks/use-latest';
import {classes} from '../../../ui/styles/classes';
import {showAlert} from '../../base/dialogs/simple-dialogs';
import {LevelMeter} from './level-meter';
import {MicrophoneRecorder, type Recording} from './microphone-recorder';
import {WaveformView} from './waveform-view';
import waveform from './waveform.module.css';
import styles from './record-modal.module.css';

const messages = defineMessages({
  record: {id: 'gui.recordingStep.record', defaultMessage: 'Record'},
  stop: {id: 'gui.recordingStep.stop', defaultMessage: 'Stop'},
  waiting: {id: 'gui.recordingStep.permission', defaultMessage: 'Waiting for the microphone'},
  ready: {id: 'gui.recordingStep.ready', defaultMessage: 'The microphone is on. Press Record when you are ready.'},
  recording: {id: 'gui.recordingStep.recording', defaultMessage: 'Recording'},
  failed: {id: 'gui.recordingStep.alertTitle', defaultMessage: 'The microphone could not be used'},
  failedHint: {
    id: 'gui.recordingStep.alertMsg',
    defaultMessage:
      'Check that a microphone is connected and that it may be used, then close this window and open it again.'
  }
});

/**
 * It goes from waiting to ready to recording, or to failed, where the button stays disabled until
 * the step is mounted again.
 */
type State = 'waiting' | 'ready' | 'recording' | 'failed';

const MOST_LEVELS = 4096;
/** Bars of the waveform, and the levels in each. */
const BARS = 96;
const LEVELS_A_BAR = 4;

interface Props {
  onBegin: () => void;
  onRecorded: (recording: Recording) => void;
}

/** Shows how loud it is, and records. */
export function CaptureStep({onBegin, onRecorded}: Props) {
  const intl = useIntl();
  const [state, setState] = useState<State>('waiting');
  const [level, setLevel] = useState(0);
  const [levels, setLevels] = useState<readonly number[]>([]);
  const recorder = useRef<MicrophoneRecorder>(undefined);
  // The callbacks below are made once and would go on seeing the first render's state and
  // language. Listing these as dependencies instead would dispose of the recorder at each change,
  // even in the middle of a recording.
  const latest = useLatest({state, intl});
  useEffect(() => {
    const own = (recorder.current = new MicrophoneRecorder());
    void own.startListening(
      () => setState('ready'),
      now => {
        setLevel(now);
        if (latest.current.state === 'recording') setLevels(before => remember(before, now));
      },
      error => {
        guiLog.error('The microphone could not be used:', error);
        setState('failed');
        const {formatMessage} = latest.current.intl;
        void showAlert(formatMessage(messages.failed), formatMessage(messages.failedHint));
      }
    );
    // Disposes of the recorder that this run of the effect made, whatever the ref holds by then.
    return () => own.dispose();
  }, [latest]);

  const isRecording = state === 'recording';
  const press = (): void => {
    if (isRecording) {
      const recording = recorder.current!.stop();
      // stop may give nothing, and then the parent is not told.
      if (recording) onRecorded(recording);
    } else {
      recorder.current!.startRecording();
      setState('recording');
      onBegin();
    }
  };
  const Img = isRecording ? Square : Mic;
  return (
    <>
      <div className={styles.body}>
        <div className={styles['meter-container']}>
          <LevelMeter level={level} width={20} height={172} />
        </div>
        <div className={classes(waveform.wave, styles['waveform-container'], !isRecording && styles.silent)} dir="ltr">
          <WaveformView levels={isRecording ? newestBars(levels) : silence} width={480} height={172} />
        </div>
        <button
          type="button"
          className={classes(styles['main-button'], styles.primary)}
          disabled={state === 'waiting' || state === 'failed'}
          onClick={press}
        >
          <span>
            {state === 'waiting' ? <Spinner small /> : <Img size={24} fill={isRecording ? 'currentColor' : 'none'} />}
          </span>
          <FormattedMessage {...(isRecording ? messages.stop : messages.record)} />
        </button>
      </div>
      <div className={styles.foot}>
        <p role="status">
          {isRecording && <i className={styles['red-dot']} />}
          <FormattedMessage {...messages[state]} />
        </p>
      </div>
    </>
  );
}

const silence = [0];

/**
 * At 4096 levels the older 2048 go at once, which leaves 2049 with the new one, far more than the
 * 384 that the bars show. As 2048 is a multiple of LEVELS_A_BAR, the remaining levels stay grouped
 * as before. Dropping one at a time would shift the groups, and the shape of the bars would change
 * with each level.
 */
const remember = (levels: readonly number[], level: number): number[] => [
  ...(levels.length < MOST_LEVELS ? levels : levels.slice(MOST_LEVELS / 2)),
  level
];

/** The newest at the right; what was not heard yet is left free. */
function newestBars(levels: readonly number[]): Array<number | null> {
  const count = Math.ceil(levels.length / LEVELS_A_BAR);
  return Array.from({length: BARS}, (_, i) => {
    // With 10 levels there are 3 bars: i = 93, 94 and 95 start at 0, 4 and 8, and i = 92 gives -4,
    // so it stays free. The last bar takes the 2 levels left over. As count is rounded up, the
    // slice has at least one level, and Math.max does not return -Infinity.
    const at = (count - BARS + i) * LEVELS_A_BAR;
    return at < 0 ? null : Math.max(...levels.slice(at, at + LEVELS_A_BAR));
  });
}
