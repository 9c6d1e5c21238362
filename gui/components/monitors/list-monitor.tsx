/*
 * Shows a list variable as a resizable monitor whose rows can be edited in place. `useListEditing`
 * keeps the edited row's index and its unsaved text; typing changes only that state, and the list
 * itself is written when the row is left, stepped away from or followed by a new one. The handlers
 * go to the scroller, which calls them from the row's input field. `useListSize` keeps the size
 * locally during a drag and then hands it to the runtime.
 */
import {Plus} from 'lucide-react';
import {useState, type KeyboardEvent, type PointerEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {clamp} from '../../../common/numbers';
import {followPointer} from '../../../ui/windows/pointer-drag';
import {useAppSelector, useVm} from '../../reducers/app-state';
import {ListMonitorScroller} from './list-scroller';
import {itemText, type ListItem} from '../../../player/monitors/monitor-value';
import type {ReadoutProps} from './monitor-view';
import {
  getMonitorVariable,
  getMonitorVariableValue,
  setMonitorVariableValue
} from '../../../player/monitors/monitor-variable';
import styles from './monitor.module.css';

const DEFAULT_WIDTH = 100;
const DEFAULT_HEIGHT = 200;
const LEAST_WIDTH = 100;
const LEAST_HEIGHT = 60;
/** Of label and footer together. */
const FRAME_HEIGHT = 42;

interface EditedRow {
  index: number;
  text: ListItem;
}

/** A list, whose items the user can change in the editor. */
export function ListMonitor(props: ReadoutProps) {
  const {id, targetId, label, value, categoryColor, draggable} = props;
  const vm = useVm();
  const intl = useIntl();
  const {edited, edit, handlers} = useListEditing(targetId, id);
  // The reported items are a moment behind, too late for a row that was just added to be typed into.
  const reported: unknown[] = Array.isArray(value) ? value : [];
  // While a row is edited the items come straight from the variable, with the reported ones as a
  // fallback if it is gone.
  const items = edited ? (getMonitorVariable(vm, targetId, id)?.value ?? reported) : reported;
  const {width, height, startResize} = useListSize(id, props.width, props.height);
  return (
    <div className={styles['list-monitor']} style={{width, height}}>
      <div className={styles['list-header']}>{label}</div>
      <ListMonitorScroller
        width={width - 2}
        height={height - FRAME_HEIGHT}
        values={items}
        categoryColor={categoryColor}
        draggable={draggable}
        activeIndex={edited?.index ?? null}
        activeValue={edited?.text ?? ''}
        {...handlers}
      />
      <div className={styles['list-footer']}>
        {draggable && (
          <button
            type="button"
            className={`no-drag ${styles['add-button']}`}
            aria-label={intl.formatMessage({id: 'vn.monitor.addListItem', defaultMessage: 'Add list item'})}
            // The row that is being edited is committed first.
            onClick={() => {
              // Pressing the button takes the focus from the field, whose blur runs
              // `onDeactivate`; the list read here therefore holds the typed text already. The new
              // row's index is the old length: with three items, 3.
              const list = getMonitorVariableValue(vm, targetId, id);
              edit([...list, ''], list.length);
            }}
          >
            <Plus size={12} strokeWidth={3} />
          </button>
        )}
        <span className={styles['list-length']}>
          <FormattedMessage
            id="gui.monitor.listMonitor.listLength"
            defaultMessage="length {length}"
            values={{length: String(items.length)}}
          />
        </span>
        {draggable && <span className={`no-drag ${styles['resize-handle']}`} onPointerDown={startResize} />}
      </div>
    </div>
  );
}

/** Which row is being edited, and what its keys do. Every write replaces the list by a changed copy. */
function useListEditing(targetId: string | null, id: string) {
  const vm = useVm();
  const [edited, setEdited] = useState<EditedRow | null>(null);
  // Scripts may have taken the row away.
  if (edited && edited.index >= (getMonitorVariable(vm, targetId, id)?.value.length ?? 0)) setEdited(null);
  const read = (): ListItem[] => getMonitorVariableValue(vm, targetId, id) ?? [];
  const write = (list: ListItem[]): void => setMonitorVariableValue(vm, targetId, id, list);
  // An index that is not in the list ends the editing. That covers -1 after the last item is
  // removed and NaN from stepping through an empty list.
  const activate = (index: number, list = read()): void =>
    setEdited(index in list ? {index, text: itemText(list[index])} : null);

  /** The list as it is once the edited row is written; scripts may have shortened it meanwhile. */
  const commit = (): ListItem[] => {
    const list = read();
    // Compared as text, so that a row that was entered but not changed keeps its stored value and
    // causes no write.
    if (edited && edited.index < list.length && itemText(list[edited.index]) !== edited.text) {
      list[edited.index] = edited.text;
      write(list);
    }
    return list;
  };
  // Passes the new list along, so the row's text is taken from what was just written.
  const edit = (list: ListItem[], index: number): void => {
    write(list);
    activate(index, list);
  };

  const handlers = {
    onActivate: (index: number) => {
      if (index !== edited?.index) activate(index);
    },
    onInput: (text: string) => edited && setEdited({...edited, text}),
    onDeactivate: () => {
      commit();
      setEdited(null);
    },
    onKeyPress: (event: KeyboardEvent) => {
      // During composition with an input method, Enter and the arrows belong to choosing
      // characters, not to the list.
      if (!edited || event.nativeEvent.isComposing) return;
      const step = {ArrowDown: 1, ArrowUp: -1, Tab: event.shiftKey ? -1 : 1}[event.key];
      if (step) {
        event.preventDefault();
        const list = commit();
        // Adding the length before the remainder lets the step wrap both ways. With three items,
        // down from row 2 gives 6 % 3 = 0, and up from row 0 gives 2 % 3 = 2.
        activate((edited.index + step + list.length) % list.length, list);
      } else if (event.key === 'Enter') {
        event.preventDefault();
        // Enter opens an empty row below and Shift+Enter one above: from row 2 the new row gets
        // index 3 or 2. The typed text is committed before the insertion, while the edited index
        // still fits.
        const index = edited.index + (event.shiftKey ? 0 : 1);
        edit(commit().toSpliced(index, 0, ''), index);
      }
    },
    onRemove: () => {
      if (!edited) return;
      // Reads the list without committing, because the typed text goes along with its row.
      const list = read().toSpliced(edited.index, 1);
      // The next item moves up and is edited in its place. After removing row 2 of three, the
      // smaller of 2 and 1 selects the new last row; after removing the only row, -1 ends the
      // editing.
      edit(list, Math.min(edited.index, list.length - 1));
    }
  };
  return {edited, edit, handlers};
}

function useListSize(id: string, recordedWidth: number, recordedHeight: number) {
  const vm = useVm();
  const stage = useAppSelector(state => state.scratchGui.customStageSize);
  // A recorded size of 0 falls back to the default.
  const [size, setSize] = useState({width: recordedWidth || DEFAULT_WIDTH, height: recordedHeight || DEFAULT_HEIGHT});
  const startResize = ({currentTarget: handle, nativeEvent}: PointerEvent<HTMLElement>): void => {
    const frame = handle.offsetParent as HTMLElement;
    // Pointer distances are in screen pixels, the size in unscaled ones. If a frame 100 wide is
    // drawn 200 wide, the scale is 2 and a drag of 50 pixels adds 25.
    const scale = frame.getBoundingClientRect().width / frame.offsetWidth;
    let last = size;
    followPointer(
      handle,
      nativeEvent,
      (dx, dy) => {
        // Counted from `size` as it was when the drag began, which this closure keeps; `last`
        // therefore has to carry the newest size to the final callback. The inner Math.max keeps
        // the upper limit from falling below the least size on a small stage.
        last = {
          width: Math.round(clamp(size.width + dx / scale, LEAST_WIDTH, Math.max(LEAST_WIDTH, stage.width))),
          height: Math.round(clamp(size.height + dy / scale, LEAST_HEIGHT, Math.max(LEAST_HEIGHT, stage.height)))
        };
        setSize(last);
      },
      () => vm.runtime.requestUpdateMonitor({id, ...last})
    );
  };
  return {...size, startResize};
}
