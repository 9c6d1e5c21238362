/*
 * Draws a focusable separator and turns pointer drags and arrow keys into wanted widths. Both go
 * through one function that rounds and limits the wish before the blocks workspace, which holds
 * the width, gets it.
 */
import {useEffect, type KeyboardEvent, type PointerEvent} from 'react';
import {useIntl} from 'react-intl';
import {clamp} from '../../../common/numbers';
import {followPointer} from '../../../ui/windows/pointer-drag';
import {CATEGORY_COLUMN, type BlocksWorkspace} from './blocks-workspace';
import styles from './blocks.module.css';

const LEAST_PALETTE = 160;
const LEAST_WORKSPACE = 200;
const KEY_STEP = 20;

/** Changes the palette's width. */
export function PaletteEdge({area}: {area: BlocksWorkspace}) {
  const {formatMessage} = useIntl();
  useEffect(() => area.setPaletteWidth(area.paletteWidth), [area]);

  const resize = (wanted: number): void => {
    const room = Math.floor(area.workspace.getInjectionDiv().clientWidth - CATEGORY_COLUMN - LEAST_WORKSPACE);
    // With room for 300, a wish for 500 gives 300. If the room is below 160, the palette keeps 160
    // and the workspace gets less than its 200.
    const fitting = clamp(Math.round(wanted), LEAST_PALETTE, Math.max(LEAST_PALETTE, room));
    if (fitting !== area.paletteWidth) area.setPaletteWidth(fitting);
  };
  const drag = (event: PointerEvent<HTMLElement>): void => {
    if (event.button !== 0) return;
    const start = area.paletteWidth;
    const {RTL} = area.workspace;
    // Read from right to left, the palette grows as the pointer goes left.
    followPointer(event.currentTarget, event.nativeEvent, dx => resize(start + (RTL ? -dx : dx)));
  };
  const press = (event: KeyboardEvent): void => {
    const step = {ArrowLeft: -KEY_STEP, ArrowRight: KEY_STEP}[event.key];
    if (step) resize(area.paletteWidth + step);
  };
  return (
    <div
      className={styles.edge}
      role="separator"
      aria-orientation="vertical"
      aria-label={formatMessage({id: 'gui.gui.paletteWidth', defaultMessage: 'Width of the block palette'})}
      tabIndex={0}
      onPointerDown={drag}
      onKeyDown={press}
    />
  );
}
