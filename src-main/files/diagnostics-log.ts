/*
 * Appends tagged lines with a timestamp to a log of limited size, and gathers what goes into them:
 * the machine, its graphics, loading times, heap use and crashes. Every entry passes through
 * `write`. Facts from the runtime or a page arrive asynchronously, and a refused request becomes a
 * line or a placeholder in the log. Two things are remembered between calls: `lastRendererHeap`,
 * which samples fill and `recordCrash` reads, and `profiled`, which limits the startup profile to
 * one page per run. Graphics are recorded twice, briefly by `recordEnvironment` and fully at the
 * end of `recordStartupProfile`.
 */
import {appendFileSync, readFileSync, statSync, writeFileSync} from 'node:fs';
import {cpus, freemem, release, totalmem} from 'node:os';
import {join} from 'node:path';
import type {ShellWindow} from '../../platform/desktop-runtime';
import {desktop, runtimeVersion} from '../desktop';
import {build} from '../product';
import {shownAddress} from '../shown-address';
import {getRendererHeapLimit} from '../startup-switches';
import {userDataFolder} from '../user-data';

/** A local record of what explains crashes and slow graphics. Nothing here ever fails into its caller. */
export const LOG_FILENAME = 'diagnostics.log';
/**
 * Checked before a line is added, so the file may exceed it by the last line.
 */
const MAX_LOG_BYTES = 512 * 1024;
const GPU_VERDICT_DELAY_MS = 4000;
/** The first page has its editor to draw first. */
const PROFILE_DELAY_MS = 3000;

/**
 * The order here is the order in the log line, whatever order the runtime reports.
 */
const GPU_DEVICE_KEYS = [
  'active',
  'activeVendorId',
  'activeDeviceId',
  'vendorId',
  'deviceId',
  'driverVendor',
  'driverVersion',
  'gpuPreference'
];
const GPU_AUX_KEYS = [
  'glRenderer',
  'glVendor',
  'glVersion',
  'glImplementationParts',
  'softwareRendering',
  'isVirtualized',
  'directComposition',
  'directRendering',
  'videoDecode',
  'videoEncode',
  'maxTextureSize'
];

type Tag = 'env' | 'heap' | 'crash' | 'gpu' | 'webgl' | 'boot' | 'info' | 'error';

export function write(tag: Tag, message: string, folder = userDataFolder): void {
  const line = `[${new Date().toISOString()}] [${tag}] ${message}`;
  // Before the file is touched, so the line can be seen even when the disk refuses it.
  console.log(line);
  const path = join(folder, LOG_FILENAME);
  try {
    // A missing file counts as 0 bytes, and the append below creates it.
    const size = statSync(path, {throwIfNoEntry: false})?.size ?? 0;
    // Keeps the newer half: of 600,000 bytes the last 300,000 stay. The cut falls at a byte, not
    // at a line, so the first line left may be a fragment.
    if (size > MAX_LOG_BYTES) writeFileSync(path, readFileSync(path).subarray(Math.floor(size / 2)));
    appendFileSync(path, `${line}\n`);
  } catch (error) {
    console.error('Could not write diagnostics log:', error);
  }
}

export const log = (message: string): void => write('info', message);
export const logError = (message: string): void => write('error', message);
export const bootMark = (label: string): void => write('boot', `${label} @${Math.round(process.uptime() * 1000)}ms`);

/**
 * Whole units of 1,048,576 bytes, so anything under half of one shows as 0.
 */
const toMB = (bytes: number): number => Math.round(bytes / 1048576);
const messageOf = (error: unknown): string => (error as Error).message;

export async function recordEnvironment(): Promise<void> {
  write(
    'env',
    [
      `app ${build.version}`,
      `node ${process.versions.node}`,
      `chromium ${runtimeVersion()}`,
      `platform ${process.platform} ${release()} (${process.arch})`,
      `cpus ${cpus().length}`,
      `memory ${toMB(totalmem())}MB`,
      `free ${toMB(freemem())}MB`
    ].join(' | ')
  );
  // Follows the environment line, which is therefore written even if the graphics cannot be read.
  await recordGpuInfo('basic');
}

/** `complete` once the graphics process has had the time to make up its mind. */
async function recordGpuInfo(level: 'basic' | 'complete'): Promise<void> {
  let info: {features: Record<string, string>; devices: object[]; driver: object};
  try {
    info = await desktop().graphics();
  } catch (error) {
    return logError(`Could not read GPU info (${level}): ${messageOf(error)}`);
  }
  // Sorted by name, so that the lines of two runs can be compared.
  const features = Object.entries(info.features).sort(([a], [b]) => (a < b ? -1 : 1));
  write('gpu', features.map(([name, status]) => `${name}=${status}`).join(' | '));
  // Looks for part of the status, so that `disabled_software` counts as well.
  const slow = features.filter(([, status]) => status.includes('software')).map(([name]) => name);
  if (slow.length) {
    logError(`Graphics is running on the CPU for: ${slow.join(', ')}. Hardware acceleration is not in use.`);
  }

  const devices = info.devices as Array<Record<string, unknown>>;
  for (const [i, device] of devices.entries()) {
    // `present` gives an empty string when none of the known keys has a value; the device is then
    // described by its fallback fields.
    write('gpu', `device[${i}] ${present(device, GPU_DEVICE_KEYS) || describeDevice(device)}`);
  }
  const active = devices.filter(device => device.active === true).length;
  if (active > 1) logError(`More than one active GPU reported (${active}); rendering may move between them.`);
  // What follows is the graphics process's own verdict, which is left to the later, complete
  // record.
  if (level === 'basic') return;

  const driver = info.driver as Record<string, unknown>;
  const attributes = present(driver, GPU_AUX_KEYS);
  if (attributes) write('gpu', `driver: ${attributes}`);
  if (driver.softwareRendering) {
    logError(
      'The GPU process reports softwareRendering=true: Chromium has given up on hardware acceleration for ' +
        'this machine, so the editor runs on the CPU no matter what the app does. Compare with the browser on the same ' +
        'machine (chrome://gpu) - if the browser is accelerated, the difference is here.'
    );
  }
  if (driver.isVirtualized) {
    logError(
      'The GPU process reports isVirtualized=true (a virtual display / remote session driver is present). ' +
        'Chromium disables hardware acceleration in that environment by design.'
    );
  }
}

/**
 * Leaves out null, undefined and empty strings but keeps 0 and false, which are answers: `{active:
 * false, vendorId: 0, driverVendor: ''}` gives `active=false vendorId=0`.
 */
function present(values: Record<string, unknown>, keys: string[]): string {
  return keys
    .filter(key => values[key] != null && values[key] !== '')
    .map(key => `${key}=${String(values[key])}`)
    .join(' ');
}

/**
 * Here `||` lets an empty name give way to the id, where `??` would keep the empty one.
 */
function describeDevice(device: Record<string, unknown>): string {
  return (
    `active=${Boolean(device.active)} vendor=${String(device.vendorString || device.vendorId)} ` +
    `device=${String(device.deviceString || device.deviceId)} driver=${String(device.driverVersion || 'unknown')}`
  );
}

/** Each window's last heap sample, by window id, for the record of its crash. */
const lastRendererHeap = new Map<number, string>();

/**
 * Stores each successful sample for a later crash record but logs just the first one of a page, so
 * repeated samples do not fill the file.
 */
async function recordRendererHeap(window: ShellWindow): Promise<void> {
  type Heap = {limit: number; total: number; used: number} | null;
  let heap: Heap;
  try {
    // Sent as text and evaluated in the page. `performance.memory` is not standard, hence the
    // null.
    heap = await window.page.run<Heap>(`performance.memory ? {limit: performance.memory.jsHeapSizeLimit,
      total: performance.memory.totalJSHeapSize, used: performance.memory.usedJSHeapSize} : null`);
  } catch (error) {
    return logError(`Could not sample the renderer heap: ${messageOf(error)}`);
  }
  // Written as a negation so that an undefined or NaN limit is turned away too; the limit is the
  // divisor below.
  if (!heap || !(heap.limit > 0)) return;
  const [limit, total, used] = [heap.limit, heap.total, heap.used].map(toMB);
  const message = `limit ${limit}MB | total ${total}MB | used ${used}MB | ${((used / limit) * 100).toFixed(1)}% of limit`;
  // Has to be asked before `set`, after which the answer would always be no.
  const isFirst = !lastRendererHeap.has(window.id);
  lastRendererHeap.set(window.id, message);
  if (!isFirst) return;
  const asked = getRendererHeapLimit();
  // Both are in MB. A limit above the requested one is no cause for a message.
  if (limit < asked) {
    logError(
      `Renderer JS heap limit is ${limit}MB but ${asked}MB was requested ` +
        '(--js-flags=--max-old-space-size had no effect).'
    );
  }
  write('heap', message);
}

/** Later, because the figures of a page that has just started say little. */
export function scheduleRendererHeapSample(window: ShellWindow, delayMs: number): void {
  // A closed window has nothing to sample, and its `closed` event has already passed.
  if (window.isClosed()) return;
  const timer = setTimeout(() => {
    if (!window.isClosed()) void recordRendererHeap(window);
  }, delayMs);
  // A sample still to come must not keep the process alive.
  timer.unref();
  // Also forgets the stored sample, which no crash record of this window will need.
  window.on('closed', () => {
    clearTimeout(timer);
    lastRendererHeap.delete(window.id);
  });
}

/**
 * What is known about a process that has ended. Without a `windowId` the record has no heap line,
 * and without a `url` no address.
 */
export interface Death {
  /** "Renderer" for a page, else what the runtime calls it: "GPU", "Utility" … */
  type: string;
  /**
   * `oom` is the value that adds the advice about memory.
   */
  reason: string;
  exitCode: number;
  url?: string;
  windowId?: number;
}

/**
 * Writes the crash line before it waits for the process list, so the main fact is on disk even if
 * this process ends meanwhile.
 */
export async function recordCrash({type, reason, exitCode, url, windowId}: Death): Promise<void> {
  const memory =
    `memory: ${toMB(freemem())}MB free of ${toMB(totalmem())}MB, ` + `main rss ${toMB(process.memoryUsage.rss())}MB`;
  write(
    'crash',
    [
      `${type} process gone`,
      `reason=${reason}`,
      `exitCode=${exitCode}`,
      memory,
      ...(url ? [`url=${shownAddress(url)}`] : [])
    ].join(' | ')
  );
  // Read before the wait below, during which the page may come back and store a new sample under
  // the same id.
  const heap = windowId === undefined ? undefined : lastRendererHeap.get(windowId);
  // The first sample after the page has come back is a first one again.
  if (heap) lastRendererHeap.delete(windowId!);
  // From KiB to MB: 204,800 becomes `200MB`. An unknown size shows as `?`.
  const sizeOf = (kib?: number): string => (kib === undefined ? '?' : `${Math.round(kib / 1024)}MB`);
  // A failed listing becomes the word `unavailable`, so the heap line and the advice still follow.
  const processes = await desktop()
    .processes()
    .then(
      all => all.map(p => `${p.kind}#${p.pid}=${sizeOf(p.residentKiB)}`).join(' '),
      () => 'unavailable'
    );
  write('crash', `processes: ${processes}`);
  if (heap) write('crash', `renderer heap at last sample: ${heap}`);
  if (reason === 'oom') {
    logError(
      `${type} process ran out of memory. That is a memory limit, not a logic error: check what the project ` +
        'loads (costumes, sounds, clones) and whether the machine has memory to spare.'
    );
  }
}

interface ContextFacts {
  /**
   * Absent when the attempt threw; `error` then holds the reason.
   */
  available?: boolean;
  error?: string;
  renderer?: string;
  vendor?: string;
  version?: string;
  maxTexture?: number;
}

interface PageFacts {
  dpr: number;
  cores: number;
  /**
   * True when the browser refused a context under the performance condition, null when the attempt
   * threw.
   */
  caveatBlocked: boolean | null;
  webgl2?: ContextFacts;
  webgl?: ContextFacts;
  /**
   * Milliseconds since the page's `timeOrigin`, except `encodedBodySize`, which is in bytes. A
   * `loadEnd` of 0 means that loading had not finished when the probe ran.
   */
  navigation?: Record<string, number>;
  timeOrigin?: number;
  now: number;
}

let profiled = false;

/** What the first page of this run says about graphics and loading time. */
export async function recordStartupProfile(window: ShellWindow): Promise<void> {
  if (profiled) return;
  // Set before the first wait, or a second window opened during the delay would be profiled as
  // well.
  profiled = true;
  // When this process started, in milliseconds since 1970, the scale of the page's `timeOrigin`.
  const started = Date.now() - Math.round(process.uptime() * 1000);
  await new Promise(resolve => setTimeout(resolve, PROFILE_DELAY_MS).unref());
  // The window that moves old data closes soon; what the graphics process says is of use all the same.
  const probe = window.isClosed() ? undefined : window.page.run<PageFacts>(`(${GRAPHICS_PROBE.toString()})()`);
  // On failure the handler returns undefined, so the lines about the page are skipped and the
  // graphics record below is still scheduled.
  const facts = await probe?.catch(error => logError(`Could not probe WebGL in the renderer: ${messageOf(error)}`));
  if (facts) {
    // An unknown result, null, does not count as software.
    const software = facts.caveatBlocked === true;
    write(
      'webgl',
      [
        `webgl2=${describeContext(facts.webgl2)}`,
        `webgl=${describeContext(facts.webgl)}`,
        `software=${software}`,
        `dpr=${facts.dpr}`,
        `cores=${facts.cores}`
      ].join(' | ')
    );
    if (software) {
      logError(
        "The renderer's WebGL context reports a major performance caveat, which means it is running on a " +
          'software rasterizer (SwiftShader). Frame rate in the editor will be a fraction of a hardware-accelerated ' +
          'browser.'
      );
    }
    if (!facts.webgl2?.available && !facts.webgl?.available) {
      logError('No usable WebGL context could be created in the renderer.');
    }
    if (facts.navigation) {
      const {responseEnd, domInteractive, domContentLoaded, loadEnd, encodedBodySize} = facts.navigation;
      // The time from the start of this process to the start of the page: `started` at 10,000 and
      // a `timeOrigin` of 10,800 give `+800ms`.
      const bootstrap = facts.timeOrigin ? `+${facts.timeOrigin - started}ms` : 'unknown';
      write(
        'boot',
        [
          `bootstrap=${bootstrap}`,
          `responseEnd=+${responseEnd}ms`,
          `domInteractive=+${domInteractive}ms`,
          `domContentLoaded=+${domContentLoaded}ms`,
          `loadEnd=+${loadEnd}ms`,
          `pageNow=+${facts.now}ms`,
          `htmlBytes=${encodedBodySize}`
        ].join(' | ')
      );
    }
  }
  // Counted from the end of the probe, so at least seven seconds after the call. Like the delay
  // above, it does not hold up the end of the process.
  setTimeout(() => void recordGpuInfo('complete'), GPU_VERDICT_DELAY_MS).unref();
}

/**
 * A context whose creation threw has no `available` and reads as `unavailable`, the same as one
 * that was refused.
 */
function describeContext(facts: ContextFacts | undefined): string {
  if (!facts) return 'missing';
  if (!facts.available) return 'unavailable';
  return `${facts.renderer} | vendor=${facts.vendor} | version=${facts.version} | maxTexture=${facts.maxTexture}`;
}

/** Runs in the page, so it may use nothing from outside. */
function GRAPHICS_PROBE(): PageFacts {
  const describe = (type: 'webgl' | 'webgl2'): ContextFacts => {
    try {
      // A new canvas each time, because one that has given a context of one type returns null for
      // another.
      const gl = document.createElement('canvas').getContext(type) as WebGLRenderingContext | null;
      if (!gl) return {available: false};
      // The extension gives the names of the actual hardware or rasterizer; the plain parameters
      // may be generic.
      const names = gl.getExtension('WEBGL_debug_renderer_info');
      const facts = {
        available: true,
        renderer: String(gl.getParameter(names ? names.UNMASKED_RENDERER_WEBGL : gl.RENDERER)),
        vendor: String(gl.getParameter(names ? names.UNMASKED_VENDOR_WEBGL : gl.VENDOR)),
        version: String(gl.getParameter(gl.VERSION)),
        maxTexture: gl.getParameter(gl.MAX_TEXTURE_SIZE) as number
      };
      // Gives the context back at once instead of at some later garbage collection: a browser
      // allows a limited number, and the editor needs its own.
      gl.getExtension('WEBGL_lose_context')?.loseContext();
      return facts;
    } catch (error) {
      return {error: String(error)};
    }
  };
  let caveatBlocked: boolean | null = null;
  try {
    // With this option the browser returns null rather than a context it expects to be slow.
    caveatBlocked = !document.createElement('canvas').getContext('webgl', {failIfMajorPerformanceCaveat: true});
  } catch {
    // Stays unknown.
  }
  // Undefined when the browser has no such entry; `navigation` is then undefined too, and no
  // loading times are logged.
  const entry = performance.getEntriesByType('navigation')[0] as PerformanceNavigationTiming | undefined;
  return {
    dpr: devicePixelRatio,
    cores: navigator.hardwareConcurrency,
    caveatBlocked,
    webgl2: describe('webgl2'),
    webgl: describe('webgl'),
    navigation: entry && {
      responseEnd: Math.round(entry.responseEnd),
      domInteractive: Math.round(entry.domInteractive),
      domContentLoaded: Math.round(entry.domContentLoadedEventEnd),
      loadEnd: Math.round(entry.loadEventEnd),
      encodedBodySize: entry.encodedBodySize
    },
    timeOrigin: Math.round(performance.timeOrigin),
    now: Math.round(performance.now())
  };
}
