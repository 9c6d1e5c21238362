import type {DrawableTarget} from '../../project/drawable-target';
import {MonitorRecord} from '../../project/monitor-record';
import type {VM} from '../virtual-machine';
import {originalsOf} from './originals';

/**
 * Notes what a sprite does not keep itself: its place among the sprites, its layer and its monitors. The answer gives
 * them to the sprite that comes back.
 */
export function noteSurroundings({runtime, points}: VM, target: DrawableTarget): (restored: DrawableTarget) => void {
  const {monitorBlocks} = runtime;
  const follower = runtime.targets.slice(runtime.targets.indexOf(target) + 1).find(other => other.isOriginal);
  const layer = target.getLayerOrder();
  const monitors = [...runtime.getMonitorState().values()].filter(
    ({id, targetId}) => targetId === target.id || Object.hasOwn(target.variables, id!)
  );
  const blocks = monitors.flatMap(({id}) => monitorBlocks.getBlock(id!) ?? []);
  return restored => {
    const originals = originalsOf(runtime);
    const place = follower ? originals.filter(other => other !== restored).indexOf(follower) : -1;
    if (place >= 0) points.reorderTarget.run(originals.indexOf(restored), place);
    const now = restored.getLayerOrder();
    if (layer !== null && now !== null && now > layer) restored.goBackwardLayers(now - layer);
    // Monitors of a sprite's own reporters bear its id.
    const renew = (id: string): string => id.replace(target.id, restored.id);
    const own = {targetId: restored.id};
    monitorBlocks.createBlocks(
      blocks.map(block => ({...block, ...own, id: renew(block.id)})).filter(({id}) => !monitorBlocks.getBlock(id))
    );
    for (const monitor of monitors) {
      runtime.requestAddMonitor(
        new MonitorRecord({...monitor, ...own, id: renew(monitor.id!), spriteName: restored.getName()})
      );
    }
  };
}
