import {
  useCallback,
  useEffect,
  useRef,
  type KeyboardEvent,
  type MouseEvent,
  type RefObject,
  type TouchEvent
} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {DragRecognizer} from '../../../ui/tiles/drag-recognizer';
import {classes} from '../../../ui/styles/classes';
import styles from './waveform.module.css';

export type Press = MouseEvent<HTMLElement> | TouchEvent<HTMLElement>;

/** How far an arrow key moves a handle, in fractions of the sound. */
const STEP = 0.01;

interface HandleProps {
  label: MessageDescriptor;
  /** Its place, as a fraction of the sound. */
  at: number;
  /** Where two meet, this one takes the pointer. */
  isAbove?: boolean;
  onPress: (event: Press) => void;
  onStep: (by: number) => void;
}

/** One end of a piece of the sound. */
export function WaveformHandle({label, at, isAbove, onPress, onStep}: HandleProps) {
  const press = (event: Press): void => {
    event.stopPropagation();
    onPress(event);
  };
  return (
    <div
      className={classes(styles.handle, isAbove && styles.above)}
      style={{left: `${at * 100}%`}}
      role="slider"
      tabIndex={0}
      aria-label={useIntl().formatMessage(label)}
      aria-valuenow={Math.round(at * 100)}
      onMouseDown={press}
      onTouchStart={press}
      onKeyDown={(event: KeyboardEvent) => {
        const step = {ArrowLeft: -STEP, ArrowRight: STEP}[event.key];
        if (!step) return;
        event.preventDefault();
        onStep(step);
      }}
    />
  );
}

/** Starts drags that tell how far the pointer is from where it was pressed, in fractions of the bar. */
export function useBarDrag(bar: RefObject<HTMLElement | null>) {
  const recognizer = useRef<DragRecognizer>(undefined);
  useEffect(() => () => recognizer.current?.reset(), []);
  return useCallback(
    (event: Press, onMove: (by: number) => void, onEnd = (duration: number): void => {}) => {
      const {width} = bar.current!.getBoundingClientRect();
      const pressedAt = performance.now();
      recognizer.current?.reset();
      recognizer.current = new DragRecognizer({
        touchDragAngle: 90,
        distanceThreshold: 0,
        onDrag: (now, start) => onMove((now.x - start.x) / width),
        onDragEnd: () => onEnd(performance.now() - pressedAt)
      });
      recognizer.current.start(event.nativeEvent);
    },
    [bar]
  );
}
