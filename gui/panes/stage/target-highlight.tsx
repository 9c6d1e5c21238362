/*
 * Draws a frame around the highlighted sprite by turning its bounds from stage coordinates, with
 * the origin in the middle and y upwards, into CSS pixels from the upper left corner.
 */
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import type {StageDimensions} from './stage-dimensions';
import styles from './stage.module.css';

const GAP = 2;

/** Shows for a moment where the sprite is that was just selected. */
export function TargetHighlight({stage}: {stage: StageDimensions}) {
  const vm = useVm();
  const id = useAppSelector(state => state.scratchGui.targets.highlightedTargetId);
  const time = useAppSelector(state => state.scratchGui.targets.highlightedTargetTime);
  const drawable = vm.runtime.getTargetById(id)?.drawableID;
  // Compared with undefined and null one by one, as a drawable ID of 0 is valid.
  if (!vm.renderer || drawable === undefined || drawable === null) return null;
  const {left, right, top, bottom} = vm.renderer.getBounds(drawable);
  const [nativeWidth, nativeHeight] = vm.renderer.getNativeSize();
  // On a stage shown 240 wide for a native 480 the factor is 0.5, so a left edge of -100 lands at
  // -50 + 120 - 2 = 68.
  const x = stage.width / nativeWidth;
  const y = stage.height / nativeHeight;
  return (
    <div
      // Each request starts the animation afresh.
      key={time}
      className={styles.highlight}
      style={{
        left: x * left + stage.width / 2 - GAP,
        top: stage.height / 2 - y * top - GAP,
        width: x * (right - left) + 2 * GAP,
        height: y * (top - bottom) + 2 * GAP
      }}
    />
  );
}
