/*
 * Shows the stage as a tile that can be selected, dropped on and given new backdrops.
 * StageSelector binds the drop handler to the stage's id, DropAreaHOC adds the drag state, and
 * StageTile draws the result from that and the hover state in the store. The picture and the menu
 * are components of their own, so that a hover or a drag, which renders the tile again, need not
 * render them too. The menu's actions name the stage by id, as another target may be the edited
 * one.
 */
import {Brush, ImagePlus, Search, Sparkles, Upload} from 'lucide-react';
import {memo, useCallback, useRef, type RefCallback} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import type {AssetRecord} from '../../../project/records';
import {classes} from '../../../ui/styles/classes';
import {addChosenFiles} from '../../base/media/import-files';
import {useAppDispatch, useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import {activateTab, COSTUMES_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {setHoveredSprite} from '../../base/reducers/editor/hovered-target';
import {openBackdropLibrary} from '../../base/reducers/modals';
import type {AssetDragState} from '../../base/reducers/editor/asset-drag';
import {ActionMenu, type ActionMenuButton} from '../../../ui/menus/action-menu';
import {useAddButtons} from '../asset-list/list-points';
import {costumeDataUriCache} from '../asset-list/costume-data-uri-cache';
import {ThrottledPropertyHOC} from '../../../ui/tiles/throttled-property';
import {addBlankCostume, addCostumeFile, addSurpriseCostume} from '../costumes/add-costumes';
import {COSTUME_FILES} from '../costumes/costume-upload';
import {hasTab} from '../../base/code-tab';
import {DropAreaHOC} from '../../base/drop-area';
import {DROP_KINDS, dropOnTarget} from './drops';
import styles from './stage-selector.module.css';

const messages = defineMessages({
  library: {id: 'gui.spriteSelector.addBackdropFromLibrary', defaultMessage: 'Choose a Backdrop'},
  paint: {id: 'gui.stageSelector.addBackdropFromPaint', defaultMessage: 'Paint'},
  surprise: {id: 'gui.stageSelector.addBackdropFromSurprise', defaultMessage: 'Surprise'},
  file: {id: 'gui.stageSelector.addBackdropFromFile', defaultMessage: 'Upload Backdrop'},
  stage: {id: 'gui.stageSelector.stage', defaultMessage: 'Stage'}
});

interface StageSelectorProps {
  id: string;
  asset?: AssetRecord | null;
  backdropCount: number;
  selected: boolean;
  /**
   * Gets the same `select` as the sprite tiles, so a click makes the stage the edited target.
   */
  onSelect: (id: string) => void;
}

/** The tile of the stage, with its backdrop. */
export const StageSelector = memo((props: StageSelectorProps) => {
  const store = useStore<AppState>();
  const {id} = props;
  // State is read at the moment of the drop. The callback thus stays the same between renders, and
  // this component need not subscribe to the store.
  const drop = useCallback((drag: AssetDragState) => void dropOnTarget(store.getState(), drag, id), [store, id]);
  return <StageTile {...props} onDrop={drop} />;
});
StageSelector.displayName = 'StageSelector';

/**
 * These two come from DropAreaHOC, not from the parent: the ref marks the element that takes
 * drops, and the flag tells that a drag is over it.
 */
interface TileProps extends StageSelectorProps {
  containerRef: RefCallback<HTMLElement>;
  dragOver: boolean;
}

const StageTile = DropAreaHOC(DROP_KINDS)((props: TileProps) => {
  const {id, asset, backdropCount, selected, onSelect, containerRef, dragOver} = props;
  const dispatch = useAppDispatch();
  const label = useIntl().formatMessage(messages.stage);
  // Selecting the finished answer instead of `hoveredTarget` means that the tile is rendered when
  // this answer flips, not whenever the pointer enters some sprite.
  const isReceived = useAppSelector(
    ({scratchGui: {hoveredTarget}}) => hoveredTarget.receivedBlocks && hoveredTarget.sprite === id
  );
  // The selector stands first because it is a hook: behind `!selected &&` it would be skipped on
  // some renders, which React does not allow.
  const isRaised = useAppSelector(state => state.scratchGui.blockDrag) && !selected && !isReceived;
  return (
    <div
      ref={containerRef}
      className={classes(
        'card',
        styles['stage-selector'],
        selected && styles['is-selected'],
        isRaised && styles.raised,
        (isReceived || dragOver) && styles.received
      )}
      role="button"
      tabIndex={0}
      aria-label={label}
      aria-pressed={selected}
      data-hover-id={id}
      onClick={() => onSelect(id)}
      onKeyDown={event => {
        // Key presses in the menu bubble up to the tile. Without the comparison of targets, Enter
        // on one of the menu's buttons would select the stage and, through `preventDefault`, lose
        // its own effect.
        if (event.target !== event.currentTarget || !['Enter', ' '].includes(event.key)) return;
        // Otherwise the space bar would scroll the page as well.
        event.preventDefault();
        onSelect(id);
      }}
      onMouseEnter={() => dispatch(setHoveredSprite(id))}
      onMouseLeave={() => dispatch(setHoveredSprite(null))}
    >
      <div className={styles.header}>{label}</div>
      <Backdrop asset={asset} />
      <div className={styles.label}>
        <FormattedMessage id="gui.stageSelector.backdrops" defaultMessage="Backdrops" />
      </div>
      <b className={styles.count}>{backdropCount}</b>
      <AddBackdropMenu stageId={id} />
    </div>
  );
});

/**
 * Costume changes reach the picture at a limited rate, since a running project may switch
 * backdrops quickly. Without an asset the frame stays empty.
 */
const Backdrop = ThrottledPropertyHOC(
  'asset',
  500
)(({asset}: {asset?: AssetRecord | null}) => {
  const vm = useVm();
  return (
    <div className={styles['costume-canvas']}>
      {asset && <img src={costumeDataUriCache(asset, vm.renderer?.customFonts)} alt="" draggable={false} />}
    </div>
  );
});

/**
 * `stageId` is a plain string, so `memo` holds while the tile around the menu is rendered for
 * hovers and drags.
 */
const AddBackdropMenu = memo(({stageId}: {stageId: string}) => {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const isRtl = useAppSelector(state => state.locales.isRtl);
  // The menu attaches this ref to its input; the button clicks that input, and `upload` reads the
  // chosen files from it.
  const fileInput = useRef<HTMLInputElement>(null);
  const showBackdrops = (): void => {
    if (hasTab(COSTUMES_TAB_INDEX)) dispatch(activateTab(COSTUMES_TAB_INDEX));
  };
  const upload = (): void => {
    // The costumes tab shows the edited target, so the stage has to become that before the tab is
    // opened, or the backdrops of the upload would not be in view.
    vm.setEditingTarget(stageId);
    void addChosenFiles(dispatch, fileInput.current!, file => addCostumeFile(vm, file, stageId).then(showBackdrops));
  };
  const paint = (): void => {
    vm.setEditingTarget(stageId);
    // The tab is opened only after the blank backdrop has been added, so that there is something
    // to paint on.
    addBlankCostume(vm, intl, stageId).then(showBackdrops);
  };
  const library = {
    title: intl.formatMessage(messages.library),
    img: ImagePlus,
    onClick: () => dispatch(openBackdropLibrary())
  };
  const surprise = {
    title: intl.formatMessage(messages.surprise),
    img: Sparkles,
    // Unlike upload and paint, this handler neither selects the stage nor opens a tab; the id
    // alone says where the backdrop goes.
    onClick: () => void addSurpriseCostume(vm, stageId)
  };
  const moreButtons: ActionMenuButton[] = [
    {
      title: intl.formatMessage(messages.file),
      img: Upload,
      onClick: () => fileInput.current!.click(),
      fileInput,
      fileAccept: COSTUME_FILES,
      fileMultiple: true,
      fileChange: upload
    },
    surprise,
    {title: intl.formatMessage(messages.paint), img: Brush, onClick: paint},
    {...library, img: Search}
  ];
  // As in the sprite menu, the first entry is the main button and the rest unfold from it.
  const [main, ...more] = useAddButtons('backdrop', [library, ...moreButtons]);
  return (
    // A press on the menu is none on the tile.
    <div className={styles['add-button']} onClick={event => event.stopPropagation()}>
      <ActionMenu {...main} onClick={main.onClick!} moreButtons={more} tooltipPlace={isRtl ? 'right' : 'left'} />
    </div>
  );
});
AddBackdropMenu.displayName = 'AddBackdropMenu';
