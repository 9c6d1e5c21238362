import {useRef} from 'react';
import {defineMessages} from 'react-intl';
import type {Selection} from './edit-history';
import {useBarDrag, WaveformHandle} from './waveform-handle';
import styles from './waveform.module.css';

const messages = defineMessages({
  start: {id: 'gui.playbackStep.trimStart', defaultMessage: 'Start of what is kept'},
  end: {id: 'gui.playbackStep.trimEnd', defaultMessage: 'End of what is kept'}
});

/** The handles never come closer than this part of the recording. */
const LEAST = 0.01;

interface Props {
  trim: Selection;
  playhead: number | null;
  onSetTrim: (trim: Selection) => void;
}

/** Lies over the waveform of a recording: two handles for what is kept. */
export function RecordingTrimmer({trim, playhead, onSetTrim}: Props) {
  const bar = useRef<HTMLDivElement>(null);
  const startDrag = useBarDrag(bar);
  const {start, end} = trim;
  const moveStart = (to: number): void => onSetTrim({start: Math.min(end - LEAST, Math.max(0, to)), end});
  const moveEnd = (to: number): void => onSetTrim({start, end: Math.max(start + LEAST, Math.min(1, to))});
  return (
    <div ref={bar} className={styles.trimmer}>
      <i className={styles.cut} style={{left: 0, width: `${start * 100}%`}} />
      <i className={styles.cut} style={{right: 0, width: `${(1 - end) * 100}%`}} />
      <WaveformHandle
        label={messages.start}
        at={start}
        // Close to the end, only this one has somewhere to go.
        isAbove={start > 0.5}
        onPress={event => startDrag(event, by => moveStart(start + by))}
        onStep={by => moveStart(start + by)}
      />
      <WaveformHandle
        label={messages.end}
        at={end}
        onPress={event => startDrag(event, by => moveEnd(end + by))}
        onStep={by => moveEnd(end + by)}
      />
      {playhead !== null && <div className={styles.playhead} style={{left: `${playhead * 100}%`}} />}
    </div>
  );
}
