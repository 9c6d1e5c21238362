import type {GitHttpRequest, GitHttpResponse, HttpClient} from 'isomorphic-git';
import web from 'isomorphic-git/http/web';
import type {GitAnswer, GitAnswerHead, GitRequest, StartGitRequestMessage} from '../../../../common/desktop-bridge';
import {joinBytes} from '../../../../common/join-bytes';
import {mayShareLogin} from '../../../../common/login-origin';
import {givenUp} from '../errors/given-up';
import {mayHaveToken} from './credentials';
import {noteMove, presentAddress} from './remote-address';

const QUESTION = /\/(info\/refs\?.*|git-(upload|receive)-pack)$/;

/** Asks which branches there are, to receive them. */
const LIST = '/info/refs?service=git-upload-pack';

/**
 * Asks Git servers through the main process: pages they refuse, and whoever stood between would read the token. Outside
 * of the desktop application there are only the servers that allow it.
 */
export const gitHttp: HttpClient = {
  async request(request) {
    const answer = await (window.EditorPreload ? askMainProcess(request) : web.request(request));
    if (request.url.endsWith(LIST) && answer.body) answer.body = withHead(answer.body);
    return answer;
  }
};

/**
 * A list without a HEAD, of which Git makes an error, gets one. Servers send it while their default branch is one that
 * nobody has pushed, such as "master" beside our "main".
 */
async function* withHead(body: AsyncIterable<Uint8Array>): AsyncIterableIterator<Uint8Array> {
  const chunks: Uint8Array[] = [];
  for await (const chunk of body) {
    chunks.push(chunk);
    yield chunk;
  }
  const list = new TextDecoder().decode(joinBytes(chunks));
  if (/ HEAD[\0\n]/.test(list)) return;
  const branch = /([\da-f]{40}) refs\/heads\/main[\0\n]/.exec(list) ?? /([\da-f]{40}) refs\/heads\//.exec(list);
  // Each line begins with its length.
  if (branch) yield new TextEncoder().encode(`0032${branch[1]} HEAD\n`);
}

async function askMainProcess({url, method = 'GET', headers = {}, body}: GitHttpRequest): Promise<GitHttpResponse> {
  const base = url.replace(QUESTION, '');
  const target = presentAddress(base) + url.slice(base.length);
  // Git knows nothing of the move, and has the login for the former address.
  const isLoginForOther = 'Authorization' in headers && !mayShareLogin(url, target);
  if (isLoginForOther && !(await mayHaveToken(target))) throw givenUp();
  const answers = ask({url: target, method: method as GitRequest['method'], headers}, body);
  const head = (await answers.next()).value as GitAnswerHead;
  if (head.url !== target) noteMove(base, head.url.replace(QUESTION, ''));
  return {
    url: head.url,
    method,
    headers: head.headers,
    statusCode: head.status,
    statusMessage: head.statusText,
    body: readBody(answers)
  };
}

async function* readBody(answers: AsyncIterable<GitAnswer>): AsyncIterableIterator<Uint8Array> {
  for await (const answer of answers) if ('chunk' in answer) yield answer.chunk;
}

async function* ask(
  request: GitRequest,
  body: Iterable<Uint8Array> | AsyncIterable<Uint8Array> = []
): AsyncGenerator<GitAnswer> {
  const {port1: port, port2} = new MessageChannel();
  const waiting: GitAnswer[] = [];
  let wake = (): void => {};
  port.onmessage = ({data}: MessageEvent<GitAnswer>) => {
    waiting.push(data);
    wake();
  };
  const message: StartGitRequestMessage = {ipcGitRequest: request};
  window.postMessage(message, location.origin, [port2]);
  try {
    for await (const chunk of body) port.postMessage({chunk: new Uint8Array(chunk)});
    port.postMessage({end: true});
    for (;;) {
      const answer = waiting.shift();
      if (!answer) {
        await new Promise<void>(resolve => {
          wake = resolve;
        });
      } else if ('error' in answer) {
        throw new Error(answer.error);
      } else if ('end' in answer) {
        return;
      } else {
        yield answer;
      }
    }
  } finally {
    port.close();
  }
}
