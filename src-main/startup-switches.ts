import {totalmem} from 'node:os';
import {addresses} from './addresses';
import {Settings, type SettingValues} from './settings';

/** Megabytes of script memory that each page may use: a share of the machine's, because large projects need it. */
export function getRendererHeapLimit(
  memoryBytes = totalmem(),
  wanted = process.env.OVELT_RENDERER_HEAP_LIMIT_MB
): number {
  const chosen = Number.parseInt(wanted ?? '', 10);
  const limit = chosen >= 2048 ? chosen : Math.max(2048, Math.floor(Math.floor(memoryBytes / 1048576) * 0.3));
  return Math.min(4096, limit);
}

/** For the browser that draws the windows. A change of the settings counts from the next start on. */
export function getStartupSwitches(
  settings: Pick<SettingValues, 'forceGpuFlags' | 'backgroundThrottling'> = Settings,
  deviceManager = addresses.scratchDeviceManager
): Array<[name: string, value?: string]> {
  return [
    // The hardware link answers on this computer, also without a network.
    ...switchesIf(deviceManager !== '', ['host-resolver-rules', `MAP ${deviceManager} 127.0.0.1`]),
    // A window that is partly covered goes on drawing.
    ['disable-features', 'CalculateNativeWinOcclusion'],
    ['enable-unsafe-swiftshader'],
    ...switchesIf(
      settings.forceGpuFlags,
      ['ignore-gpu-blocklist'],
      ['enable-gpu-rasterization'],
      ['enable-zero-copy'],
      ['force_high_performance_gpu']
    ),
    ['js-flags', `--max-old-space-size=${getRendererHeapLimit()}`],
    ...switchesIf(
      !settings.backgroundThrottling,
      ['disable-renderer-backgrounding'],
      ['disable-background-timer-throttling'],
      ['disable-backgrounding-occluded-windows']
    )
  ];
}

function switchesIf(condition: boolean, ...switches: Array<[string, string?]>): Array<[string, string?]> {
  return condition ? switches : [];
}
