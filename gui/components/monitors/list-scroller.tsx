/*
 * Draws a long list by creating just the rows near the visible part, each moved to its place by a
 * transform. The scroll position, the number of items and the fixed row height determine which
 * rows exist. When the full height would exceed what an element may have, the element is capped
 * and scroll positions are stretched by a ratio. The row being edited is kept in the document even
 * when it is out of view, and its text and handlers come from the parent.
 */
import {X} from 'lucide-react';
import {useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import type {CategoryColor} from '../../../player/monitors/labels';
import {itemText, type ListItem} from '../../../player/monitors/monitor-value';
import styles from './monitor.module.css';

const ROW = 24;
/** Rows beyond those in view, so that scrolling does not outrun them. */
const SPARE = 8;
/** Browsers make no element higher than some thirty million pixels. */
const MOST_HEIGHT = 12_000_000;

interface ListMonitorScrollerProps {
  width: number;
  height: number;
  values: readonly unknown[];
  categoryColor: CategoryColor;
  draggable: boolean;
  activeIndex: number | null;
  activeValue: ListItem;
  onActivate: (index: number) => void;
  onDeactivate: () => void;
  onInput: (text: string) => void;
  onKeyPress: (event: KeyboardEvent) => void;
  onRemove: () => void;
}

/** The items of a list, of which only the rows in view exist. */
export function ListMonitorScroller(props: ListMonitorScrollerProps) {
  const {width, height, values, activeIndex} = props;
  const element = useRef<HTMLDivElement>(null);
  const [top, setTop] = useState(0);

  const whole = values.length * ROW;
  // The cap takes effect above 500,000 items, as 500,000 × 24 = 12,000,000.
  const shown = Math.min(whole, MOST_HEIGHT);
  // Of a list that is too long for its element, each pixel of scrolling passes several.
  const ratio = whole > shown ? (whole - height) / (shown - height) : 1;
  // How far the list's position runs ahead of the element's scroll position; 0 while the ratio is
  // 1. For a million items at height 200, the lowest scroll position 11,999,800 gives 12,000,000,
  // and adding both and the height reaches exactly 24,000,000, the end of the list. The clamp
  // covers a `top` that lies past the end, as after the list has shrunk.
  const offset = Math.round(Math.min(top, Math.max(0, shown - height)) * (ratio - 1));
  // `first` is included and `last` is not. With a height of 158 and scrolled by 240, rows 10 to 16
  // are in view, and 2 to 24 are created.
  const first = Math.max(0, Math.floor((top + offset) / ROW) - SPARE);
  const last = Math.min(values.length, Math.ceil((top + offset + height) / ROW) + SPARE);

  // Brings the row into view when another one becomes active or the geometry changes, before the
  // browser paints. Typing and scrolling are not among the dependencies, so the user can scroll
  // away from the edited row without being pulled back.
  useLayoutEffect(() => {
    if (activeIndex === null) return;
    const scroller = element.current!;
    const place = activeIndex * ROW;
    // `place` and `seen` are pixels of the whole list, so the scroll position is multiplied by the
    // ratio for comparing and the result divided by it for setting.
    const seen = scroller.scrollTop * ratio;
    if (place < seen) scroller.scrollTop = place / ratio;
    else if (place + ROW > seen + height) scroller.scrollTop = Math.ceil((place + ROW - height) / ratio);
  }, [activeIndex, height, ratio]);

  const rows: ReactNode[] = [];
  // The index as key lets React keep a row's element, and with it the input's focus, while
  // scrolling changes the rows around it. `last` is the highest number among the regular rows, so
  // its digits set a common width for the index column.
  const add = (index: number): unknown =>
    rows.push(<ListRow key={index} index={index} top={index * ROW - offset} digits={String(last).length} {...props} />);
  for (let index = first; index < last; index++) add(index);
  // The row that is being edited keeps its text and the focus wherever the user scrolls.
  if (activeIndex !== null && (activeIndex < first || activeIndex >= last)) add(activeIndex);
  return (
    <div
      ref={element}
      className={`no-drag ${styles['list-body']}`}
      style={{width, height}}
      onScroll={event => setTop(event.currentTarget.scrollTop)}
    >
      {values.length ? (
        <div style={{position: 'relative', height: shown}}>{rows}</div>
      ) : (
        <div className={styles['list-empty']}>
          <FormattedMessage id="gui.monitor.listMonitor.empty" defaultMessage="(empty)" />
        </div>
      )}
    </div>
  );
}

function ListRow({
  index,
  top,
  digits,
  ...props
}: ListMonitorScrollerProps & {index: number; top: number; digits: number}) {
  const {
    values,
    categoryColor: {background, text},
    draggable,
    activeIndex,
    activeValue
  } = props;
  const intl = useIntl();
  // A row has three forms: an input with a delete button when active, a button that activates it
  // when the list can be edited, and plain text otherwise.
  const isActive = draggable && index === activeIndex;
  const shown = itemText(values[index]);
  return (
    <div className={styles['list-row']} style={{transform: `translateY(${top}px)`}}>
      <span className={styles['list-index']} style={{minWidth: `${digits}ch`}}>
        {index + 1}
      </span>
      <span className={styles['list-value']} style={{background, color: text}}>
        {isActive && (
          <>
            <input
              className="no-drag"
              style={{color: text}}
              type="text"
              autoFocus
              autoComplete="off"
              spellCheck={false}
              value={activeValue}
              onFocus={event => event.currentTarget.select()}
              onChange={event => props.onInput(event.target.value)}
              onKeyDown={props.onKeyPress}
              onBlur={props.onDeactivate}
            />
            <button
              type="button"
              aria-label={intl.formatMessage({id: 'vn.monitor.deleteListItem', defaultMessage: 'Delete list item'})}
              onMouseDown={event => {
                // The field keeps the focus: leaving it would write the item that goes.
                event.preventDefault();
                event.stopPropagation();
                // If a later item exists it moves up to this index, so the field stays mounted and
                // focused and goes on with that item's text.
                props.onRemove();
              }}
            >
              <X size={12} strokeWidth={3} />
            </button>
          </>
        )}
        {draggable && !isActive && (
          <button
            type="button"
            className={styles['list-item']}
            aria-label={intl.formatMessage(
              {id: 'vn.monitor.editListItem', defaultMessage: 'Edit list item {index}'},
              {index: index + 1}
            )}
            onClick={() => props.onActivate(index)}
          >
            {shown}
          </button>
        )}
        {!draggable && <span className={styles['list-item']}>{shown}</span>}
      </span>
    </div>
  );
}
