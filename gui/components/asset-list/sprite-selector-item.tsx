/*
 * Draws one tile of an asset list and turns presses on it into a click, a menu or a drag. Mouse
 * and touch presses go to a drag recognizer, whose callbacks write the drag into the store, where
 * lists and other drop places can read it. A flag that outlives the end of the drag for a moment
 * lets the click handler tell a real click from the release of a drag. The menu and the delete
 * button appear according to which handlers the parent passes.
 */
import {Copy, Download, Trash2} from 'lucide-react';
import {memo, useEffect, useMemo, useRef, type MouseEvent, type TouchEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import type {AssetRecord} from '../../../project/records';
import {AddonSlot} from '../../../ui/controls/addon-slot';
import {classes} from '../../../ui/styles/classes';
import type {DragType} from '../../lib/drag-type';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useAppDispatch, useVm} from '../../reducers/app-state';
import {setHoveredSprite} from '../../reducers/editor/hovered-target';
import {updateAssetDrag} from '../../reducers/panes/asset-drag';
import {ContextMenuItem, useContextMenu} from '../../../ui/menus/context-menu';
import {costumeDataUriCache} from './costume-data-uri-cache';
import {DragRecognizer} from '../../../ui/tiles/drag-recognizer';
import deleteStyles from '../../../ui/tiles/delete-button.module.css';
import styles from './sprite-selector-item.module.css';

export interface SpriteSelectorItemProps<Id extends string | number = string | number> {
  /** A sprite's target id, or the position of a costume or sound. */
  id: Id;
  /**
   * Used only for dragging: it goes into the drag state beside the payload.
   */
  index: number;
  name: string;
  /** A line below the name. */
  details?: string;
  /**
   * Shown whenever it is given, even if it is 0.
   */
  number?: number;
  asset?: AssetRecord | null;
  /** In place of the asset's own picture. */
  costumeURL?: string;
  selected?: boolean;
  className?: string;
  dragType: DragType;
  dragPayload?: unknown;
  /**
   * Handlers receive the id, so a parent can share one function among its tiles. A new function at
   * each render would defeat the memo around the component.
   */
  onClick?: (id: Id) => void;
  /** Entries without a handler are not offered. */
  onDeleteButtonClick?: (id: Id) => void;
  onDuplicateButtonClick?: (id: Id) => void;
  onExportButtonClick?: (id: Id) => void;
}

/**
 * Overwrites every field that a drag sets, so that no picture or payload of the last one stays in
 * the store.
 */
const noDrag = {dragging: false, currentOffset: null, dragType: null, index: null, img: null, payload: null};

/** The tile of a sprite, costume or sound. It can be dragged to wherever its kind is taken. */
export const SpriteSelectorItem = memo(<Id extends string | number>(props: SpriteSelectorItemProps<Id>) => {
  const {id, name, details, number, asset, selected = false, className, onClick} = props;
  const {onDeleteButtonClick: onDelete, onDuplicateButtonClick: onDuplicate, onExportButtonClick: onExport} = props;
  const vm = useVm();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  // A given URL wins, and the asset is then not converted. With neither, the tile has no image and
  // drags without one.
  const picture = props.costumeURL ?? (asset ? costumeDataUriCache(asset, vm.renderer?.customFonts) : undefined);
  const {recognizer, wasDragged} = useTileDrag(props, picture);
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
      {onDelete && (
        <ContextMenuItem dangerous icon={<Trash2 />} onClick={() => onDelete(id)}>
          <FormattedMessage id="gui.spriteSelectorItem.contextMenuDelete" defaultMessage="delete" />
        </ContextMenuItem>
      )}
    </>
  ));
  const element = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // Also runs when a tile is mounted already selected. "nearest" leaves the list where it is if
    // the tile is in view.
    if (selected) element.current!.scrollIntoView({block: 'nearest'});
  }, [selected]);
  const hasMenu = Boolean(onDuplicate ?? onExport ?? onDelete);
  // The recognizer works on the browser's own event, not on React's wrapper.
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
        onMouseEnter={() => dispatch(setHoveredSprite(id))}
        onMouseLeave={() => dispatch(setHoveredSprite(null))}
        onContextMenu={event => {
          // While a press is being followed as a gesture, neither the browser's menu nor the
          // tile's may open over it.
          if (recognizer.gestureInProgress()) event.preventDefault();
          else if (hasMenu) trigger.onContextMenu(event);
        }}
        onClick={event => {
          event.preventDefault();
          // Letting go after a drag can also fire a click, which must not select the tile.
          if (!wasDragged()) onClick?.(id);
        }}
        onKeyDown={event => {
          // Keys pressed on the delete button inside bubble up to here and must not select the
          // tile as well. Preventing the default keeps the space bar from scrolling.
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
          <span className={styles['sprite-name']} title={name}>{name}</span>
          {details && <span className={styles['sprite-details']}>{details}</span>}
        </span>
        {selected && onDelete && (
          <button
            type="button"
            className={`${deleteStyles['delete-button']} ${deleteStyles['delete-button-visible']}`}
            aria-label={intl.formatMessage({id: 'gui.spriteSelectorItem.contextMenuDelete', defaultMessage: 'delete'})}
            onMouseDown={event => event.stopPropagation()}
            onClick={event => {
              // Otherwise the click would reach the tile too and select what is just being
              // deleted.
              event.stopPropagation();
              onDelete(id);
            }}
          >
            <Trash2 size={14} />
          </button>
        )}
        <AddonSlot name="sprite-tile" />
      </div>
      {menu}
    </>
  );
}) as unknown as (<Id extends string | number>(props: SpriteSelectorItemProps<Id>) => React.ReactElement);

function useTileDrag(props: SpriteSelectorItemProps<any>, img: string | undefined) {
  const dispatch = useAppDispatch();
  // The recognizer is made once and outlives many renders; through this it reads the props of the
  // moment in which the drag moves.
  const latest = useLatest({...props, img});
  const state = useMemo(() => {
    // A plain variable rather than React state: handlers need its value at once, and changing it
    // should not render the tile again.
    let isDragged = false;
    const recognizer = new DragRecognizer({
      onDrag: currentOffset => {
        const {dragType, dragPayload: payload, index, img: image = null} = latest.current;
        isDragged = true;
        dispatch(updateAssetDrag({dragging: true, currentOffset, dragType, index, img: image, payload}));
      },
      onDragEnd: () => {
        // A press that never became a drag has put nothing into the store, so there is nothing to
        // take back.
        if (!isDragged) return;
        dispatch(updateAssetDrag(noDrag));
        // The click that ends the drag comes first.
        setTimeout(() => { isDragged = false; });
      }
    });
    return {recognizer, wasDragged: () => isDragged};
  }, [dispatch, latest]);
  // A tile can vanish in the middle of its drag, for example when its item is deleted. No end
  // would be reported then, and the store would keep showing a drag.
  useEffect(() => () => {
    if (state.wasDragged()) dispatch(updateAssetDrag(noDrag));
    state.recognizer.reset();
  }, [state, dispatch]);
  return state;
}
