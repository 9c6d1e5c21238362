/*
 * Builds the bar above the stage, in one form for the editor and in another for full screen or an
 * embedded page. StageHeader picks the form from the mode in the store, and also looks after the
 * Escape key and the focus; the buttons only dispatch, and the new mode comes back through the
 * store. Outside an embedded page, a change of full screen swaps one header for the other and
 * mounts a new full-screen button, so the wish to have the focus back lives in the module's
 * hadFocus rather than in a component.
 */
import {Ellipsis, EyeOff, Maximize, Minimize, Settings} from 'lucide-react';
import {useEffect, useLayoutEffect, useRef, useState} from 'react';
import {useIntl} from 'react-intl';
import {AddonSlot} from '../../../ui/controls/addon-slot';
import {useSetting} from '../../../ui/preferences/setting';
import {classes} from '../../../ui/styles/classes';
import {STAGE_DISPLAY_DIMENSIONS, type StageDisplaySize, type StageSizeMode} from '../../base/screen-sizes';
import {findWorkplace, type Workplace} from '../../base/workspace/workplace';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setFullScreen} from '../../base/reducers/editor/mode';
import {setStageSize} from '../../base/reducers/editor/stage-size';
import {openSettingsModal} from '../../base/reducers/modals';
import {ToggleButtons, type ToggleButton} from '../../../ui/controls/toggle-buttons';
import {fullScreenBar} from './full-screen-bar';
import {computeStageDimensions, STAGE_HEADER_HEIGHT} from './stage-dimensions';
import {useRoom} from './header-room';
import {FullStageIcon, LargeStageIcon, SmallStageIcon} from './stage-icons';
import {StageIndicators} from './stage-indicators';
import styles from './stage-header.module.css';

/** So near to the upper edge the pointer asks for the bar. */
const EDGE = 8;

interface StageHeaderProps {
  vm: VM;
  stageSize: StageDisplaySize;
  stageContainerWidth?: number;
  /** Without a stage the header stands beside the tabs. */
  isHidden?: boolean;
}

export function StageHeader({vm, stageSize, stageContainerWidth, isHidden}: StageHeaderProps) {
  const dispatch = useAppDispatch();
  const {isFullScreen, isEmbedded} = useAppSelector(state => state.scratchGui.mode);
  const workplace = useRef<Workplace | null>(null);
  // On leaving full screen this layout effect runs before the ordinary effect in FullScreenButton,
  // which takes the focus only if the page's body still has it. The order lets the earlier
  // workplace win. On a first run outside full screen the ref is null and nothing happens.
  useLayoutEffect(() => {
    // What lies behind a full screen loses the focus, and gets it back.
    if (isFullScreen) workplace.current = findWorkplace();
    else workplace.current?.focus({preventScroll: true});
  }, [isFullScreen]);
  useEffect(() => {
    // The listener exists only during full screen, so elsewhere this header leaves the Escape key
    // alone.
    if (!isFullScreen) return undefined;
    const press = (event: KeyboardEvent): void => {
      if (event.key === 'Escape') dispatch(setFullScreen(false));
    };
    document.addEventListener('keydown', press);
    return () => document.removeEventListener('keydown', press);
  }, [isFullScreen, dispatch]);
  return isFullScreen || isEmbedded ? (
    <OverlayHeader vm={vm} stageSize={stageSize} />
  ) : (
    <EditorHeader vm={vm} stageSize={stageSize} stageContainerWidth={stageContainerWidth} isHidden={isHidden} />
  );
}

/** Above a stage that fills the window. */
function OverlayHeader({vm, stageSize}: StageHeaderProps) {
  const dispatch = useAppDispatch();
  const {isFullScreen, isEmbedded} = useAppSelector(state => state.scratchGui.mode);
  const custom = useAppSelector(state => state.scratchGui.customStageSize);
  // The value is not used, but the subscription is needed: computeStageDimensions reads innerWidth
  // and innerHeight, whose changes React does not notice by itself. A change of these dimensions
  // in the store makes the header render and compute its width again.
  useAppSelector(state => state.scratchGui.zp.dimensions);
  const bar = useSetting(fullScreenBar);
  const isNear = useNearTop(isFullScreen && bar === 'hover');
  const settings = useIntl().formatMessage({id: 'zp.openSettings', defaultMessage: 'Settings'});
  // The row is as wide as the stage below it, except on an embedded page, where no inline width is
  // set. Full screen can be passed as true, since a header that is not embedded is shown here only
  // then.
  const width = isEmbedded ? undefined : computeStageDimensions(stageSize, custom, true).width;
  const row = useRoom();
  return (
    <div
      className={classes(
        styles['stage-header-wrapper'],
        styles.overlay,
        isEmbedded && styles.embedded,
        isFullScreen && styles[`bar-${bar}`],
        isNear && styles['is-near']
      )}
    >
      <div ref={row} className={styles['stage-menu-wrapper']} style={{width}}>
        <StageIndicators vm={vm} />
        <div className={styles['fullscreen-buttons-row']}>
          <AddonButtons />
          {isEmbedded && (
            <button
              type="button"
              className={classes('icon-button', styles['stage-button'])}
              title={settings}
              aria-label={settings}
              onClick={() => dispatch(openSettingsModal())}
            >
              <Settings size={20} />
            </button>
          )}
          {(isFullScreen || document.fullscreenEnabled) && <FullScreenButton />}
        </div>
      </div>
    </div>
  );
}

/** The bar of a full screen appears when the pointer comes to the upper edge, and goes when it leaves the bar. */
function useNearTop(isFollowed: boolean): boolean {
  const [isNear, setIsNear] = useState(false);
  useEffect(() => {
    if (!isFollowed) return undefined;
    // The limit depends on whether the bar is out. At a clientY of 20 a bar that shows stays,
    // because 20 is below 44, but a hidden one does not appear, because 20 is not below 8. A
    // pointer that leaves through the upper edge reports a small or negative value and so brings
    // the bar out.
    const follow = ({clientY}: PointerEvent): void => setIsNear(was => clientY < (was ? STAGE_HEADER_HEIGHT : EDGE));
    const page = document.documentElement;
    // A quick pointer is not seen at the edge before it has left the window.
    const types = ['pointermove', 'pointerleave'] as const;
    for (const type of types) page.addEventListener(type, follow);
    return () => {
      for (const type of types) page.removeEventListener(type, follow);
    };
  }, [isFollowed]);
  // The state can still be true from the time before following ended, so it counts only while the
  // pointer is followed.
  return isFollowed && isNear;
}

function EditorHeader({vm, stageSize, stageContainerWidth, isHidden}: StageHeaderProps) {
  const mode = useAppSelector(state => state.scratchGui.stageSize.stageSize);
  const custom = useAppSelector(state => state.scratchGui.customStageSize);
  const isPlayerOnly = useAppSelector(state => state.scratchGui.mode.isPlayerOnly);
  // Without a container width the row takes the stage's own width plus 2, the same amount that
  // paneScale takes off a container as STAGE_BORDER. A width of 0 is used as given, since ??
  // passes over null and undefined only.
  const width = stageContainerWidth ?? computeStageDimensions(stageSize, custom, false).width + 2;
  // Beside the tabs the header takes the small form, whatever size is stored.
  const isSmall = mode === 'small' || isHidden;
  const row = useRoom(isHidden);
  return (
    <div className={classes(styles['stage-header-wrapper'], isSmall && styles.small)}>
      <div ref={row} className={styles['stage-menu-wrapper']} style={{minWidth: isHidden ? 'auto' : width}}>
        <StageIndicators vm={vm} isSmall={isSmall} />
        <div className={styles['stage-size-row']}>
          <AddonButtons />
          {!isPlayerOnly && <SizeToggles mode={mode} />}
          <FullScreenButton />
        </div>
      </div>
    </div>
  );
}

/** Where the row is too narrow for the buttons of addons, one button opens them as a list. */
function AddonButtons() {
  const more = useIntl().formatMessage({id: 'gui.stageHeader.more', defaultMessage: 'More'});
  const element = useRef<HTMLDivElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    if (!isOpen) return undefined;
    // Serves three kinds of event: a key closes the list only if it is Escape, a press or a move
    // of the focus only if it lands outside. The element includes the button that opens the list,
    // so pressing that one is left to its own click; otherwise the press would close the list and
    // the click would open it again.
    const close = (event: Event): void => {
      const isOutside = !element.current!.contains(event.target as Node);
      if (event instanceof KeyboardEvent ? event.key === 'Escape' : isOutside) setIsOpen(false);
    };
    // One signal removes all three listeners together. They capture, so they also hear events
    // whose propagation an element further down stops.
    const events = new AbortController();
    for (const type of ['pointerdown', 'focusin', 'keydown']) {
      document.addEventListener(type, close, {capture: true, signal: events.signal});
    }
    return () => events.abort();
  }, [isOpen]);
  return (
    <div ref={element} className={classes(styles['addon-buttons'], isOpen && styles['is-open'])}>
      <button
        type="button"
        className={classes('icon-button', styles.more)}
        title={more}
        aria-label={more}
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        <Ellipsis size={20} />
      </button>
      <div className={styles['addon-list']} onClick={() => setIsOpen(false)}>
        <AddonSlot name="stage-header" />
      </div>
    </div>
  );
}

/** Stages that are not much wider than a large one would only have the same size twice. */
const hasLargeSize = (stageWidth: number): boolean =>
  stageWidth * STAGE_DISPLAY_DIMENSIONS.constrained.scale! > STAGE_DISPLAY_DIMENSIONS.large.width!;

function SizeToggles({mode}: {mode: StageSizeMode}) {
  const dispatch = useAppDispatch();
  const intl = useIntl();
  const isLargeOffered = useAppSelector(state => hasLargeSize(state.scratchGui.customStageSize.width));
  // A project's stage can become too narrow for the large size while that size is chosen. Its
  // button is then gone and none would be selected, so the choice moves on to full.
  useEffect(() => {
    if (mode === 'large' && !isLargeOffered) dispatch(setStageSize('full'));
  }, [mode, isLargeOffered, dispatch]);

  const button = (size: StageSizeMode, title: string, icon: ToggleButton['icon']): ToggleButton => ({
    title,
    icon,
    isSelected: mode === size,
    handleClick: () => dispatch(setStageSize(size))
  });
  const hidden = intl.formatMessage({id: 'gui.stageHeader.stageHidden', defaultMessage: 'Hide the stage'});
  const small = intl.formatMessage({id: 'gui.stageHeader.stageSizeSmall', defaultMessage: 'Small stage'});
  const large = intl.formatMessage({id: 'gui.stageHeader.stageSizeLarge', defaultMessage: 'Large stage'});
  // Where large is not offered, full takes over its icon, so the row shows three buttons instead
  // of four.
  const full = intl.formatMessage({id: 'gui.stageHeader.stageSizeFull', defaultMessage: 'Full stage'});
  return (
    <div className={styles['stage-size-toggle-group']}>
      <ToggleButtons
        className={styles.sizes}
        buttons={[
          button('hidden', hidden, EyeOff),
          button('small', small, SmallStageIcon),
          ...(isLargeOffered ? [button('large', large, LargeStageIcon)] : []),
          button('full', full, isLargeOffered ? FullStageIcon : LargeStageIcon)
        ]}
      />
      <AddonSlot name="stage-size-toggles" />
    </div>
  );
}

/** The button was pressed by a key. Each header has one of its own, so the other one goes on with the focus. */
let hadFocus = false;

function FullScreenButton() {
  const dispatch = useAppDispatch();
  const button = useRef<HTMLButtonElement>(null);
  const intl = useIntl();
  const isFullScreen = useAppSelector(state => state.scratchGui.mode.isFullScreen);
  const title = isFullScreen
    ? intl.formatMessage({id: 'gui.stageHeader.leaveFullScreen', defaultMessage: 'Leave full screen'})
    : intl.formatMessage({id: 'gui.stageHeader.enterFullScreen', defaultMessage: 'Full screen'});
  const Icon = isFullScreen ? Minimize : Maximize;
  // Entering by key sets hadFocus, and full screen leaves it set, so leaving with Escape still
  // brings the focus back to a button. The flag is cleared before the focus is tested, so that one
  // request is used once, even when another element already has the focus.
  useEffect(() => {
    if (isFullScreen || !hadFocus) return;
    hadFocus = false;
    if (document.activeElement === document.body) button.current!.focus();
  }, [isFullScreen]);
  return (
    <button
      ref={button}
      type="button"
      className={classes('icon-button', styles['stage-button'])}
      title={title}
      aria-label={title}
      onClick={({detail}) => {
        // The detail of a click counts pointer presses and is 0 when Enter or Space caused it. A
        // click with the mouse therefore clears a request left from before.
        hadFocus = detail === 0;
        dispatch(setFullScreen(!isFullScreen));
      }}
    >
      <Icon size={20} className={styles['stage-button-icon']} />
    </button>
  );
}
