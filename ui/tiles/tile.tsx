/*
 * Draws a tile that can be clicked, dragged, deleted and opened as a menu, and offers its drag
 * handling to other components. A press goes to the recognizer, whose moves are reported through
 * `onDrag` with the tile's kind, index, picture and payload, and whose end is reported as
 * `noDrag`. The browser may still send a click after a drag, so the click handler first asks
 * `wasDragged`. Deleting runs through one function for both the menu and the corner button, so
 * that the focus can move on to a neighbouring tile.
 */
import {Copy, Download, Trash2} from 'lucide-react';
import {useEffect, useMemo, useRef, type MouseEvent, type ReactNode, type TouchEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {AddonSlot} from '../controls/addon-slot';
import {watchNearView} from '../hooks/near-view';
import {useLatest} from '../hooks/use-latest';
import {ContextMenuItem, useContextMenu} from '../menus/context-menu';
import {classes} from '../styles/classes';
import {DeleteButton} from './delete-button';
import {DragRecognizer} from './drag-recognizer';
import styles from './sprite-selector-item.module.css';
import {noDrag, type TileDrag} from './tile-drag';
import {useNextTile} from './use-next-tile';

export interface TileProps<Id extends string | number = string | number, Kind extends string = string> {
  /** A sprite's target id, or the position of a costume or sound. */
  id: Id;
  index: number;
  name: string;
  /** A line below the name. */
  details?: string;
  number?: number;
  /** The address of its picture. */
  picture?: string;
  selected?: boolean;
  className?: string;
  dragType: Kind;
  dragPayload?: unknown;
  /** Called for every move of a drag, and at its end with `noDrag`. */
  onDrag: (drag: TileDrag<Kind>) => void;
  /**
   * Gets null when the pointer leaves the tile.
   */
  onHover?: (id: Id | null) => void;
  /** Whether it is in view, or nearly. */
  onNear?: (isNear: boolean) => void;
  onClick?: (id: Id) => void;
  /** Entries without a handler are not offered. */
  onDeleteButtonClick?: (id: Id) => void;
  onDuplicateButtonClick?: (id: Id) => void;
  onExportButtonClick?: (id: Id) => void;
  /** Further entries of its menu. */
  moreEntries?: (id: Id) => ReactNode;
  /** Lies over the picture. */
  badges?: ReactNode;
}

/** A picture with a name under it. It can be dragged to wherever its kind is taken. */
export function Tile<Id extends string | number, Kind extends string>(props: TileProps<Id, Kind>) {
  const {id, name, details, number, picture, selected = false, className, onClick, onHover, onNear} = props;
  const {onDeleteButtonClick: onDelete, onDuplicateButtonClick: onDuplicate, onExportButtonClick: onExport} = props;
  const intl = useIntl();
  const {recognizer, wasDragged} = useTileDrag(props);
  const element = useRef<HTMLDivElement>(null);
  const noteDeletion = useNextTile(element);
  // The neighbour that may take the focus has to be found while this tile is still in the list, so
  // the event is noted before the handler removes anything.
  const remove = (event: MouseEvent): void => {
    noteDeletion(event);
    onDelete!(id);
  };
  const {trigger, menu} = useContextMenu(() => (
    <>
      {onDuplicate && (
        <ContextMenuItem icon={<Copy />} onClick={() => onDuplicate(id)}>
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuDuplicate" defaultMessage="duplicate" />
        </ContextMenuItem>
      )}
      {onExport && (
        <ContextMenuItem icon={<Download />} onClick={() => onExport(id)}>
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuExport" defaultMessage="export" />
        </ContextMenuItem>
      )}
      {props.moreEntries?.(id)}
      {onDelete && (
        <ContextMenuItem dangerous icon={<Trash2 />} onClick={remove}>
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuDelete" defaultMessage="delete" />
        </ContextMenuItem>
      )}
    </>
  ));
  useEffect(() => {
    // With `nearest` the list scrolls just as far as needed, and a tile already in full view stays
    // where it is. This also runs when a tile is first drawn as selected.
    if (selected) element.current!.scrollIntoView({block: 'nearest'});
  }, [selected]);
  // The watch starts over whenever `onNear` is another function, so callers do well to pass one
  // that stays the same between renders.
  useEffect(() => {
    if (!onNear) return undefined;
    const {style} = element.current!;
    return watchNearView(element.current!, isNear => {
      // Among a thousand tiles, what is in the far ones costs each change of the list most of its time.
      style.contentVisibility = isNear ? '' : 'auto';
      onNear(isNear);
    });
  }, [onNear]);
  const hasMenu = Boolean(onDuplicate ?? onExport ?? onDelete);
  const press = ({nativeEvent}: MouseEvent | TouchEvent): void => recognizer.start(nativeEvent);
  return (
    <>
      <div
        ref={element}
        className={classes(styles['sprite-selector-item'], selected && styles['is-selected'], className)}
        role="button"
        tabIndex={0}
        aria-label={name}
        aria-pressed={selected}
        data-hover-id={id}
        onMouseDown={press}
        onTouchStart={press}
        onMouseEnter={() => onHover?.(id)}
        onMouseLeave={() => onHover?.(null)}
        onContextMenu={event => {
          // A long press on a touch screen can ask for the menu in the middle of a drag or scroll.
          // It is then suppressed, the browser's own menu included.
          if (recognizer.gestureInProgress()) event.preventDefault();
          else if (hasMenu) trigger.onContextMenu(event);
        }}
        onClick={event => {
          event.preventDefault();
          if (!wasDragged()) onClick?.(id);
        }}
        onKeyDown={event => {
          // Keys pressed on the delete button inside bubble up to here. Skipping them lets Enter
          // delete without also choosing the tile. For the tile itself, `preventDefault` keeps the
          // space bar from scrolling the list.
          if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
          event.preventDefault();
          onClick?.(id);
        }}
      >
        {number !== undefined && <span className={styles.number}>{number}</span>}
        <span className={styles['sprite-image-outer']}>
          {picture && <img className={styles['sprite-image']} src={picture} alt="" loading="lazy" draggable={false} />}
        </span>
        <span className={styles['sprite-info']}>
          <span className={styles['sprite-name']} title={name}>
            {name}
          </span>
          {details && <span className={styles['sprite-details']}>{details}</span>}
        </span>
        {selected && onDelete && (
          <DeleteButton
            label={intl.formatMessage(
              {id: 'gui.spriteSelectorItem.deleteItem', defaultMessage: 'delete {name}'},
              {name}
            )}
            onClick={remove}
          />
        )}
        {props.badges}
        <AddonSlot name="sprite-tile" />
      </div>
      {menu}
    </>
  );
}

/**
 * The index is optional because a source need not be part of a list. It is then reported as null.
 */
type Draggable = Pick<TileProps<any, any>, 'dragType' | 'dragPayload' | 'picture' | 'onDrag'> & {index?: number};

/** For whatever can be dragged like a tile: `recognizer.start` takes the press. A click may still follow a drag. */
export function useTileDrag(props: Draggable) {
  // The recognizer is made once and outlives many renders, so its callbacks read the current
  // properties from here. Properties captured directly would go stale during a drag.
  const latest = useLatest(props);
  const state = useMemo(() => {
    // A plain variable is enough, as nothing is drawn from it. It turns true with the first
    // reported move, so a press that stays below the recognizer's threshold remains a click.
    let isDragged = false;
    const recognizer = new DragRecognizer({
      onDrag: currentOffset => {
        const {dragType, dragPayload: payload, index = null, picture: img = null, onDrag} = latest.current;
        isDragged = true;
        onDrag({dragging: true, currentOffset, dragType, index, img, payload});
      },
      onDragEnd: () => {
        // The recognizer reports the end of plain clicks and scrolls too. Without a move before it
        // there is no drag to finish.
        if (!isDragged) return;
        latest.current.onDrag(noDrag);
        // The click that ends the drag comes first.
        setTimeout(() => {
          isDragged = false;
        });
      }
    });
    return {recognizer, wasDragged: () => isDragged};
  }, [latest]);
  useEffect(
    () => () => {
      // When the component goes away in the middle of a drag, its owner still has to hear of the
      // end, or the drag would seem to go on. `reset` then takes the listeners off the window
      // without calling `onDragEnd`.
      if (state.wasDragged()) latest.current.onDrag(noDrag);
      state.recognizer.reset();
    },
    [state, latest]
  );
  return state;
}
