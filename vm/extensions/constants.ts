/** What an extension's description is made of. Extensions get all of these with their API object. */
export {ArgumentType, BlockType, TargetType} from '../engine/category-info';
export const BlockShape = {HEXAGONAL: 1, ROUND: 2, SQUARE: 3} as const;
