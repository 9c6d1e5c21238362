/*
 * Draws one row of the table of extensions and turns what the user does with it into calls of its
 * props. It keeps no state: whether it is ticked, dragged or a landing place is told by the
 * parent, which also knows the index of the row. A move has two ways in, dragging the row or
 * pressing an arrow key on its handle.
 */
import {GripVertical, Puzzle, Shield, ShieldAlert, ShieldCheck, Trash2, type LucideIcon} from 'lucide-react';
import type {CSSProperties, KeyboardEvent, SyntheticEvent} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {whileOver} from '../../../../ui/hooks/drag-over';
import {Checkbox} from '../../../../ui/controls/checkbox';
import {classes} from '../../../../ui/styles/classes';
import type {SecurityBadge} from '../security/trust';
import type {LoadedExtension} from './loaded-extensions';
import styles from './extension-manager.module.css';

const messages = defineMessages({
  move: {id: 'zp.extensionManager.move', defaultMessage: 'Drag to change the order, or use the arrow keys'},
  remove: {id: 'zp.extensionManager.deleteExtension', defaultMessage: 'Remove extension'}
});

/**
 * The key of a badge also names its class in the style sheet. The Record type makes a new kind of
 * badge fail to compile until it has an entry here.
 */
const badges: Record<SecurityBadge, {Icon: LucideIcon; text: MessageDescriptor}> = {
  trusted: {Icon: ShieldCheck, text: {id: 'zp.extensionManager.trusted', defaultMessage: 'Trusted'}},
  unsandboxed: {Icon: ShieldAlert, text: {id: 'zp.extensionManager.unsandboxed', defaultMessage: 'No sandbox'}},
  sandboxed: {Icon: Shield, text: {id: 'zp.extensionManager.sandboxed', defaultMessage: 'Sandbox'}}
};

interface Props {
  extension: LoadedExtension;
  isTicked: boolean;
  onTick: (isOn: boolean) => void;
  onRemove: () => void;
  isDragged: boolean;
  /** Where the row that is dragged over this one would come to lie. */
  landing: 'above' | 'below' | null;
  /**
   * False comes from dragend, which the browser sends after a cancelled drag as well as after a
   * drop.
   */
  onDrag: (isHeld: boolean) => void;
  onDragOver: () => void;
  /**
   * Carries no id; the parent remembers which row is held.
   */
  onDrop: () => void;
  /** Up or down by one. */
  onMove: (step: 1 | -1) => void;
}

export function ExtensionRow(props: Props) {
  const {extension, isTicked, onTick, onRemove, isDragged, landing, onDrag, onDragOver, onDrop, onMove} = props;
  const {formatMessage} = useIntl();
  const {id, name, icon, color, badge, blocks} = extension;
  const {Icon, text} = badges[badge];
  const [move, remove] = [messages.move, messages.remove].map(message => formatMessage(message));
  const moveByKey = (event: KeyboardEvent): void => {
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
    // Keeps the arrow key from scrolling the list as well.
    event.preventDefault();
    // Up means a smaller index. The parent ignores a step past either end.
    onMove(event.key === 'ArrowUp' ? -1 : 1);
  };
  return (
    <tr
      className={classes(isDragged && styles.dragged, landing && styles[landing])}
      style={color ? ({'--own': color} as CSSProperties) : undefined}
      draggable
      onDragStart={({dataTransfer}) => {
        dataTransfer.effectAllowed = 'move';
        // Some browsers start no drag without data. The drop handler below does not read it.
        dataTransfer.setData('text/plain', id);
        onDrag(true);
      }}
      onDragEnd={() => onDrag(false)}
      {...whileOver(event => {
        // Without this the browser does not take the row for a drop target and sends no drop
        // event.
        event.preventDefault();
        onDragOver();
      })}
      onDrop={event => {
        // Keeps the browser from handling the drop itself, for instance by opening a dropped file.
        event.preventDefault();
        onDrop();
      }}
    >
      <td>
        <span className={styles.extension}>
          <span className={styles.circle}>
            {icon ? <img src={icon} alt="" draggable={false} /> : <Puzzle size={18} aria-hidden />}
          </span>
          <b title={name}>{name}</b>
          <span className={`${styles.badge} ${styles[badge]}`}>
            <Icon size={12} aria-hidden />
            {formatMessage(text)}
          </span>
        </span>
      </td>
      <td>
        <b>{blocks}</b>{' '}
        {blocks === 0 ? (
          <FormattedMessage id="zp.extensionManager.noBlocks" defaultMessage="No blocks used" />
        ) : (
          <FormattedMessage id="zp.extensionManager.blocksUnit" defaultMessage="blocks" />
        )}
      </td>
      <td>
        <span className={styles.actions}>
          <button
            type="button"
            className={`icon-button ${styles.handle}`}
            title={move}
            aria-label={`${name}: ${move}`}
            onKeyDown={moveByKey}
          >
            <GripVertical size={16} />
          </button>
          <button
            type="button"
            className="icon-button"
            title={remove}
            aria-label={`${remove}: ${name}`}
            onPointerDown={stop}
            onClick={onRemove}
          >
            <Trash2 size={16} />
          </button>
          <label className={styles.tick} onPointerDown={stop}>
            <Checkbox aria-label={name} checked={isTicked} onChange={event => onTick(event.target.checked)} />
          </label>
        </span>
      </td>
    </tr>
  );
}

/**
 * Keeps a press on the remove button or the tick from reaching handlers further up. It can stand
 * after the component because it is read only when a row is drawn.
 */
const stop = (event: SyntheticEvent): void => event.stopPropagation();
