/*
 * Lays out the stage header, the stage and a loading overlay in one container, whose CSS classes
 * follow the display mode. A renderer is prepared for the VM during the first render, and the
 * stage is mounted only if that worked; without support the header still appears alone. A question
 * from the project is read here and handed down together with the callback that takes the answer.
 */
import {memo, useState} from 'react';
import {StageRenderer} from '../../../platform/renderer';
import {useSetting} from '../../../ui/preferences/setting';
import {classes} from '../../../ui/styles/classes';
import type {StageDisplaySize} from '../../base/screen-sizes';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setHighQualityPen} from '../../base/reducers/zp';
import {fullScreenBar} from './full-screen-bar';
import {Loader} from './loader';
import {prepareRenderer} from '../../../player/prepare-renderer';
import {useQuestion} from './question';
import {Stage} from './stage';
import {menuBarHeight} from './stage-dimensions';
import {StageHeader} from './stage-header';
import styles from './stage-wrapper.module.css';

export interface StageWrapperProps {
  vm: VM;
  stageSize: StageDisplaySize;
  isFullScreen: boolean;
  /**
   * Takes the stage off the page outside full screen only; in full screen the stage is mounted
   * whatever this says.
   */
  isHidden?: boolean;
  loading?: boolean;
  /** Room that the pane leaves for the stage, with its border. */
  stageContainerWidth?: number;
  stageMaxHeight?: number;
}

/** The stage with its header: a part of the editor, or all that a player shows. */
export const StageWrapper = memo((props: StageWrapperProps) => {
  const {vm, stageSize, isFullScreen, isHidden = false, loading = false, stageContainerWidth, stageMaxHeight} = props;
  // Has to come before the stage is rendered, because Stage reads vm.renderer at once and takes it
  // to be there.
  const isSupported = useRenderer(vm);
  const isRtl = useAppSelector(state => state.locales.isRtl);
  const {isEmbedded, isPlayerOnly} = useAppSelector(state => state.scratchGui.mode);
  const isWindowFullScreen = useAppSelector(state => state.scratchGui.zp.isWindowFullScreen);
  const bar = useSetting(fullScreenBar);
  const [question, onQuestionAnswered] = useQuestion(vm);
  return (
    <div
      className={classes(
        styles['stage-wrapper'],
        isFullScreen ? styles['full-screen'] : styles['offset-controls'],
        isEmbedded && styles.embedded,
        isPlayerOnly && !isFullScreen && styles.alone,
        isWindowFullScreen && styles['over-background'],
        isFullScreen && bar !== 'always' && styles['without-bar']
      )}
      style={isFullScreen && !isPlayerOnly ? {top: menuBarHeight()} : undefined}
      dir={isRtl ? 'rtl' : 'ltr'}
      data-stage=""
    >
      <StageHeader vm={vm} stageSize={stageSize} stageContainerWidth={stageContainerWidth} isHidden={isHidden} />
      {isSupported && (isFullScreen || !isHidden) && (
        <Stage
          vm={vm}
          stageSize={stageSize}
          stageContainerWidth={stageContainerWidth}
          stageMaxHeight={stageMaxHeight}
          question={question}
          onQuestionAnswered={onQuestionAnswered}
        />
      )}
      {loading && <Loader isFullScreen={isFullScreen} />}
    </div>
  );
});
StageWrapper.displayName = 'StageWrapper';

/**
 * Prepares the renderer once for each mount and tells whether the browser can show the stage. The
 * custom size and the pen quality count as they are at that moment; Stage passes on later changes
 * of the size.
 */
function useRenderer(vm: VM): boolean {
  const dispatch = useAppDispatch();
  const custom = useAppSelector(state => state.scratchGui.customStageSize);
  const highQualityPen = useAppSelector(state => state.scratchGui.zp.highQualityPen);
  // A state initializer runs during the render itself. An effect would come too late, since the
  // child's render already needs the renderer.
  const [isSupported] = useState(() => {
    try {
      prepareRenderer(vm, {...custom, highQualityPen, onHighQualityPenChange: on => dispatch(setHighQualityPen(on))});
    } catch (error) {
      // Where rendering is supported, the failure has another cause and must surface instead of
      // passing for a lack of support.
      if (StageRenderer.isSupported()) throw error;
      return false;
    }
    return true;
  });
  return isSupported;
}
