/*
 * Draws a terminal panel that can be opened, closed and resized by pointer or by arrow keys. The
 * header has two roles: closed, a click on it opens the panel; open, it is a separator that is
 * dragged. The terminal is mounted at the first opening and afterwards only hidden, which is how
 * it keeps its output. Both ways of resizing go through one function that clamps the height, and
 * an observer lowers it when the surrounding column shrinks.
 */
import {ChevronDown, ChevronUp, SquareTerminal} from 'lucide-react';
import {useEffect, useRef, useState, type KeyboardEvent, type MouseEvent, type PointerEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {lazyComponent} from '../../../ui/controls/lazy-component';
import {IconButton} from '../../../ui/controls/icon-button';
import {classes} from '../../../ui/styles/classes';
import type {Theme} from '../../../ui/themes/theme';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import {messages} from './messages';
import {useBench, useWorkbench} from './use-workbench';
import styles from './source-editor.module.css';

/**
 * The terminal's module is imported on demand, so its code is not part of what the editor loads at
 * first.
 */
const PlinkenTerminal = lazyComponent(async () => ({default: (await import('./terminal/terminal')).PlinkenTerminal}));

const LEAST = 80;
/** What the text above keeps. */
const ABOVE = 120;
const STEP = 20;

/** The command line below the editor groups. Closed it is only its header, and keeps what it shows. */
export function TerminalPanel({themeId}: {themeId: Theme['id']}) {
  const workbench = useWorkbench();
  const {formatMessage} = useIntl();
  const isLoading = useBench(state => state.isLoading);
  const [isOpen, setOpen] = useState(false);
  // Stays true after closing, so the terminal remains mounted. Before the first opening it is not
  // rendered at all.
  const [wasOpen, setWasOpen] = useState(false);
  const [height, setHeight] = useState(220);
  const panel = useRef<HTMLElement>(null);

  const resize = (wanted: number): void => {
    // In a column 600 high the limit is 480, so a wanted 700 becomes 480 and a wanted 50 becomes
    // 80. In a column of 150 the limit would be 30, and the outer `Math.max` lifts it to 80, so
    // the least height wins over the space above.
    const most = panel.current!.parentElement!.clientHeight - ABOVE;
    setHeight(Math.min(Math.max(LEAST, wanted), Math.max(LEAST, most)));
  };
  useEffect(() => {
    const column = panel.current!.parentElement!;
    // This can only lower the height: if the column shrinks from 600 to 300, 220 becomes 180, and
    // it stays 180 when the column grows again.
    const sizes = new ResizeObserver(() =>
      setHeight(before => Math.min(before, Math.max(LEAST, column.clientHeight - ABOVE)))
    );
    sizes.observe(column);
    return () => sizes.disconnect();
  }, []);

  const toggle = (): void => {
    setOpen(!isOpen);
    setWasOpen(true);
  };
  const close = (error: unknown): void => {
    tellNotLoaded(error);
    setOpen(false);
    // Unmounts the terminal that could not be loaded, so the next opening mounts a new one instead
    // of showing the failed one.
    setWasOpen(false);
  };
  const startResize = (event: PointerEvent<HTMLElement>): void => {
    // A press on the button is left alone, since capturing the pointer would send its further
    // events to the header.
    if (!isOpen || event.button !== 0 || (event.target as Element).closest('button')) return;
    const {currentTarget: header, clientY, pointerId} = event;
    header.setPointerCapture(pointerId);
    // `height` and `clientY` are those of the moment of pressing, so each move is measured from
    // the start and nothing adds up. Pressed at 500 with a height of 220, a move to 450 asks for
    // 270.
    const drag = (moved: globalThis.PointerEvent): void => resize(height + clientY - moved.clientY);
    header.addEventListener('pointermove', drag);
    // Capture is lost on release and also when the browser cancels the pointer, so the drag ends
    // either way.
    header.addEventListener('lostpointercapture', () => header.removeEventListener('pointermove', drag), {once: true});
  };
  const press = (event: KeyboardEvent): void => {
    const step = {ArrowUp: STEP, ArrowDown: -STEP}[event.key];
    // Keys pressed on the button inside the header bubble up to here and must not resize the
    // panel.
    if (!isOpen || !step || event.target !== event.currentTarget) return;
    event.preventDefault();
    resize(height + step);
  };
  const click = ({target}: MouseEvent): void => {
    // A click on the button is handled by the button's own `toggle`.
    if (!isOpen && !(target as Element).closest('button')) toggle();
  };
  return (
    <section ref={panel} className={styles['terminal-panel']} style={isOpen ? {height} : undefined}>
      <header
        className={classes(styles['terminal-header'], isOpen && styles['is-open'])}
        role={isOpen ? 'separator' : undefined}
        aria-orientation={isOpen ? 'horizontal' : undefined}
        aria-valuenow={isOpen ? height : undefined}
        aria-label={isOpen ? formatMessage(messages.dragResizeTerminal) : undefined}
        tabIndex={isOpen ? 0 : undefined}
        title={formatMessage(isOpen ? messages.dragResizeTerminal : messages.showTerminal)}
        onPointerDown={startResize}
        onKeyDown={press}
        onClick={click}
      >
        <SquareTerminal size={16} />
        <span>
          <FormattedMessage {...messages.terminal} />
        </span>
        <IconButton
          icon={isOpen ? ChevronDown : ChevronUp}
          title={formatMessage(isOpen ? messages.hideTerminal : messages.showTerminal)}
          onClick={toggle}
        />
      </header>
      {wasOpen && !isLoading && (
        <div className={styles['terminal-body']} hidden={!isOpen}>
          <PlinkenTerminal
            vm={workbench.vm}
            themeId={themeId}
            onWorktreeChanged={workbench.refreshAndApply}
            onNotLoaded={close}
          />
        </div>
      )}
    </section>
  );
}
