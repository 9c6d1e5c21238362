/*
 * Shows a list monitor as a header, the scrolling items and a footer with the length. The editor
 * object holds which item is being edited and its text, outside React's state, and asks for a new
 * render through a counter. Events of the rows go to the editor, and what it then holds comes back
 * down as props. Resizing is separate: the size is local while the handle is dragged and is handed
 * to the VM at the end.
 */
import {Plus} from 'lucide-react';
import {useReducer, useState, type PointerEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {clamp} from '../../../common/numbers';
import {followPointer} from '../../../ui/windows/pointer-drag';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {ListEditor} from '../../../player/monitors/list-editor';
import {DEFAULT_HEIGHT, DEFAULT_WIDTH, FRAME_HEIGHT} from '../../../player/monitors/list-rows';
import {ListMonitorScroller} from './list-scroller';
import type {ReadoutProps} from './monitor-view';
import styles from '../../../player/monitors/monitor.module.css';

/**
 * Both limits are in the stage's own pixels, before any scaling on the screen.
 */
const LEAST_WIDTH = 100;
const LEAST_HEIGHT = 60;

/** A list, whose items the user can change in the editor. */
export function ListMonitor(props: ReadoutProps) {
  const {id, targetId, label, value, categoryColor, draggable} = props;
  const vm = useVm();
  const intl = useIntl();
  // The count itself is never read. Raising it is what makes React render again after the editor
  // has changed its own fields.
  const [, update] = useReducer((count: number) => count + 1, 0);
  // The function form builds one editor for the life of the component. It keeps the vm, targetId
  // and id of the first render, so later values of these props do not reach it.
  const [editor] = useState(() => new ListEditor(vm, targetId, id, update));
  const {edited} = editor;
  // The rows and the length below both use this result, not the raw value, so they agree with each
  // other.
  const items = editor.itemsOf(value);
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
        onActivate={index => editor.activate(index)}
        onInput={text => editor.input(text)}
        onDeactivate={() => editor.leave()}
        onKeyPress={event => editor.press(event.nativeEvent)}
        onRemove={() => editor.remove()}
      />
      <div className={styles['list-footer']}>
        {draggable && (
          <button
            type="button"
            className={`no-drag ${styles['add-button']}`}
            aria-label={intl.formatMessage({id: 'vn.monitor.addListItem', defaultMessage: 'Add list item'})}
            onClick={() => editor.add()}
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

function useListSize(id: string, recordedWidth: number, recordedHeight: number) {
  const vm = useVm();
  const stage = useAppSelector(state => state.scratchGui.customStageSize);
  // A recorded size of 0 counts as none and gives the default. The props are read for the first
  // render; after that the local size rules, also when the recorded one changes.
  const [size, setSize] = useState({width: recordedWidth || DEFAULT_WIDTH, height: recordedHeight || DEFAULT_HEIGHT});
  const startResize = ({currentTarget: handle, nativeEvent}: PointerEvent<HTMLElement>): void => {
    const frame = handle.offsetParent as HTMLElement;
    // Screen pixels for each layout pixel of the frame. If it is laid out 200 wide and shown 400
    // wide, the scale is 2, and a pointer that moves 30 to the right widens the list by 15.
    const scale = frame.getBoundingClientRect().width / frame.offsetWidth;
    // Kept beside the state because the callbacks below belong to the render of the press and
    // would go on seeing its size.
    let last = size;
    followPointer(
      handle,
      nativeEvent,
      (dx, dy) => {
        // Distances are added to the size at the press, not to the last one, so rounding does not
        // pile up. The inner maximum keeps the upper limit from falling below the lower one: on a
        // stage 80 wide, the width stays at 100.
        last = {
          width: Math.round(clamp(size.width + dx / scale, LEAST_WIDTH, Math.max(LEAST_WIDTH, stage.width))),
          height: Math.round(clamp(size.height + dy / scale, LEAST_HEIGHT, Math.max(LEAST_HEIGHT, stage.height)))
        };
        setSize(last);
      },
      () => vm.points.changeMonitor.run(id, last)
    );
  };
  return {...size, startResize};
}
