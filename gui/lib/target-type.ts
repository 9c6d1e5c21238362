/**
 * Names the two kinds of target, both as runtime values and as a union type.
 */
export const TargetType = {SPRITE: 'sprite', STAGE: 'stage'} as const;
export type TargetType = (typeof TargetType)[keyof typeof TargetType];
