import type {MonitorRecord} from '../../project/monitor-record';
import type {RuntimeInterface} from '../../project/runtime-interface';
import {getExtensionIdForOpcode} from './extension-id';
import type {MonitorEntry} from './format';
import {finite, toSavable} from './savable';

/** Files place monitors on a stage of this size, whatever size the project's has. */
const WIDTH = 480;
const HEIGHT = 360;

export function monitorOffset(runtime: RuntimeInterface): {x: number; y: number} {
  return {x: (runtime.stageWidth - WIDTH) / 2, y: (runtime.stageHeight - HEIGHT) / 2};
}

/** The monitors worth saving; those of extensions only while they are seen, and then their extensions join the set. */
export function serializeMonitors(
  monitors: readonly MonitorRecord[],
  runtime: RuntimeInterface,
  extensionIds: Set<string>
): MonitorEntry[] {
  const offset = monitorOffset(runtime);
  return monitors.flatMap(monitor => {
    const extensionId = getExtensionIdForOpcode(monitor.opcode ?? '');
    if (extensionId && !monitor.visible) return [];
    if (extensionId) extensionIds.add(extensionId);
    const params = toSavable(monitor.params ?? {}) as Record<string, any>;
    const place = (value: number | null, shift: number): number | null =>
      value === null ? null : finite(value) - shift;
    const entry: MonitorEntry = {
      id: storedId(monitor, params, runtime),
      mode: monitor.mode,
      opcode: monitor.opcode!,
      params,
      spriteName: monitor.spriteName,
      // Values are the variables' business.
      value: Array.isArray(monitor.value) ? [] : 0,
      width: finite(monitor.width),
      height: finite(monitor.height),
      x: place(monitor.x, offset.x),
      y: place(monitor.y, offset.y),
      visible: Boolean(monitor.visible)
    };
    if (monitor.mode !== 'list') {
      Object.assign(entry, {
        sliderMin: finite(monitor.sliderMin),
        sliderMax: finite(monitor.sliderMax, 100),
        isDiscrete: Boolean(monitor.isDiscrete)
      });
    }
    return [entry];
  });
}

/** A sprite's id is another one every time the project is opened, and the file should not change with it. */
function storedId(
  {id, opcode, spriteName}: MonitorRecord,
  params: Record<string, any>,
  runtime: RuntimeInterface
): string {
  const info = runtime.monitorBlockInfo[opcode!];
  if (!info?.isSpriteSpecific || !spriteName) return id!;
  const fields = Object.entries(params).map(([name, value]) => [name, {name, value}]);
  return info.getId(spriteName, Object.fromEntries(fields));
}
