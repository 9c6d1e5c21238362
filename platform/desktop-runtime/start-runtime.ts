import type {Runtime, RuntimeOptions} from './api';
import {findBrowsers} from './find-browser';
import {DesktopRuntime} from './runtime';

/** Starts the browser that draws the windows. It ends with this process, whatever ends that. */
export async function startRuntime(options: RuntimeOptions): Promise<Runtime> {
  const programs = options.browser ? [options.browser] : findBrowsers();
  // Some systems have a program of that name which only says how to install the browser.
  let failure: unknown;
  for (const browser of programs) {
    const runtime = new DesktopRuntime({...options, browser});
    try {
      await runtime.start();
      return runtime;
    } catch (error) {
      failure = error;
    }
  }
  throw failure;
}
