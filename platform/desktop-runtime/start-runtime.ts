import type {Runtime, RuntimeOptions} from './api';
import {DesktopRuntime} from './runtime';

/** Starts the browser that draws the windows. It ends with this process, whatever ends that. */
export async function startRuntime(options: RuntimeOptions): Promise<Runtime> {
  const runtime = new DesktopRuntime(options);
  await runtime.start();
  return runtime;
}
