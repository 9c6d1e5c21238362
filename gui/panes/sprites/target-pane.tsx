import {useEffect} from 'react';
import {useStore} from 'react-redux';
import {pointerPosition, type PointerPosition} from '../../../ui/hooks/pointer-position';
import type {StageDisplaySize} from '../../base/screen-sizes';
import type {VM} from '../../../vm/virtual-machine';
import {positionBlocksInView} from '../../base/workspace/place-code';
import {useAppDispatch, useAppSelector, type AppState} from '../../base/reducers/app-state';
import {setHoveredSprite, setReceivedBlocks} from '../../base/reducers/editor/hovered-target';
import {targetAt} from './drops';
import {useOperations} from './sprite-operations';
import {SpriteSelector} from './sprite-selector';
import {StageSelector} from './stage-selector';
import styles from './target-pane.module.css';

export interface TargetPaneProps {
  vm: VM;
  stageSize: StageDisplaySize;
}

/** The project's sprites and its stage: to choose, add, arrange and change, and to drop things on. */
export function TargetPane({vm, stageSize}: TargetPaneProps) {
  const {sprites, stage, editingTarget} = useAppSelector(state => state.scratchGui.targets);
  const operations = useOperations(vm);
  useTouchHover();
  useDroppedScripts(vm);
  return (
    <div className={styles['target-pane']}>
      <SpriteSelector sprites={sprites} selectedId={editingTarget} stageSize={stageSize} operations={operations} />
      <div className={styles['stage-selector-wrapper']}>
        {stage.id && (
          <StageSelector
            id={stage.id}
            asset={stage.costume?.asset}
            backdropCount={stage.costumeCount}
            selected={stage.id === editingTarget}
            onSelect={operations.select}
          />
        )}
      </div>
    </div>
  );
}

/** Fingers do not enter tiles as the mouse does: something is dropped on the one that they leave the screen on. */
function useTouchHover(): void {
  const dispatch = useAppDispatch();
  useEffect(() => {
    const end = (event: TouchEvent): void => {
      dispatch(setHoveredSprite(targetAt(pointerPosition(event)) ?? null));
    };
    document.addEventListener('touchend', end);
    return () => document.removeEventListener('touchend', end);
  }, [dispatch]);
}

/** Scripts that are dragged out of the code area onto another sprite's tile are copied to it. */
function useDroppedScripts(vm: VM): void {
  const store = useStore<AppState>();
  useEffect(() => {
    // What is hovered tells nothing of it: a mouse may rest elsewhere while a finger drags.
    let released: PointerPosition | null = null;
    const release = (event: PointerEvent): void => {
      released = pointerPosition(event);
    };
    const until = new AbortController();
    for (const end of ['pointerup', 'pointercancel'] as const) {
      window.addEventListener(end, release, {capture: true, signal: until.signal});
    }
    const drop = (blocks: any): void => {
      const {
        scratchGui: {targets, workspaceMetrics},
        locales
      } = store.getState();
      const sprite = released && targetAt(released);
      if (!sprite || sprite === targets.editingTarget) return;
      const placed = positionBlocksInView(blocks, workspaceMetrics.targets[sprite], locales.isRtl);
      vm.shareBlocksToTarget(placed, sprite, targets.editingTarget ?? undefined);
      store.dispatch(setReceivedBlocks(true));
    };
    const stopDrops = vm.listen('BLOCK_DRAG_END', drop);
    return () => {
      stopDrops();
      until.abort();
    };
  }, [vm, store]);
}
