import type {GitAnswer, GitRequestPart, StartGitRequestMessage} from '../common/desktop-bridge';

/** Joins each message port that the page opens to a Git server with one of the main process, which asks for it. */
export function relayGitRequests(): void {
  addEventListener('message', ({source, data, ports: [port]}: MessageEvent<Partial<StartGitRequestMessage> | null>) => {
    const request = data?.ipcGitRequest;
    if (source === window && request && port) relay(port, shell.openPort('gitRequest', request));
  });
}

function relay(page: MessagePort, main: ReturnType<typeof shell.openPort>): void {
  let isAnswered = false;
  const answer = (message: GitAnswer): void => {
    isAnswered ||= 'end' in message || 'error' in message;
    page.postMessage(message);
  };
  main.onMessage(answer);
  main.onEnd(() => {
    if (!isAnswered) answer({error: 'Failed to fetch'});
  });
  page.onmessage = ({data}: MessageEvent<GitRequestPart>) => {
    main.send(data).catch(() => {});
  };
  page.addEventListener('close', () => main.end());
}
