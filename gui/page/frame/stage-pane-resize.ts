import {
  useEffect,
  useRef,
  useState,
  type KeyboardEvent,
  type PointerEvent as ReactPointerEvent,
  type RefObject
} from 'react';
import {clamp} from '../../../common/numbers';
import type {StageSizeMode} from '../../base/screen-sizes';
import {useChange} from '../../../ui/hooks/use-change';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setStageSize} from '../../base/reducers/editor/stage-size';
import {followPointer} from '../../../ui/windows/pointer-drag';

const CODE_AREA_MIN = 598;
const SEPARATOR = 6;
/** Left and right of the stage. */
const PADDING = 16;
const STAGE_BORDER = 2;
const SMALL_STAGE = 240;
const NARROWEST = SMALL_STAGE + STAGE_BORDER + PADDING;
/** A pane dragged narrower than this hides the stage. */
const HIDE_BELOW = NARROWEST - 138;
/** Of the pane's height: stage header, and what the sprite pane needs at least. */
const HEADER = 88;
const SPRITE_PANE_MIN = 180;
/** What a high stage must leave of the pane: its header, two gaps, its border, and below a row of sprites that can be seen. */
const BESIDE_STAGE = 44 + 16 + 2 + 212;
const KEY_STEP = 20;

export interface Pane {
  width: number;
  /** What the pane leaves for the stage, with its border. */
  contentWidth: number;
  isHidden: boolean;
}

const besideCode = (windowWidth: number): number => windowWidth - CODE_AREA_MIN - SEPARATOR;

/**
 * The stage pane in a window of this width: what is wanted, as far as the code area leaves room. In a narrow window the
 * code area gives way, so that the stage's buttons fit, until there is no room for both. Then the stage shows only for
 * whoever has asked for it.
 */
export function fitPane(wanted: number, windowWidth: number, isAskedFor = false): Pane {
  const room = besideCode(windowWidth);
  const width = Math.max(NARROWEST, Math.min(wanted, room));
  return {width, contentWidth: width - PADDING, isHidden: room < HIDE_BELOW && !isAskedFor};
}

export function widthOfMode(mode: StageSizeMode, customWidth: number): number {
  const stage = {small: SMALL_STAGE, large: 480, full: customWidth || 480, hidden: SMALL_STAGE}[mode];
  return stage + STAGE_BORDER + PADDING;
}

/**
 * The pane follows the stage size mode until the user drags its edge. Dragged far enough it hides the stage, and
 * widened past a full stage it leaves the small mode.
 */
export function useStagePane(isResizable: boolean) {
  const dispatch = useAppDispatch();
  const {stageSize: mode, requestId} = useAppSelector(state => state.scratchGui.stageSize);
  const custom = useAppSelector(state => state.scratchGui.customStageSize);
  const windowWidth = useWindowWidth();
  const [dragged, setDragged] = useState<number | null>(null);
  const isOwnChange = useRef(false);
  const element = useRef<HTMLDivElement>(null);
  const maxStageHeight = useHeight(element) - BESIDE_STAGE;
  const [isAskedFor, setAskedFor] = useState(false);
  const pane = fitPane(dragged ?? widthOfMode(mode, custom.width), windowWidth, isAskedFor);
  const isHidden = pane.isHidden || mode === 'hidden';

  const setMode = (newMode: StageSizeMode): void => {
    isOwnChange.current = true;
    dispatch(setStageSize(newMode));
  };

  useChange(windowWidth, () => setAskedFor(false));
  useChange(requestId, () => {
    setAskedFor(true);
    if (!isOwnChange.current) setDragged(null);
    isOwnChange.current = false;
  });
  useChange(custom.width, () => setDragged(null));

  // The block editor and the stage fit themselves to the window, and so to their new place in it.
  useChange(isHidden ? 0 : pane.width, () => {
    requestAnimationFrame(() => window.dispatchEvent(new Event('resize')));
  });

  const resize = (width: number, isStageHidden: boolean): boolean => {
    if (width < HIDE_BELOW) {
      if (!isStageHidden) setMode('hidden');
      return true;
    }
    const isFull = width - PADDING >= Math.min(480, custom.width);
    if (isStageHidden) setMode(isFull ? 'full' : 'small');
    else if (mode === 'small' && isFull) setMode('full');
    setDragged(width);
    return false;
  };

  const highest = (): number => {
    const height = (element.current?.clientHeight ?? 0) - SPRITE_PANE_MIN - HEADER;
    const filling = height * (custom.width / custom.height || 4 / 3) + STAGE_BORDER + PADDING;
    return Math.max(NARROWEST, Math.min(besideCode(windowWidth), filling));
  };

  /** Which way the separator moves to make the pane wider: the pane is on the side where the code area is not. */
  const widening = (separator: Element): 1 | -1 => {
    const codeArea = separator.previousElementSibling!.getBoundingClientRect();
    return separator.getBoundingClientRect().left < codeArea.left + codeArea.width / 2 ? 1 : -1;
  };

  const startDrag = (event: ReactPointerEvent<HTMLElement>): void => {
    if (event.button !== 0) return;
    const start = isHidden ? 0 : pane.width;
    const limit = highest();
    const direction = widening(event.currentTarget);
    let isStageHidden = isHidden;
    followPointer(event.currentTarget, event.nativeEvent, dx => {
      isStageHidden = resize(clamp(start + direction * dx, 0, limit), isStageHidden);
    });
  };

  const reset = (): void => {
    setDragged(null);
    if (isHidden) setMode('full');
  };

  const pressKey = (event: KeyboardEvent): void => {
    const step = ({ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP}[event.key] ?? 0) * widening(event.currentTarget);
    if (step) resize(clamp((isHidden ? HIDE_BELOW - KEY_STEP : pane.width) + step, 0, highest()), isHidden);
    else if (event.key === 'Enter') reset();
  };

  return {
    element,
    pane: {...pane, isHidden},
    maxStageHeight,
    separator: isResizable ? {tabIndex: 0, onPointerDown: startDrag, onDoubleClick: reset, onKeyDown: pressKey} : {}
  };
}

function useHeight(element: RefObject<HTMLElement | null>): number {
  const [height, setHeight] = useState(innerHeight);
  useEffect(() => {
    const observer = new ResizeObserver(([entry]) => setHeight(entry.target.clientHeight));
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, [element]);
  return height;
}

function useWindowWidth(): number {
  const [width, setWidth] = useState(innerWidth);
  useEffect(() => {
    const update = (): void => setWidth(innerWidth);
    window.addEventListener('resize', update);
    return () => window.removeEventListener('resize', update);
  }, []);
  return width;
}
