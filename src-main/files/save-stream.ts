import type {Port} from '../../platform/desktop-runtime';
import type {SaveStreamRequest} from '../../common/desktop-bridge';
import {messageForPage} from '../../common/message-for-page';
import {createAtomicWriteStream, type AtomicWriteStream, type Turn} from './atomic-write-stream';

export interface SaveTarget extends Turn {
  path: string;
}

/**
 * Writes what a page sends on the port into the file that `findTarget` gives. The page waits for each answer, so that
 * never more than a few chunks are on their way. When the page goes before it has finished, the old file stays.
 */
export function serveSaveStream(port: Port, findTarget: () => SaveTarget): void {
  const reply = (message: object): Promise<void> => port.send(message).catch(() => {});
  const fail = (error: unknown): void => {
    const isCancelled = (error as Error).name === 'AbortError';
    if (!isCancelled) console.error('Write stream error', error);
    void reply({error: messageForPage(error), ...(isCancelled && {isCancelled})});
  };

  const opened = (async () => {
    const {path, ...turn} = findTarget();
    return createAtomicWriteStream(path, turn);
  })();
  port.onEnd(
    () =>
      void opened.then(
        stream => stream.abort(new Error('The page has gone')),
        () => {}
      )
  );
  let last: Promise<unknown> = opened.catch(fail);
  port.onMessage((request: SaveStreamRequest) => {
    last = last.then(async () => {
      const stream = await opened.catch(() => null);
      if (!stream) return;
      const failure = await handle(stream, request).catch(error => error);
      if (!failure || 'abort' in request) await reply({response: {id: request.id}});
      if (failure) fail(failure);
    });
  });
}

/** Gives the failure that an abort is. */
async function handle(stream: AtomicWriteStream, request: SaveStreamRequest): Promise<Error | undefined> {
  if ('write' in request) return stream.write(request.write) as Promise<undefined>;
  if ('finish' in request) return stream.finish() as Promise<undefined>;
  if (!('abort' in request)) throw new Error('Unknown message from renderer');
  const aborted = new Error('Aborted by renderer process');
  await stream.abort(aborted);
  return aborted;
}
