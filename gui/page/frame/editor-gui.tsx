/*
 * Lays out the page by the mode in the store: a player gets nothing but a full-size stage, while
 * an editor gets the menu bar, the code area and a stage pane with a separator between them.
 * EditorGui gathers the loading and mode flags, decides when the splash may go, and hands its
 * props on to the menu bar and the overlays of the features. StagePane takes its width, height
 * limit and separator handlers from useStagePane, and useDisplaySize turns the stored size mode
 * into the size to draw. spritePaneSize then cuts that size down to what the pane holds.
 * GlobalWindows and AddonViews are mounted in both layouts.
 */
import {useEffect, useLayoutEffect, useState} from 'react';
import {useIntl} from 'react-intl';
import {AddonViews} from '../../features/addons/views';
import type {EditorProps} from '../../base/editor-props';
import {features} from '../features';
import {isBrowserSupported} from '../browser-support';
import {classes} from '../../../ui/styles/classes';
import {fullSizeMinWidth, type StageDisplaySize, type StageSizeMode} from '../../base/screen-sizes';
import {hideSplash} from '../../../ui/styles/splash';
import {useMediaQuery} from '../../../ui/hooks/use-media-query';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {isLoadingUpload} from '../../base/reducers/project-state';
import {isAnimated, onAnimatedChange} from '../../../ui/windows/window-animations';
import {SecurityManager} from '../../features/extensions/security/security-manager';
import {MenuBar} from '../menu-bar/menu-bar';
import {AlertListContainer} from '../alerts/alerts-list';
import {BrowserSupportModal} from '../overlays/browser-support';
import {AssetDragLayer} from '../overlays/drag-layer';
import {TargetPane} from '../../panes/sprites/target-pane';
import {Loader} from '../../panes/stage/loader';
import {StageWrapper} from '../../panes/stage/stage-wrapper';
import {CodeArea} from './code-area';
import {GlobalWindows} from './global-windows';
import {preloadWindows} from './lazy-windows';
import {useStagePane} from './stage-pane-resize';
import {usePreparation} from './use-preparation';
import styles from './gui.module.css';

export interface EditorGuiProps extends EditorProps {
  loading: boolean;
  enableStageResize: boolean;
}

/** The editor's frame: menu bar, code area, stage pane, and the windows over them. */
export function EditorGui(props: EditorGuiProps) {
  const {loading, isCreating, enableStageResize, canUseCloud = false, children} = props;
  const vm = useVm();
  const {isPlayerOnly, isFullScreen, isEmbedded} = useAppSelector(state => state.scratchGui.mode);
  // Matters in the editor layout only, and there the loader goes first: the plain cover shows when
  // an upload is being read while neither loading nor isCreating is set.
  const isReplaced = useAppSelector(({scratchGui}) => isLoadingUpload(scratchGui.projectState.loadingState));
  const areAlertsVisible = useAppSelector(state => state.scratchGui.alerts.visible);
  const isWindowFullScreen = useAppSelector(state => state.scratchGui.zp.isWindowFullScreen);
  const isRtl = useAppSelector(state => state.locales.isRtl);
  useWindowAnimationClass();
  const hasPalette = useAppSelector(state => state.scratchGui.toolbox.toolboxXML !== '');
  // A player has no palette, so it counts as ready at once, even while loading. The editor must
  // have both its toolbox XML and a finished load, or the splash would give way to an empty code
  // area.
  const isReady = isPlayerOnly || (hasPalette && !loading);
  // A layout effect runs before the browser paints, so the splash is told to go in the same step
  // in which the finished frame appears, not one paint later.
  useLayoutEffect(() => {
    if (isReady) hideSplash();
  }, [isReady]);
  // The callback runs in an idle moment after the project is shown, and reads isEmbedded as it is
  // by then. An embedded page fetches no windows ahead.
  usePreparation(() => {
    if (!isEmbedded) preloadWindows();
  });

  // Children take the place of the whole frame. This return has to stay below the hooks above,
  // since React needs the same hooks in the same order at each render.
  if (children) return <div>{children}</div>;
  const background = isWindowFullScreen && (
    <div className={styles['full-screen-background']} style={{background: fullScreenColor()}} />
  );
  return (
    <>
      <GlobalWindows />
      <SecurityManager securityManager={props.securityManager} />
      {background}
      {areAlertsVisible && <AlertListContainer />}
      {isPlayerOnly ? (
        <StageWrapper vm={vm} stageSize="full" isFullScreen={isFullScreen || isEmbedded} loading={loading} />
      ) : (
        <div className={styles['page-wrapper']} dir={isRtl ? 'rtl' : 'ltr'}>
          {loading || isCreating ? (
            <Loader isFullScreen messageId={isCreating ? 'gui.loader.creating' : 'gui.loader.headline'} />
          ) : (
            isReplaced && <div className={styles.cover} />
          )}
          <div className={styles['menu-bar-position']}>
            <MenuBar {...props} />
          </div>
          <div className={styles['flex-wrapper']}>
            <CodeArea
              canUseCloud={canUseCloud}
              backpackVisible={props.backpackVisible}
              backpackHost={props.backpackHost}
            />
            <StagePane isResizable={enableStageResize} />
          </div>
          <AssetDragLayer />
          {features.map(({Overlay}, i) => Overlay && <Overlay key={i} {...props} />)}
          {/* After the stage: once that has been made, there is less to try. */}
          <BrowserSupport />
        </div>
      )}
      <AddonViews />
    </>
  );
}

function BrowserSupport() {
  // The function itself is handed to useState, so the check runs when this component mounts and
  // its answer is kept for later renders.
  const [isSupported] = useState(isBrowserSupported);
  return !isSupported && <BrowserSupportModal />;
}

/**
 * Puts the separator and the pane side by side as siblings. The separator has to come directly
 * after the code area, because useStagePane measures its previous sibling to learn which way
 * widens the pane. In full screen the separator and the sprite pane become inert but stay mounted,
 * so they keep their state.
 */
function StagePane({isResizable}: {isResizable: boolean}) {
  const vm = useVm();
  // An embedded page counts as full screen here too, just as in the player layout above.
  const isFullScreen = useAppSelector(({scratchGui: {mode}}) => mode.isFullScreen || mode.isEmbedded);
  // The pane's isHidden covers both a window with too little room and the mode 'hidden'. The ref
  // must be on the wrapper at the first render, because its height is observed from then on.
  const {element, pane, maxStageHeight, separator} = useStagePane(isResizable);
  const size = useDisplaySize();
  const intl = useIntl();
  return (
    <>
      <div
        className={styles.separator}
        inert={isFullScreen}
        role="separator"
        aria-orientation="vertical"
        aria-label={intl.formatMessage({id: 'gui.gui.stageWidth', defaultMessage: 'Width of the stage'})}
        aria-valuenow={pane.isHidden ? 0 : pane.width}
        {...separator}
      />
      <div
        ref={element}
        className={classes(
          styles['stage-and-target-wrapper'],
          pane.isHidden && !isFullScreen && styles['stage-hidden']
        )}
        style={pane.isHidden ? undefined : {width: pane.width}}
      >
        <StageWrapper
          vm={vm}
          stageSize={size}
          isFullScreen={isFullScreen}
          isHidden={pane.isHidden}
          stageContainerWidth={pane.contentWidth}
          stageMaxHeight={maxStageHeight}
        />
        {!pane.isHidden && (
          <div className={styles['target-wrapper']} inert={isFullScreen}>
            <TargetPane vm={vm} stageSize={spritePaneSize(pane.contentWidth, size)} />
          </div>
        )}
      </div>
    </>
  );
}

/** What fits into the pane, which may be narrower than the stage size says. */
function spritePaneSize(width: number, size: StageDisplaySize): StageDisplaySize {
  // The width is the pane's contentWidth. In a window 800 wide that is 242, so the answer is
  // 'small' whatever the mode. At 450 'full' becomes 'constrained' but 'small' stays small, and
  // from 480 on the size passes unchanged.
  if (width < 400) return 'small';
  return width < 480 && size !== 'small' ? 'constrained' : size;
}

/**
 * Only 'full' depends on the window: below the minimum width for the custom stage it becomes
 * 'constrained'. 'large' and 'small' pass as they are.
 */
function useDisplaySize(): StageDisplaySize {
  const mode: StageSizeMode = useAppSelector(state => state.scratchGui.stageSize.stageSize);
  const {width} = useAppSelector(state => state.scratchGui.customStageSize);
  const isWide = useMediaQuery(`(min-width: ${fullSizeMinWidth(width)}px)`);
  // StageDisplaySize is what the stage can be drawn at, so the hidden mode is given a size too.
  // The hiding itself is done by StagePane.
  if (mode === 'hidden') return 'small';
  return mode === 'full' && !isWide ? 'constrained' : mode;
}

/** Style sheets, and whoever animates by script, find the user's choice as a class of the page. */
function useWindowAnimationClass(): void {
  // The class is set once on mount, because the listener hears only of later changes. What
  // onAnimatedChange returns becomes the cleanup of the effect.
  useEffect(() => {
    const show = (): unknown => document.documentElement.classList.toggle('no-window-animation', !isAnimated());
    show();
    return onAnimatedChange(show);
  }, []);
}

/**
 * Called at render while the window is full screen, so a changed colour scheme is picked up by the
 * next render and not by itself.
 */
function fullScreenColor(): string {
  const asked = new URLSearchParams(location.search).get('fullscreen-background');
  // The address decides first: get gives null when the parameter is missing, and only then does
  // the colour scheme choose between dark grey and white.
  return asked ?? (matchMedia('(prefers-color-scheme: dark)').matches ? '#111' : 'white');
}
