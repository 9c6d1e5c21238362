/*
 * Runs one fetch per message beside the page, after first reporting whether fetch exists here.
 * Jobs overlap, so answers come in order of completion and are matched by id.
 */
import {isNullResponse, saferFetch} from './safer-fetch';

export interface WorkerJob {
  id: string;
  url: string;
  options: RequestInit;
}
export interface WorkerResult {
  id: string;
  buffer?: ArrayBuffer;
  error?: unknown;
}
export type WorkerAnswer = {support: {fetch: boolean}} | WorkerResult[];

/** Downloads assets beside the page. Results that end within one tick travel together. */
let finished: WorkerResult[] = [];

function answer(result: WorkerResult): void {
  // Only the push into an empty list starts a timer; later results join its message.
  if (finished.push(result) > 1) return;
  setTimeout(() => {
    const results = finished;
    finished = [];
    postMessage(results, {transfer: results.flatMap(({buffer}) => (buffer ? [buffer] : []))});
  });
}

async function run({id, url, options}: WorkerJob): Promise<void> {
  try {
    const response = await saferFetch(url, options);
    // An id alone, without buffer or error, is the answer for a null response.
    if (response.ok) answer({id, buffer: await response.arrayBuffer()});
    else answer(isNullResponse(response) ? {id} : {id, error: response.status});
  } catch (error) {
    answer({id, error: String(error)});
  }
}

postMessage({support: {fetch: typeof fetch === 'function'}});
onmessage = ({data}: MessageEvent<WorkerJob>) => void run(data);
