/*
 * Turns wheel turns, middle-button drags and scrollbar drags into changes of `paper.view`, which
 * holds the position; React keeps no copy. Each path moves the view first and calls
 * `editor.publishView()` after, so that what is published is the new place. The component listens
 * to `viewBounds` in the state only to render again, and then works out both bars from the view
 * itself.
 */
import {useEffect, type PointerEvent, type ReactNode, type RefObject} from 'react';
import {followPointer} from '../../ui/windows/pointer-drag';
import {useEditor, usePaint} from './context';
import styles from './canvas-scroller.module.css';
import {clampView, getScrollBounds, panBy, refreshZoomDecorations, zoomOnPoint} from '../drawing/view';
import type {Editor} from '../editor';
import {paper} from '../graphics';
import * as actions from '../state/actions';

/** Wheels that count in lines mean about so many pixels. */
const LINE = 15;

/** Lets the wheel, the middle button and the scrollbars move the view of the canvas in it. */
export function CanvasScroller({canvas, children}: {canvas: RefObject<HTMLCanvasElement | null>; children: ReactNode}) {
  const editor = useEditor();
  // The bars follow the view.
  usePaint(state => state.viewBounds);
  useEffect(() => {
    const element = canvas.current!;
    const onWheel = (event: WheelEvent) => scrollByWheel(editor, event);
    const onMouseDown = (event: MouseEvent) => {
      if (event.button === 1) panWithMiddleButton(editor, element, event);
    };
    // React registers its own wheel listeners as passive, where `preventDefault()` has no effect
    // and the page would scroll or zoom along.
    element.addEventListener('wheel', onWheel, {passive: false});
    element.addEventListener('mousedown', onMouseDown);
    return () => {
      element.removeEventListener('wheel', onWheel);
      element.removeEventListener('mousedown', onMouseDown);
    };
  }, [editor, canvas]);
  const all = getScrollBounds();
  // While paper has no view, everything counts as seen: both shares come to 100 and no bar is
  // drawn.
  const seen = paper.view?.bounds ?? all;
  return (
    <div className={styles.scroller}>
      {children}
      <Scrollbar axis="x" {...share(seen.x, seen.width, all.x, all.width)} />
      <Scrollbar axis="y" {...share(seen.y, seen.height, all.y, all.height)} />
    </div>
  );
}

/** In percent of the track. */
function share(from: number, seen: number, start: number, all: number): {length: number; start: number} {
  const length = Math.min(100, (100 * seen) / all);
  // Places the thumb by the middle of what is seen, then keeps it on the track. With 240 seen from
  // 120, in a whole of 960 that starts at -240, the length is 25, the middle lies at 50 and the
  // start at 37.5.
  return {length, start: Math.min(100 - length, Math.max(0, (100 * (from + seen / 2 - start)) / all - length / 2))};
}

function Scrollbar({axis, length, start}: {axis: 'x' | 'y'; length: number; start: number}) {
  const editor = useEditor();
  // Leaves room for rounding in the percentages. The hook above has to stay before this return,
  // since hooks must run in the same order on each render.
  if (100 - length < 1e-8) return null;
  const drag = (event: PointerEvent<HTMLDivElement>): void => {
    const thumb = event.currentTarget;
    const track = axis === 'x' ? thumb.parentElement!.clientWidth : thumb.parentElement!.clientHeight;
    // Centre, track and whole are read once, at the press. Each move counts from there, so cutting
    // off at an edge does not add up. With a track of 400 pixels and a whole of 960, 100 pixels
    // move the view by 240.
    const {center} = paper.view;
    const all = getScrollBounds()[axis === 'x' ? 'width' : 'height'];
    followPointer(thumb, event.nativeEvent, (dx, dy) => {
      const offset = ((axis === 'x' ? dx : dy) / track) * all;
      paper.view.center = center.add(axis === 'x' ? new paper.Point(offset, 0) : new paper.Point(0, offset));
      clampView();
      editor.publishView();
    });
  };
  const place = axis === 'x' ? {left: `${start}%`, width: `${length}%`} : {top: `${start}%`, height: `${length}%`};
  return (
    <div className={styles[axis]}>
      <div className={styles.thumb} style={place} onPointerDown={drag} />
    </div>
  );
}

function scrollByWheel(editor: Editor, event: WheelEvent): void {
  event.preventDefault();
  const unit = event.deltaMode === WheelEvent.DOM_DELTA_LINE ? LINE : 1;
  const dx = event.deltaX * unit;
  const dy = event.deltaY * unit;
  const {view} = paper;
  const point = view.viewToProject(new paper.Point(event.offsetX, event.offsetY));
  // Browsers also report a pinch on a trackpad as a wheel with `ctrlKey`.
  if (event.ctrlKey || event.metaKey) {
    zoomOnPoint(-dy / 500, point);
    editor.publishView();
    editor.dispatch(actions.redrawSelectionBox());
    return;
  }
  // Some systems already turn a wheel with Shift sideways; `dx` is then set and must not be
  // replaced. Dividing by the zoom makes 30 pixels 15 units at zoom 2.
  if (event.shiftKey && !dx) panBy(dy / view.zoom, 0);
  else panBy(dx / view.zoom, dy / view.zoom);
  editor.publishView();
  // What is under the pointer changed, though that did not move.
  (view as unknown as {_handleMouseEvent?(type: string, event: Event): void})._handleMouseEvent?.('mousemove', event);
}

function panWithMiddleButton(editor: Editor, canvas: HTMLCanvasElement, event: MouseEvent): void {
  event.preventDefault();
  const {tx, ty} = paper.view.matrix;
  const {cursor} = canvas.style;
  canvas.style.cursor = 'move';
  const onMove = ({clientX, clientY}: MouseEvent) => {
    const matrix = paper.view.matrix.clone();
    // The matrix's translation is in screen pixels, so the pointer's way is added without regard
    // to the zoom, and from the values at the press.
    matrix.tx = tx + clientX - event.clientX;
    matrix.ty = ty + clientY - event.clientY;
    paper.view.matrix = matrix;
    refreshZoomDecorations();
    clampView();
    editor.publishView();
    // The canvas also takes its cursor from the state, so a render during the drag may have
    // replaced this one.
    canvas.style.cursor = 'move';
  };
  const onUp = () => {
    window.removeEventListener('mousemove', onMove);
    canvas.style.cursor = cursor;
  };
  // On the window, so that the drag goes on and ends outside the canvas too.
  window.addEventListener('mousemove', onMove);
  window.addEventListener('mouseup', onUp, {once: true});
}
