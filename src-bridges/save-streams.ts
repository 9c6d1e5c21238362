import type {SaveStreamReply, SaveStreamRequest, StartSaveStreamMessage} from '../common/desktop-bridge';

type Answer = {response: {id: number}} | {error: string; isCancelled?: true};

/** Joins each message port that the page opens for a save with one of the main process. */
export function relaySaveStreams(): void {
  addEventListener('message', ({source, data, ports: [port]}: MessageEvent<Partial<StartSaveStreamMessage> | null>) => {
    const id = data?.ipcStartWriteStream;
    if (source === window && typeof id === 'string' && port) relay(port, id);
  });
}

function relay(page: MessagePort, id: string): void {
  const main = shell.openPort('startWriteStream', id);
  let last: number | undefined;
  const end = (): void => {
    main.end();
    page.close();
  };
  page.onmessage = ({data}: MessageEvent<SaveStreamRequest>) => {
    if ('finish' in data) last = data.id;
    main.send(data, true).catch(error => page.postMessage({error}));
  };
  // A page that drops its end has given the save up.
  page.addEventListener('close', end);
  main.onMessage((answer: Answer) => {
    page.postMessage(('error' in answer ? {error: errorOf(answer)} : answer) satisfies SaveStreamReply);
    if ('error' in answer || answer.response.id === last) end();
  });
}

/** Pages know by the name that the user did not want to save. */
const errorOf = ({error, isCancelled}: {error: string; isCancelled?: true}): Error =>
  isCancelled ? new DOMException(error, 'AbortError') : new Error(error);
