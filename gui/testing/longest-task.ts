/*
 * Records a browser trace while `act` runs and picks out the longest task of the page's main
 * thread. The listeners are set before tracing starts, and the events are read only once the trace
 * is reported complete, because they arrive in batches.
 */
import type {Page} from 'playwright-core';

interface TraceEvent {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  tdur?: number;
  args: {name?: string};
}

/**
 * Milliseconds for which the page's thread worked in one piece while something was done. Time in which other programs
 * had the processor does not count.
 */
export async function longestTask(page: Page, act: () => Promise<void>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({value}) => events.push(...(value as unknown as TraceEvent[])));
  const isComplete = new Promise<void>(resolve => {
    session.once('Tracing.tracingComplete', () => resolve());
  });
  await session.send('Tracing.start', {transferMode: 'ReportEvents', traceConfig: {includedCategories: ['toplevel']}});
  await act();
  await session.send('Tracing.end');
  await isComplete;
  await session.detach();
  const threadOf = ({pid, tid}: TraceEvent): string => `${pid}/${tid}`;
  // The trace can hold tasks of other threads too, so those named as a renderer's main thread are
  // found first.
  const threads = events
    .filter(({name, args}) => name === 'thread_name' && args.name === 'CrRendererMain')
    .map(threadOf);
  const tasks = events.filter(
    event =>
      event.ph === 'X' &&
      event.name.endsWith('RunTask') &&
      event.tdur !== undefined &&
      threads.includes(threadOf(event))
  );
  if (!tasks.length) throw new Error('No task was recorded');
  // `tdur` is the thread's processor time in microseconds: 120000 gives 120.
  return Math.max(...tasks.map(({tdur}) => tdur! / 1000));
}
