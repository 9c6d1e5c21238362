/*
 * While the eye dropper is active, a round magnifier follows the pointer over the canvas, and
 * releasing the pointer hands the colour to the callback in the state. Snapshots are taken once on
 * mounting; both the magnifier and the final reading use them, so what is shown is what is picked.
 * For that reason a change of view, mode or costume ends the picking. The editor's pointer is
 * borrowed meanwhile and given back on unmounting.
 */
import {useCallback, useEffect, useLayoutEffect, useRef, useState} from 'react';
import {MAGNIFICATION, pixelText, readPixel, takeSnapshots, type Snapshots} from './eye-dropper';
import styles from './loupe.module.css';
import {paper} from '../graphics';
import * as actions from '../state/actions';
import {useCostumeId, useDrawingTheme, useEditor, usePaint, usePaintProps} from '../view/context';
import {useChange} from '../../ui/hooks/use-change';

const SIZE = 120;

/** Picks a colour from the drawing. It is there while the state says so, whoever asked for it. */
export const EyeDropper = () => (usePaint(state => state.color.eyeDropper.active) ? <Loupe /> : null);

/** Follows the pointer and shows the colour under it. */
function Loupe() {
  const editor = useEditor();
  // Passed as a function, it runs for the first render only and not on each pointer move.
  const [snapshots] = useState(takeSnapshots);
  const [point, setPoint] = useState<{x: number; y: number} | null>(null);
  // A stable function matters: the effect below depends on it, and a new one per render would lend
  // and give back the pointer again and again.
  const cancel = useCallback(() => editor.dispatch(actions.deactivateEyeDropper()), [editor]);
  // What the snapshots show is no longer what is seen.
  useChange(
    usePaint(state => state.viewBounds),
    cancel
  );
  useChange(
    usePaint(state => state.mode),
    cancel
  );
  useChange(useCostumeId(), cancel);

  useEffect(() => {
    // A tool without handlers takes the pointer, so that picking does not draw.
    const giveBack = editor.lendPointer(new paper.Tool());
    const locate = ({target, clientX, clientY}: PointerEvent) => {
      const {left, top} = editor.canvas!.getBoundingClientRect();
      // Anything but the canvas itself gives null, which hides the magnifier and sends the release
      // to the picking elsewhere.
      return target === editor.canvas ? {x: clientX - left, y: clientY - top} : null;
    };
    const {pickElsewhere} = editor.props;
    const move = (event: PointerEvent): void => setPoint(locate(event));
    const start = (event: PointerEvent): void => {
      move(event);
      // The part of the page that is picked from gets no click.
      if (pickElsewhere && pickElsewhere(event) !== null) event.preventDefault();
    };
    const release = (event: PointerEvent): void => {
      // The colour picker stays in use meanwhile.
      if (event.target instanceof Element && event.target.closest('[role="dialog"]')) return;
      // Read at the time of the release, so it is the callback that is current then.
      const {callback} = editor.state.color.eyeDropper;
      const place = locate(event);
      const elsewhere = place ? null : pickElsewhere?.(event);
      if (place) callback(pixelText(readPixel(snapshots, place.x, place.y)));
      else if (elsewhere) callback(elsewhere);
      // A release that found no colour ends the picking as well.
      cancel();
    };
    const press = (event: KeyboardEvent): void => {
      if (event.key !== 'Escape') return;
      // Listening in the capture phase, this keeps Escape from handlers further down, which might
      // close a dialog or clear the selection.
      event.stopPropagation();
      cancel();
    };
    const events = new AbortController();
    const {signal} = events;
    document.addEventListener('pointermove', move, {signal});
    document.addEventListener('pointerdown', start, {signal});
    document.addEventListener('pointerup', release, {signal});
    window.addEventListener('keydown', press, {capture: true, signal});
    return () => {
      // One abort removes all four listeners.
      events.abort();
      // The mouse event of the same release is none for the tool that comes back.
      setTimeout(giveBack);
    };
  }, [editor, cancel, snapshots]);
  return point && <LoupeView {...point} snapshots={snapshots} />;
}

function LoupeView({x, y, snapshots}: {x: number; y: number; snapshots: Snapshots}) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const theme = useDrawingTheme(usePaintProps().theme);
  // A layout effect draws before the browser paints, so the canvas is not seen at the new place
  // with the old picture.
  useLayoutEffect(() => {
    const context = canvas.current!.getContext('2d')!;
    const [red, green, blue, alpha] = readPixel(snapshots, x, y);
    // Canvas colours take alpha from 0 to 1, so 255 becomes 1 and 51 becomes 0.2.
    const color = `rgba(${red}, ${green}, ${blue}, ${alpha / 255})`;
    const half = SIZE / 2;
    // Transparent parts of the drawing would otherwise let the previous picture show through.
    context.fillStyle = 'white';
    context.fillRect(0, 0, SIZE, SIZE);
    // The source is as large as the target, so the enlargement lies in the snapshot. With a
    // magnification of 2, x 100 starts at 2 * 100 - 60 = 140, which puts 200, the enlarged point,
    // in the middle.
    context.drawImage(snapshots.all, MAGNIFICATION * x - half, MAGNIFICATION * y - half, SIZE, SIZE, 0, 0, SIZE, SIZE);
    context.fillStyle = color;
    context.strokeStyle = theme === 'light' ? 'black' : '#888';
    context.lineWidth = 1;
    context.beginPath();
    // From 57.5 to 62.5, so that the line of width 1 around it covers whole pixels and stays
    // sharp.
    context.rect(half - 2.5, half - 2.5, 5, 5);
    context.fill();
    context.stroke();
    context.strokeStyle = color;
    // The circle touches the canvas edge, so at the sides only the inner half, 7.5 pixels, is
    // visible.
    context.lineWidth = 15;
    context.beginPath();
    context.arc(half, half, half, 0, 2 * Math.PI);
    context.stroke();
  }, [x, y, snapshots, theme]);
  return (
    <canvas
      ref={canvas}
      width={SIZE}
      height={SIZE}
      className={styles.loupe}
      style={{transform: `translate(${x - SIZE / 2}px, ${y - SIZE / 2}px)`}}
    />
  );
}
