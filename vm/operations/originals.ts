import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from '../engine/runtime';

/** The stage and the sprites in the user's order. In the runtime's own list, clones may stand between them. */
export const originalsOf = ({targets}: Runtime): DrawableTarget[] => targets.filter(({isOriginal}) => isOriginal);
