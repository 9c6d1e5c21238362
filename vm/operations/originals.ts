import type {DrawableTarget} from '../../project/drawable-target';
import type {Runtime} from '../engine/runtime';

/** The stage and the sprites in the user's order. In the runtime's own list, clones may stand between them. */
export const originalsOf = ({targets}: Runtime): DrawableTarget[] => targets.filter(({isOriginal}) => isOriginal);

/** What a target is known by, here and in other copies of the project. */
export interface TargetId {
  id: string;
  name: string;
  isStage: boolean;
}

export const targetIdsOf = (runtime: Runtime): TargetId[] =>
  originalsOf(runtime).map(target => ({id: target.id, name: target.getName(), isStage: target.isStage}));
