import {reducerTable} from '../reducer-table';

/** A target as the virtual machine's `targetsUpdate` reports it. */
export interface TargetRecord {
  id: string;
  name: string;
  isStage: boolean;
  [member: string]: any;
}
export interface TargetsState {
  /** By id, in the order of the sprite pane; without the stage. */
  sprites: Record<string, TargetRecord>;
  stage: Partial<TargetRecord>;
  editingTarget: string | null;
  highlightedTargetId: string | null;
  /** Changes with every request, also for the same target. */
  highlightedTargetTime: number;
}
export const initialState: TargetsState = {
  sprites: {},
  stage: {},
  editingTarget: null,
  highlightedTargetId: null,
  highlightedTargetTime: 0
};
/** Addons wait for this action. */
const UPDATE_TARGET_LIST = 'scratch-gui/targets/UPDATE_TARGET_LIST';
const HIGHLIGHT_TARGET = 'scratch-gui/targets/HIGHLIGHT_TARGET';

export default reducerTable(initialState, {
  [UPDATE_TARGET_LIST]: (state, {targets, editingTarget}: {targets: TargetRecord[]; editingTarget: string | null}) => ({
    ...state,
    sprites: Object.fromEntries(
      targets.filter(target => !target.isStage).map((target, order) => [target.id, {order, ...target}])
    ),
    stage: targets.find(target => target.isStage) ?? {},
    editingTarget
  }),
  [HIGHLIGHT_TARGET]: (state, {targetId}) => ({
    ...state,
    highlightedTargetId: targetId,
    highlightedTargetTime: state.highlightedTargetTime + 1
  })
});

export const updateTargets = (targets: TargetRecord[], editingTarget: string | null) => ({
  type: UPDATE_TARGET_LIST,
  targets,
  editingTarget
});
export const highlightTarget = (targetId: string) => ({type: HIGHLIGHT_TARGET, targetId});
