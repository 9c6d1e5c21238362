/*
 * Leads from capturing a sound to trimming and saving it, in one window. Without a recording the
 * capture step is shown, and with one the playback step; going back drops the recording. From the
 * moment that recording begins until the user goes back or the window closes, closing needs a
 * confirmation, and leaving the page is held up.
 */
import {useEffect, useState} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {showConfirm} from '../../base/dialogs/simple-dialogs';
import {useAppDispatch} from '../../base/reducers/app-state';
import {closeSoundRecorder} from '../../base/reducers/modals';
import {CaptureStep} from './capture-step';
import type {Recording} from './microphone-recorder';
import {RecordingPlayback} from './recording-playback';
import styles from './record-modal.module.css';

const messages = defineMessages({
  title: {id: 'gui.recordModal.title', defaultMessage: 'Record Sound'},
  discard: {id: 'zp.recordModal.discard', defaultMessage: 'Discard this recording? It has not been saved.'},
  yes: {id: 'zp.recordModal.discardYes', defaultMessage: 'Discard'},
  no: {id: 'zp.recordModal.discardNo', defaultMessage: 'Keep it'}
});

/** Records a sound, lets the user trim it, and adds it to what is being edited. */
export default function SoundRecorder() {
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const [recording, setRecording] = useState<Recording | null>(null);
  // Becomes true before there is a recording, so that one still being made is guarded, too.
  const [hasBegun, setHasBegun] = useState(false);
  const close = (): void => void dispatch(closeSoundRecorder());
  const askToClose = async (): Promise<void> => {
    const answers = {yes: formatMessage(messages.yes), no: formatMessage(messages.no), deletes: true};
    if (await showConfirm(formatMessage(messages.title), formatMessage(messages.discard), answers)) close();
  };
  useEffect(() => {
    if (!hasBegun) return undefined;
    // Cancelling this event makes the browser ask before it leaves the page. The listener is there
    // only while something could be lost.
    const holdWindow = (event: Event): void => event.preventDefault();
    window.addEventListener('beforeunload', holdWindow);
    return () => window.removeEventListener('beforeunload', holdWindow);
  }, [hasBegun]);
  const goBack = (): void => {
    setRecording(null);
    // Without this, an empty capture step would still ask before closing.
    setHasBegun(false);
  };
  return (
    <WindowedModal
      id="soundRecorder"
      contentLabel={formatMessage(messages.title)}
      width={566}
      height={408}
      resizable={false}
      maximizable={false}
      centered
      onRequestClose={() => {
        if (!hasBegun) return close();
        void askToClose();
        // The answer comes later, so the window is told to stay open for now; a yes closes it
        // through the store.
        return false;
      }}
    >
      <div className={styles.modal}>
        {recording ? (
          <RecordingPlayback recording={recording} onBack={goBack} onSaved={close} />
        ) : (
          <CaptureStep onBegin={() => setHasBegun(true)} onRecorded={setRecording} />
        )}
      </div>
    </WindowedModal>
  );
}
