/*
 * Lets the user hear a finished recording, trim it and save it as a sound, or go back to record
 * again. The trim, in fractions of the recording, is shared by the handles, the player and the
 * saving; the samples themselves stay whole until a cut copy is saved. While playing, the player
 * reports its position on each animation frame, and that position also decides whether the button
 * says play or stop.
 */
import {Play, RotateCcw, Square} from 'lucide-react';
import {useEffect, useMemo, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {guiLog} from '../../../ui/desktop/gui-log';
import {classes} from '../../../ui/styles/classes';
import {measureChunkLevels} from '../../base/media/levels';
import {showAlert} from '../../base/dialogs/simple-dialogs';
import {useVm} from '../../base/reducers/app-state';
import {addSoundFromSamples, newSounds} from './add-sounds';
import {LevelMeter} from './level-meter';
import type {Recording} from './microphone-recorder';
import {RecordingTrimmer} from './recording-trimmer';
import {SamplePlayer} from './sample-player';
import {WaveformView} from './waveform-view';
import waveform from './waveform.module.css';
import styles from './record-modal.module.css';

const messages = defineMessages({
  stop: {id: 'gui.playbackStep.stopMsg', defaultMessage: 'Stop'},
  play: {id: 'gui.playbackStep.playMsg', defaultMessage: 'Play'},
  saving: {id: 'gui.playbackStep.loadingMsg', defaultMessage: 'Loading...'},
  save: {id: 'gui.playbackStep.saveMsg', defaultMessage: 'Save'},
  reRecord: {id: 'gui.playbackStep.reRecordMsg', defaultMessage: 'Re-record'},
  failed: {id: 'gui.playbackStep.failed', defaultMessage: 'The recording could not be saved'},
  failedHint: {id: 'gui.playbackStep.failedHint', defaultMessage: 'It is still in this window. Try to save it again.'}
});

/**
 * Every recording is handed over under this name.
 */
const NAME = 'recording1';

interface Props {
  recording: Recording;
  onBack: () => void;
  /**
   * Called once the sound has been added, before `newSounds` tells of it.
   */
  onSaved: () => void;
}

/** Plays the recording, cuts off its ends, and saves it. */
export function RecordingPlayback({recording, onBack, onSaved}: Props) {
  const vm = useVm();
  const intl = useIntl();
  // Starts with the silence at both ends left out; from then on only the handles change it.
  const [trim, setTrim] = useState({start: recording.trimStart, end: recording.trimEnd});
  // Null while nothing plays; there is no other flag for it.
  const [playhead, setPlayhead] = useState<number | null>(null);
  const [isSaving, setIsSaving] = useState(false);
  // Kept between renders, of which playing causes one after another: `stop` has to reach the
  // player that is sounding.
  const player = useMemo(() => new SamplePlayer(recording), [recording]);
  // Measuring goes through all the samples, too much to repeat each time the playhead moves.
  const levels = useMemo(() => measureChunkLevels(recording.samples), [recording]);
  // Silences the player when the view goes away or gets another recording.
  useEffect(() => () => player.stop(), [player]);

  const isPlaying = playhead !== null;
  const playOrStop = (): void => {
    if (isPlaying) {
      player.stop();
      // Needed here because `stop` does not call the callback for the end.
      setPlayhead(null);
    } else {
      // Turns the button into a stop button at once, without waiting for the first frame.
      setPlayhead(trim.start);
      // The piece is fixed at this moment: handles moved during playback count from the next time
      // on.
      player.play(trim.start, trim.end, setPlayhead, () => setPlayhead(null));
    }
  };
  const save = async (): Promise<void> => {
    const {samples, sampleRate} = recording;
    // `slice` copies, so the whole recording is still there for another try. With a trim from 0.1
    // to 0.9, 81920 samples give those from 8192 up to 73728.
    const kept = samples.slice(Math.floor(trim.start * samples.length), Math.floor(trim.end * samples.length));
    // Read before the waiting starts, so the sound and the message about it go to the same target
    // even if another one is selected meanwhile.
    const {id} = vm.editingTarget!;
    // Disables the button against a second save. It is set back only after a failure; after a
    // success `onSaved` takes over.
    setIsSaving(true);
    try {
      await addSoundFromSamples(vm, {samples: kept, sampleRate}, NAME, id);
      onSaved();
      newSounds.emit('added', id);
    } catch (error) {
      // Errors thrown by `onSaved` or by a listener of `newSounds` would end up here too.
      guiLog.error('The recording could not be saved:', error);
      setIsSaving(false);
      void showAlert(intl.formatMessage(messages.failed), intl.formatMessage(messages.failedHint));
    }
  };
  const Img = isPlaying ? Square : Play;
  return (
    <>
      <div className={styles.body}>
        <div className={styles['meter-container']}>
          <LevelMeter level={0} width={20} height={172} />
        </div>
        <div className={classes(waveform.wave, styles['waveform-container'])} dir="ltr">
          <WaveformView levels={levels} width={480} height={172} />
          <RecordingTrimmer trim={trim} playhead={playhead} onSetTrim={setTrim} />
        </div>
        <button type="button" className={styles['main-button']} onClick={playOrStop}>
          <span>
            <Img size={24} fill="currentColor" />
          </span>
          <FormattedMessage {...(isPlaying ? messages.stop : messages.play)} />
        </button>
      </div>
      <div className={styles.foot}>
        <button type="button" className="button" onClick={onBack}>
          <RotateCcw size={16} />
          <FormattedMessage {...messages.reRecord} />
        </button>
        <button
          type="button"
          className={`button button-primary ${styles['ok-button']}`}
          disabled={isSaving}
          onClick={() => void save()}
        >
          <FormattedMessage {...(isSaving ? messages.saving : messages.save)} />
        </button>
      </div>
    </>
  );
}
