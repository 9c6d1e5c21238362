/*
 * Frames a monitor of any mode on the stage, with its menu, its dragging and the change of mode by
 * double click. The mode picks the view inside, which gets the shared readout props and the
 * category's colour. A press on the frame may feed two gestures at once: a hold that opens the
 * menu and a drag that moves the monitor, where movement ends the hold. During a drag the element
 * is moved directly, and the owner hears of the new place through onMove at the end.
 */
import {
  ChartNoAxesGantt,
  Download,
  EyeOff,
  Puzzle,
  RectangleEllipsis,
  SlidersHorizontal,
  Square,
  Upload,
  type LucideIcon
} from 'lucide-react';
import {useEffect, useRef, type ComponentType, type PointerEvent, type RefObject} from 'react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import {clamp} from '../../../common/numbers';
import {classes} from '../../../ui/styles/classes';
import type {PointerPosition} from '../../../ui/hooks/pointer-position';
import type {Theme} from '../../../ui/themes/theme';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {Point} from '../../../player/monitors/monitor-places';
import {DragRecognizer} from '../../../ui/tiles/drag-recognizer';
import {monitorMenuEntries} from './monitor-menu';
import {ContextMenuItem, useContextMenu} from '../../../ui/menus/context-menu';
import type {CategoryColor, MonitorCategory} from '../../../player/monitors/labels';
import {getCategoryColor} from './category-color';
import {ListMonitor} from './list-monitor';
import type {MonitorMode} from '../../../player/monitors/monitor-value';
import {DefaultMonitor, LargeMonitor, SliderMonitor} from './readouts';
import styles from '../../../player/monitors/monitor.module.css';

const messages = defineMessages({
  default: {id: 'gui.monitor.contextMenu.default', defaultMessage: 'normal readout'},
  large: {id: 'gui.monitor.contextMenu.large', defaultMessage: 'large readout'},
  slider: {id: 'gui.monitor.contextMenu.slider', defaultMessage: 'slider'},
  sliderRange: {id: 'gui.monitor.contextMenu.sliderRange', defaultMessage: 'change slider range'},
  import: {id: 'gui.monitor.contextMenu.import', defaultMessage: 'import'},
  export: {id: 'gui.monitor.contextMenu.export', defaultMessage: 'export'},
  hide: {id: 'gui.monitor.contextMenu.hide', defaultMessage: 'hide'}
});

/** What the view of every mode may need. */
export interface ReadoutProps {
  id: string;
  targetId: string | null;
  label: string;
  value: unknown;
  categoryColor: CategoryColor;
  draggable: boolean;
  width: number;
  height: number;
  isDiscrete: boolean;
  min: number;
  max: number;
}

/**
 * The record type demands a view for every mode, so a new mode does not compile until it has one
 * here.
 */
const views: Record<MonitorMode, ComponentType<ReadoutProps>> = {
  default: DefaultMonitor,
  large: LargeMonitor,
  slider: SliderMonitor,
  list: ListMonitor
};

interface MonitorViewProps extends Omit<ReadoutProps, 'categoryColor'> {
  opcode: string;
  category: MonitorCategory;
  mode: MonitorMode;
  theme: Theme;
  /**
   * Null until a place is known. The frame is then rendered but hidden, so it can still be
   * measured.
   */
  place: Point | null;
  componentRef: RefObject<HTMLDivElement | null>;
  onMove: (place: Point) => void;
  onNextMode: () => void;
  /**
   * The optional callbacks also decide the menu: an entry whose callback is left out does not
   * appear.
   */
  onSetModeToDefault?: () => void;
  onSetModeToLarge?: () => void;
  onSetModeToSlider?: () => void;
  onSliderPromptOpen?: () => void;
  onImport?: () => void;
  onExport?: () => void;
  onHide: () => void;
}

/**
 * In milliseconds.
 */
const HOLD = 1000;

export function MonitorView(props: MonitorViewProps) {
  // What is taken out here does not reach the inner view through the spread; id and draggable are
  // passed to it by name.
  const {id, opcode, category, mode, theme, place, draggable, componentRef, onMove, onNextMode, onExport, ...readout} =
    props;
  // Gives undefined without a callback, which React renders as nothing.
  const entry = (message: MessageDescriptor, Icon: LucideIcon, run: (() => void) | undefined, divided = false) =>
    run && (
      <ContextMenuItem icon={<Icon />} divided={divided} onClick={run}>
        <FormattedMessage {...message} />
      </ContextMenuItem>
    );
  // Built by a function, so extra entries are looked up, and their labels put into the current
  // language, when the menu asks for its content.
  const {trigger, menu, open} = useContextMenu(() => (
    <>
      {draggable && entry(messages.default, RectangleEllipsis, props.onSetModeToDefault)}
      {draggable && entry(messages.large, Square, props.onSetModeToLarge)}
      {draggable && entry(messages.slider, SlidersHorizontal, props.onSetModeToSlider)}
      {draggable && entry(messages.sliderRange, ChartNoAxesGantt, props.onSliderPromptOpen, true)}
      {entry(messages.import, Upload, props.onImport)}
      {entry(messages.export, Download, onExport)}
      {monitorMenuEntries(`monitor_${mode}`).map(({label, run}) => (
        <ContextMenuItem
          key={label}
          icon={<Puzzle />}
          onClick={() => run({type: `monitor_${mode}`, target: componentRef.current!})}
        >
          {label}
        </ContextMenuItem>
      ))}
      {draggable && entry(messages.hide, EyeOff, props.onHide, true)}
    </>
  ));
  // A monitor that can't be dragged still has a menu if it can be exported; the entries that need
  // draggable are left out of it.
  const hasMenu = draggable || onExport !== undefined;
  const hold = useHold(open);
  const drag = useMonitorDrag(componentRef, place, onMove);
  const View = views[mode];
  // Elements marked no-drag, such as buttons, fields and the list's body, handle presses
  // themselves.
  const isOnFixedPart = (target: EventTarget): boolean => (target as Element).closest('.no-drag') !== null;
  return (
    <>
      <div
        ref={componentRef}
        className={classes(styles['monitor-container'], draggable && styles.draggable)}
        style={place ? {left: place.x, top: place.y} : {visibility: 'hidden'}}
        data-id={id}
        data-opcode={opcode}
        {...(hasMenu && trigger)}
        onPointerDown={event => {
          if (isOnFixedPart(event.target)) return;
          // On a slider a pointer may rest while a value is being set, so holding does not open
          // the menu there.
          if (hasMenu && mode !== 'slider') hold(event);
          if (draggable) drag(event);
        }}
        onDoubleClick={event => {
          // A list is left out because it has no other readout to change to.
          if (draggable && mode !== 'list' && !isOnFixedPart(event.target)) onNextMode();
        }}
      >
        <View {...readout} id={id} draggable={draggable} categoryColor={getCategoryColor(theme, category)} />
      </div>
      {menu}
    </>
  );
}

/** Calls back where the pointer rests for a second after its press. */
function useHold(onHold: (place: PointerPosition) => void): (event: PointerEvent) => void {
  const latest = useLatest(onHold);
  const stop = useRef(() => {});
  // The ref is read at unmount, so this ends the hold that is running then, not the empty function
  // of the first render.
  useEffect(() => () => stop.current(), []);
  return ({clientX: x, clientY: y, button, pointerId, pointerType}) => {
    // 0 is the main button, and also what a touch reports.
    if (button !== 0) return;
    // One signal removes the listeners for moving and both kinds of ending together.
    const events = new AbortController();
    const timer = setTimeout(() => {
      stop.current();
      // The newest callback is used, as the component may have rendered again during the second of
      // waiting.
      latest.current({x, y});
      // The finger's end must not become a press beside the menu, which closes it.
      if (pointerType !== 'mouse') {
        // This listener is not tied to the signal, which has already been aborted, and goes after
        // one use. It must not be passive, or the browser would ignore preventDefault.
        window.addEventListener('touchend', event => event.preventDefault(), {once: true, passive: false});
      }
    }, HOLD);
    // Clears the timer and the listeners together, so a press that ends early leaves nothing
    // behind. Calling it twice does no harm.
    stop.current = () => {
      clearTimeout(timer);
      events.abort();
    };
    const {signal} = events;
    window.addEventListener(
      'pointermove',
      event => {
        // A mouse may lie beside the finger.
        if (event.pointerId === pointerId && Math.hypot(event.clientX - x, event.clientY - y) > 3) stop.current();
      },
      {signal}
    );
    // Unlike a move, an ending is not matched to the pointer: when any pointer is lifted, the hold
    // is over.
    for (const end of ['pointerup', 'pointercancel']) window.addEventListener(end, () => stop.current(), {signal});
  };
}

/** The frame follows the pointer within the stage; where it is let go it stays. */
function useMonitorDrag(
  frame: RefObject<HTMLElement | null>,
  place: Point | null,
  onMove: (place: Point) => void
): (event: PointerEvent) => void {
  // The press reads the place, and the end of the drag reads onMove, from the newest render.
  const latest = useLatest({place, onMove});
  const recognizer = useRef<DragRecognizer | null>(null);
  // Ends a drag that is still going on when the monitor disappears.
  useEffect(() => () => recognizer.current?.reset(), []);
  return event => {
    const element = frame.current!;
    const stage = element.offsetParent as HTMLElement;
    // The stage may be shown larger or smaller than it is laid out. Pointer distances are in
    // screen pixels and places in layout pixels, so the first are divided by this.
    const scale = stage.getBoundingClientRect().width / stage.offsetWidth;
    const start = latest.current.place;
    // A hidden monitor has no place to start from.
    if (!start) return;
    // The farthest place at which the frame still lies wholly on the stage: 380 for a monitor 100
    // wide on a stage 480 wide.
    const most = {x: stage.offsetWidth - element.offsetWidth, y: stage.offsetHeight - element.offsetHeight};
    // Stays null when the press never becomes a drag, which tells a plain click from a move.
    let to: Point | null = null;
    // A recognizer left from an earlier press is reset before it is replaced, so two never move
    // the frame at once.
    recognizer.current?.reset();
    recognizer.current = new DragRecognizer({
      touchDragAngle: 90,
      onDrag: (now, from) => {
        // With a scale of 2 and a start at 100, a pointer that has gone 50 to the right gives 125.
        // A monitor larger than the stage has a negative limit, which becomes 0 and pins it to the
        // edge.
        to = {
          x: Math.round(clamp(start.x + (now.x - from.x) / scale, 0, Math.max(0, most.x))),
          y: Math.round(clamp(start.y + (now.y - from.y) / scale, 0, Math.max(0, most.y)))
        };
        // React's left and top still hold the starting place, so the transform carries just the
        // difference. No render is needed while the pointer moves.
        element.style.transform = `translate(${to.x - start.x}px, ${to.y - start.y}px)`;
      },
      onDragEnd: () => {
        // Removed before the new place is reported; otherwise the shift would be added to the new
        // left and top.
        element.style.transform = '';
        if (to) latest.current.onMove(to);
      }
    });
    // The press that is already under way is handed on, as the recognizer did not exist when it
    // came.
    recognizer.current.start(event.nativeEvent);
  };
}
