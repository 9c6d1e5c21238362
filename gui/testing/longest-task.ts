import type {Page} from 'playwright-core';

interface TraceEvent { name: string; ph: string; pid: number; tid: number; dur?: number; args: {name?: string} }

/** Milliseconds for which the page's thread was busy in one piece while something was done. */
export async function longestTask(page: Page, act: () => Promise<void>): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({value}) => events.push(...value as unknown as TraceEvent[]));
  const isComplete = new Promise<void>(resolve => {
    session.once('Tracing.tracingComplete', () => resolve());
  });
  await session.send('Tracing.start', {transferMode: 'ReportEvents', traceConfig: {includedCategories: ['toplevel']}});
  await act();
  await session.send('Tracing.end');
  await isComplete;
  await session.detach();
  const threads = events.filter(({name, args}) => name === 'thread_name' && args.name === 'CrRendererMain').map(({pid, tid}) => `${pid}/${tid}`);
  const tasks = events.filter(({name, ph, pid, tid}) => ph === 'X' && name.endsWith('RunTask') && threads.includes(`${pid}/${tid}`));
  if (!tasks.length) throw new Error('No task was recorded');
  return Math.max(...tasks.map(({dur = 0}) => dur / 1000));
}
