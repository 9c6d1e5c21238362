/*
 * Stacks the parts of the visible stage: the renderer's own elements, monitors and highlights in
 * one box, and the microphone, the question and the dragged sprite in a second one. It keeps no
 * state; props decide what shows, and actions go back through callbacks. Because of memo it
 * renders again only when a prop is a different value, so dimensions must be replaced rather than
 * changed in place.
 */
import {memo, type MouseEvent, type Ref} from 'react';
import type {StageRenderer} from '../../../platform/renderer';
import {classes} from '../../../ui/styles/classes';
import {Monitors} from '../monitors/monitors';
import {ColorLoupe} from './color-loupe';
import {ElementHost} from './element-host';
import {Question} from './question';
import type {StageDimensions} from './stage-dimensions';
import {GreenFlagOverlay, MicIndicator} from './stage-overlays';
import type {ColorInfo} from '../../../player/stage-pointer';
import {TargetHighlight} from './target-highlight';
import styles from './stage.module.css';

export interface StageComponentProps {
  renderer: StageRenderer;
  dimensions: StageDimensions;
  /** Receives the canvas for the picture of a dragged sprite. */
  dragRef: Ref<HTMLCanvasElement>;
  /**
   * Null leaves the loupe out, even while a colour is being picked.
   */
  colorInfo: ColorInfo | null;
  /**
   * Null means that there is no question. An empty string is one without text and still opens the
   * box. The text is also the key of the box, so a different question starts with an empty answer.
   */
  question: string | null;
  isColorPicking: boolean;
  isFullScreen: boolean;
  isStarted: boolean;
  micIndicator: boolean;
  useEditorDragStyle: boolean;
  onDoubleClick: (event: MouseEvent) => void;
  onQuestionAnswered: (answer: string) => void;
  onDeactivateColorPicker: () => void;
}

/** The layers of the stage, from back to front. */
export const StageComponent = memo((props: StageComponentProps) => {
  const {renderer, dimensions, colorInfo, question, isColorPicking, isFullScreen} = props;
  // Both boxes share this size, which keeps their layers in line. The drag canvas starts at 0 by
  // 0, and since React writes only props that changed, a size set through dragRef outlasts later
  // renders.
  const size = {width: dimensions.width, height: dimensions.height};
  return (
    <div
      className={classes(styles.wrapper, isColorPicking && !isFullScreen && styles.picking)}
      onDoubleClick={props.onDoubleClick}
    >
      {isColorPicking && (
        <div className={styles['color-picker-background']} onClick={() => props.onDeactivateColorPicker()} />
      )}
      <div className={classes(styles.stage, isFullScreen && styles['full-screen'])} style={size}>
        <ElementHost element={renderer.canvas} className={styles.canvas} />
        <ElementHost element={renderer.overlayContainer} />
        <Monitors draggable={props.useEditorDragStyle} stageSize={dimensions} />
        <TargetHighlight stage={dimensions} />
        {isColorPicking && colorInfo && <ColorLoupe colorInfo={colorInfo} />}
      </div>
      <div className={styles.overlays} style={size}>
        {props.micIndicator && <MicIndicator stage={dimensions} />}
        {question !== null && (
          <Question
            key={question}
            question={question}
            stage={dimensions}
            onQuestionAnswered={props.onQuestionAnswered}
          />
        )}
        <canvas ref={props.dragRef} className={styles['dragged-sprite']} width={0} height={0} />
      </div>
      {!props.isStarted && <GreenFlagOverlay />}
    </div>
  );
});
// The arrow function inside memo has no name of its own, so this one labels it in React's
// developer tools.
StageComponent.displayName = 'StageComponent';
