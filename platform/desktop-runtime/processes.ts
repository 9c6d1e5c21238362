/*
 * Lists the browser's processes with their memory, and calls back when its graphics process
 * changes. Both ask the browser for its processes over the protocol; the sizes come from the
 * operating system, by a different way on each platform, and are joined to the list by pid. When
 * reading the sizes fails as a whole, the list is still returned without them.
 */
import {execFile} from 'node:child_process';
import {readFile} from 'node:fs/promises';
import {promisify} from 'node:util';
import type {Protocol} from './protocol';

export interface ProcessFact {
  kind: string;
  pid: number;
  residentKiB?: number;
}

const run = promisify(execFile);
const WATCH_INTERVAL_MS = 5000;

export async function listProcesses(protocol: Protocol): Promise<ProcessFact[]> {
  const found: Array<{type: string; id: number}> = (await protocol.send('SystemInfo.getProcessInfo')).processInfo;
  const sizes = await residentSizes(found.map(p => p.id)).catch(() => new Map<number, number>());
  return found.map(({type, id}) => ({kind: KINDS[type] ?? 'Utility', pid: id, residentKiB: sizes.get(id)}));
}

const KINDS: Record<string, string> = {browser: 'Browser', GPU: 'GPU', renderer: 'Renderer'};

async function residentSizes(pids: number[]): Promise<Map<number, number>> {
  if (process.platform === 'linux') {
    const sizes = await Promise.all(
      pids.map(async pid => {
        // A process that has ended meanwhile gives an empty text and so NaN, which the filter
        // below drops.
        const status = await readFile(`/proc/${pid}/status`, 'utf8').catch(() => '');
        return [pid, Number(/^VmRSS:\s+(\d+)/m.exec(status)?.[1])] as const;
      })
    );
    return new Map(sizes.filter(([, size]) => size > 0));
  }
  if (process.platform === 'win32') {
    // "name","pid","session","number","12,345 K"
    const {stdout} = await run('tasklist', ['/fo', 'csv', '/nh']);
    // Splitting at the quotes too keeps the comma inside the size: "12,345 K" ends up as 12345.
    const rows = stdout.split('\n').map(line => line.slice(1).split('","'));
    return new Map(rows.map(row => [Number(row[1]), Number(row[4]?.replace(/\D/g, ''))]));
  }
  const {stdout} = await run('ps', ['-o', 'pid=,rss=', '-p', pids.join()]);
  return new Map(
    stdout
      .trim()
      .split('\n')
      .map(line => line.trim().split(/\s+/).map(Number) as [number, number])
  );
}

/** The browser replaces its graphics process without a word. Others may end when they have nothing to do. */
export function watchGraphicsProcess(protocol: Protocol, died: () => void): void {
  let known: number | undefined;
  const timer = setInterval(async () => {
    const {processInfo} = await protocol.send('SystemInfo.getProcessInfo').catch(() => ({processInfo: []}));
    const now = processInfo.find((p: {type: string}) => p.type === 'GPU')?.id;
    // The first round just learns the pid. A change from 40 to 52 reports once; a failed request
    // gives an empty list, which reports nothing and lets the next round learn anew.
    if (known !== undefined && now !== known && processInfo.length) died();
    known = now;
  }, WATCH_INTERVAL_MS);
  timer.unref();
  protocol.on('end', () => clearInterval(timer));
}
