/*
 * Draws the visible part of a list inside an element as tall as all rows would be, so that the
 * scrollbar fits the whole list. Each scroll event stores the new offset, from which the range of
 * rows and their places are worked out again. Rows are placed by a transform, so their order in
 * the document does not matter. When another row becomes active or the height changes, an effect
 * scrolls that row into view before the browser paints.
 */
import {X} from 'lucide-react';
import {useLayoutEffect, useRef, useState, type KeyboardEvent, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {listRows} from '../../../player/monitors/list-rows';
import {useLatest} from '../../../ui/hooks/use-latest';
import type {CategoryColor} from '../../../player/monitors/labels';
import {itemText, type ListItem} from '../../../player/monitors/monitor-value';
import styles from '../../../player/monitors/monitor.module.css';

interface ListMonitorScrollerProps {
  width: number;
  height: number;
  values: readonly unknown[];
  categoryColor: CategoryColor;
  draggable: boolean;
  /**
   * Null while no item is edited. Counted from 0, whereas the rows show numbers from 1.
   */
  activeIndex: number | null;
  /**
   * The text in the field, which may differ from the item in values until the edit is written.
   */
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
  // A copy of the element's scrollTop, as the rendered rows depend on it.
  const [top, setTop] = useState(0);

  // The range runs from first up to, but not including, last.
  const {height: wholeHeight, first, last, placeOf, scrollTo} = listRows(values.length, height, top);
  // Read through a ref so that the effect can use the newest function without depending on it. As
  // a dependency it could run the effect on each scroll and pull the user back to the active row.
  const keepInView = useLatest(scrollTo);
  useLayoutEffect(() => {
    // Null stands for nothing to do: either no row is active, or scrollTo asks for no new offset.
    const wanted = activeIndex === null ? null : keepInView.current(activeIndex);
    // Setting the offset fires the scroll event, which brings the state and thus the rows up to
    // date.
    if (wanted !== null) element.current!.scrollTop = wanted;
  }, [activeIndex, height, keepInView]);

  const rows: ReactNode[] = [];
  // The key is the index, so React keeps the same element, with its field, when the active row
  // passes from the loop to the extra call below. All rows get the same number width: with last at
  // 100, the highest number in the range is 100 and each takes at least 3 digits.
  const add = (index: number): unknown =>
    rows.push(<ListRow key={index} index={index} top={placeOf(index)} digits={String(last).length} {...props} />);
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
        <div style={{position: 'relative', height: wholeHeight}}>{rows}</div>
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
  // An active index alone does not open the field. In a monitor that is not draggable, the item
  // stays plain text.
  const isActive = draggable && index === activeIndex;
  // Taken from the list itself; the active row shows activeValue in its field instead.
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
                // Keeps the press from the React handlers of the elements around. The removal
                // belongs to the press and does not wait for a click, by which time the row may
                // have changed.
                event.stopPropagation();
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
