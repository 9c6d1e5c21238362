/*
 * Draws one group of the source editor: a strip of tabs with a compare button, and below it the
 * element that useCodeEditor fills. The layout is shared state, so focusing, moving and splitting
 * hand workbench.update a new layout, while comparing is local to the group. During a drag the
 * body also holds zones. Drops on the strip and on a zone end in the same handler, told apart by
 * whether a direction comes with them.
 */
import {FileCode, GitCompare} from 'lucide-react';
import {useState, type DragEvent} from 'react';
import {whileOver} from '../../../../ui/hooks/drag-over';
import {FormattedMessage, useIntl} from 'react-intl';
import {EmptyState} from '../../../../ui/controls/empty-state';
import {classes} from '../../../../ui/styles/classes';
import {messages} from '../messages';
import {useBench, useWorkbench} from '../use-workbench';
import {readDrag} from './drags';
import {moveTab, splitGroup, type Direction, type Group} from './layout';
import {TabStrip} from './tab-strip';
import {useCodeEditor} from './use-code-editor';
import styles from './groups.module.css';

const directions: Direction[] = ['left', 'right', 'down'];

export function EditorGroup({group}: {group: Group}) {
  const {id, active} = group;
  const workbench = useWorkbench();
  const {formatMessage} = useIntl();
  const isFocused = useBench(({layout}) => layout.focused === id);
  const isDragging = useBench(state => state.isDragging);
  const [isComparing, setComparing] = useState(false);
  const body = useCodeEditor(id, active, isComparing);

  const focus = (): void => {
    // Read at the time of the event, not of the last render, so that a layout changed in between
    // is not overwritten.
    const {layout} = workbench.state;
    if (layout.focused !== id) workbench.update({layout: {...layout, focused: id}});
  };
  /** What was dropped on the tabs or, with a direction, at a side of the text. */
  const drop = (event: DragEvent, direction?: Direction): void => {
    event.preventDefault();
    event.stopPropagation();
    // Cleared before the drag is read, so the zones go away even if nothing usable was dropped.
    workbench.update({isDragging: false});
    const dragged = readDrag(event);
    if (!dragged) return;
    if (dragged.kind === 'explorer') {
      // A file from the explorer opens in this group whichever side it is dropped on; other
      // entries do nothing.
      if (dragged.type === 'file') void workbench.openFile(dragged.path, id);
      return;
    }
    const {layout} = workbench.state;
    const {from, path} = dragged;
    // A tab of another group joins this one and the direction is ignored. Within its own group a
    // tab splits off at a side, and on the strip it stays as it is.
    if (from !== id) workbench.update({layout: moveTab(layout, path, from, id)});
    else if (direction) workbench.update({layout: splitGroup(layout, id, path, direction)});
  };

  return (
    <section className={classes(styles.group, isFocused && styles['is-focused'])} onMouseDown={focus}>
      <div className={styles.strip} {...whileOver(event => event.preventDefault())} onDrop={drop}>
        <TabStrip group={group} />
        <button
          type="button"
          className="icon-button"
          disabled={active === null}
          aria-pressed={isComparing}
          {...titled(formatMessage(isComparing ? messages.backToEditing : messages.compareLastCommit))}
          onClick={() => setComparing(!isComparing)}
        >
          <GitCompare size={16} />
        </button>
      </div>
      <div className={styles.body}>
        <div ref={body} className={styles.code} hidden={active === null} />
        {active === null && <EmptyState icon={FileCode} title={<FormattedMessage {...messages.selectFileToEdit} />} />}
        {isDragging && <Zones onDrop={drop} />}
      </div>
    </section>
  );
}

const titled = (title: string) => ({title, 'aria-label': title});

/** The places beside and below the text, where a dragged tab gets a group of its own. */
function Zones({onDrop}: {onDrop: (event: DragEvent, direction: Direction) => void}) {
  // Needs no reset after a drop: that sets isDragging to false, which unmounts the zones together
  // with this state.
  const [over, setOver] = useState<Direction | null>(null);
  return (
    <div className={styles.zones}>
      {directions.map(direction => (
        <div
          key={direction}
          className={classes(styles[direction], over === direction && styles['is-over'])}
          data-zone={direction}
          {...whileOver(event => {
            // Browsers refuse a drop where the default of dragover was not prevented.
            event.preventDefault();
            setOver(direction);
          })}
          onDragLeave={() => setOver(null)}
          onDrop={event => onDrop(event, direction)}
        />
      ))}
    </div>
  );
}
