/** What the user chose for the stage pane. */
export const StageSizeMode = {large: 'large', small: 'small', full: 'full', hidden: 'hidden'} as const;
export type StageSizeMode = keyof typeof StageSizeMode;

/** How the stage is drawn: `constrained` is a full stage that must shrink. */
export const StageDisplaySize = {large: 'large', small: 'small', constrained: 'constrained', full: 'full'} as const;
export type StageDisplaySize = keyof typeof StageDisplaySize;

export const STAGE_WIDTH_DEFAULT = 480;
export const EDITOR_WIDTH_BESIDE_STAGE = 1096 - STAGE_WIDTH_DEFAULT;
export const DEFAULT_WORKSPACE_SCALE = 0.675;

/** A fixed width in pixels, or a scale of the project's stage size. */
export const STAGE_DISPLAY_DIMENSIONS: Record<StageDisplaySize, {width?: number; scale?: number}> = {
  large: {width: STAGE_WIDTH_DEFAULT},
  small: {width: STAGE_WIDTH_DEFAULT / 2},
  constrained: {scale: 0.85},
  full: {scale: 1}
};

/** The narrowest window that shows a full stage of this width at its full size. */
export function fullSizeMinWidth(stageWidth: number): number {
  return EDITOR_WIDTH_BESIDE_STAGE + STAGE_WIDTH_DEFAULT + Math.max(0, stageWidth - STAGE_WIDTH_DEFAULT);
}
