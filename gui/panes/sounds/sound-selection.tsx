/*
 * Turns presses, drags and keyboard steps into a selection, given as fractions from 0 to 1 of the
 * waveform's width. During a drag the selection is kept here and shown in place of the given one;
 * the owner hears of it at the press on the bar and at the end. A dragged handle can pass the
 * other one, while a keyboard step stops there.
 */
import {useRef, useState} from 'react';
import {clamp} from '../../../common/numbers';
import {pointerPosition} from '../../../ui/hooks/pointer-position';
import type {Selection} from './edit-history';
import {soundMessages} from './sound-texts';
import {useBarDrag, WaveformHandle, type Press} from './waveform-handle';
import styles from './waveform.module.css';

interface Props {
  selection: Selection | null;
  playhead: number | null;
  onSelect: (selection: Selection | null) => void;
}

/** A press that is shorter, in milliseconds, and selects less of the sound selects nothing. */
const CLICK_TIME = 500;
const CLICK_WIDTH = 0.01;

const order = (a: number, b: number): Selection => ({start: Math.min(a, b), end: Math.max(a, b)});
const percent = (fraction: number): string => `${fraction * 100}%`;

/** Lies over a waveform: shows what is selected and played, and takes new selections. */
export function SoundSelection({selection, playhead, onSelect}: Props) {
  const bar = useRef<HTMLDivElement>(null);
  const startDrag = useBarDrag(bar);
  const [moving, setMoving] = useState<Selection | null>(null);
  // One edge stays and the other follows the pointer. With fixed 0.3 and moved 0.5, a drag by -0.4
  // gives 0.1 to 0.3, as the edges change places.
  const drag = (event: Press, fixed: number, moved: number, canClear: boolean): void => {
    // A press without any movement ends with this value.
    let now = order(fixed, moved);
    startDrag(
      event,
      by => {
        now = order(fixed, clamp(moved + by, 0, 1));
        setMoving(now);
      },
      duration => {
        setMoving(null);
        // With canClear, 200 ms and a width of 0.005 give null; after 600 ms the same narrow
        // selection stays. The start handle passes false, so a short press on it clears nothing.
        onSelect(canClear && duration < CLICK_TIME && now.end - now.start < CLICK_WIDTH ? null : now);
      }
    );
  };
  const begin = (event: Press): void => {
    // Touch events have no button and pass; of the mouse buttons only the main one selects.
    if ('button' in event && event.button !== 0) return;
    const {left, width} = bar.current!.getBoundingClientRect();
    const at = clamp((pointerPosition(event.nativeEvent).x - left) / width, 0, 1);
    // The old selection gives way at once to an empty one at the pointer, from which the drag then
    // grows.
    onSelect({start: at, end: at});
    drag(event, at, at, true);
  };
  const shown = moving ?? selection;
  return (
    <div ref={bar} className={styles.bar} onMouseDown={begin} onTouchStart={begin}>
      {shown && (
        <>
          <div
            className={styles.selection}
            style={{left: percent(shown.start), width: percent(shown.end - shown.start)}}
          />
          <WaveformHandle
            label={soundMessages.selectionStart}
            at={shown.start}
            onPress={event => drag(event, shown.end, shown.start, false)}
            onStep={by => onSelect({...shown, start: clamp(shown.start + by, 0, shown.end)})}
          />
          <WaveformHandle
            label={soundMessages.selectionEnd}
            at={shown.end}
            onPress={event => drag(event, shown.start, shown.end, true)}
            onStep={by => onSelect({...shown, end: clamp(shown.end + by, shown.start, 1)})}
          />
        </>
      )}
      {Boolean(playhead) && <div className={styles.playhead} style={{left: percent(playhead!)}} />}
    </div>
  );
}
