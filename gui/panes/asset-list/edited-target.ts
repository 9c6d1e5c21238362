import type {AppState} from '../../base/reducers/app-state';
import type {TargetRecord} from '../../base/reducers/editor/targets';
import type {AssetItem} from './asset-panel';

/** The sprite, or the stage, whose costumes and sounds the tabs show. */
export function editedTarget({scratchGui: {targets}}: AppState): TargetRecord | null {
  const {sprites, stage, editingTarget} = targets;
  if (editingTarget === null) return null;
  return sprites[editingTarget] ?? (stage.id === editingTarget ? (stage as TargetRecord) : null);
}

/** For selectors: records change in place, and while a project runs the targets are new with every frame. */
export const areSameItems = (a: readonly AssetItem[], b: readonly AssetItem[]): boolean =>
  a.length === b.length &&
  a.every(
    (item, i) =>
      item.name === b[i].name &&
      item.asset === b[i].asset &&
      item.details === b[i].details &&
      item.dragPayload === b[i].dragPayload
  );
