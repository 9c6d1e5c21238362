/*
 * Shows a window with two steps, of which the state picks one: without a recording the capture
 * step, with one the playback step. Capturing hands its result up through setRecording, which
 * switches the step; going back sets it to null, which drops the recording and mounts a fresh
 * capture step. Saving and closing the window both end in the same store action.
 */
import {useState} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useAppDispatch} from '../../reducers/app-state';
import {closeSoundRecorder} from '../../reducers/modals';
import {CaptureStep} from './capture-step';
import type {Recording} from './microphone-recorder';
import {RecordingPlayback} from './recording-playback';
import styles from './record-modal.module.css';

const messages = defineMessages({title: {id: 'gui.recordModal.title', defaultMessage: 'Record Sound'}});

/** Records a sound, lets the user trim it, and adds it to what is being edited. */
export default function SoundRecorder() {
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const [recording, setRecording] = useState<Recording | null>(null);
  const close = (): void => void dispatch(closeSoundRecorder());
  return (
    <WindowedModal
      id="soundRecorder"
      contentLabel={intl.formatMessage(messages.title)}
      width={566}
      height={408}
      resizable={false}
      maximizable={false}
      centered
      onRequestClose={close}
    >
      <div className={styles.modal}>
        {recording ? (
          <RecordingPlayback recording={recording} onBack={() => setRecording(null)} onSaved={close} />
        ) : (
          <CaptureStep onRecorded={setRecording} />
        )}
      </div>
    </WindowedModal>
  );
}
