import type {Runtime, RuntimeOptions} from './api';
import {findBrowsers} from './find-browser';
import {DesktopRuntime} from './runtime';

/** Starts the browser that draws the windows. It ends with this process, whatever ends that. */
export async function startRuntime(options: RuntimeOptions): Promise<Runtime> {
  const programs = options.browser ? [options.browser] : findBrowsers();
  // Some systems have a program of that name which only says how to install the browser.
  for (const [i, browser] of programs.entries()) {
    const runtime = new DesktopRuntime({...options, browser});
    try {
      await runtime.start();
      return runtime;
    } catch (error) {
      if (i === programs.length - 1) throw error;
    }
  }
  throw new Error('There is no browser to start.');
}
