import {MARK, type MarkedAnswer} from './marked-request';
import type {Protocol} from './protocol';

const PATIENCE_MS = 5000;
/** Of those that nobody has asked for yet. Most are never asked for: the page has read them itself. */
const MOST_KEPT = 500;

/** What servers have answered to marked requests. */
export class MarkedAnswers {
  /** By the browser's ids of the requests. */
  readonly #marks = new Map<string, string>();
  /** The browser may tell of an answer before it tells of the request. */
  readonly #early = new Map<string, MarkedAnswer>();
  readonly #answers = new Map<string, MarkedAnswer>();
  readonly #waiting = new Map<string, (answer: MarkedAnswer) => void>();

  constructor(protocol: Protocol) {
    protocol.on('Network.requestWillBeSent', ({requestId, request, redirectResponse}) => {
      // From the browser's cache a redirect comes without the other event.
      if (redirectResponse) return this.#note(requestId, redirectResponse.status, redirectResponse.headers);
      const mark: string | undefined = request.urlFragment?.slice(1);
      if (!mark?.startsWith(MARK)) return;
      const early = this.#early.get(requestId);
      if (early) this.#tell(mark, early);
      else this.#marks.set(requestId, mark);
    });
    protocol.on('Network.responseReceivedExtraInfo', ({requestId, statusCode, headers}) =>
      this.#note(requestId, statusCode, headers)
    );
    protocol.on('Network.loadingFailed', ({requestId}) => this.#marks.delete(requestId));
    protocol.on('Network.loadingFinished', ({requestId}) => this.#marks.delete(requestId));
  }

  async get(mark: string): Promise<MarkedAnswer> {
    let timer: NodeJS.Timeout | undefined;
    try {
      return (
        this.#answers.get(mark) ??
        (await new Promise((resolve, reject) => {
          this.#waiting.set(mark, resolve);
          timer = setTimeout(() => reject(new Error('No server has answered')), PATIENCE_MS);
        }))
      );
    } finally {
      clearTimeout(timer);
      this.#waiting.delete(mark);
      this.#answers.delete(mark);
    }
  }

  #note(requestId: string, status: number, headers: Record<string, string>): void {
    const name = Object.keys(headers).find(key => key.toLowerCase() === 'location');
    const answer = {status, ...(name && {location: headers[name]})};
    const mark = this.#marks.get(requestId);
    if (mark) return this.#tell(mark, answer);
    keep(this.#early, requestId, answer);
  }

  #tell(mark: string, answer: MarkedAnswer): void {
    const resolve = this.#waiting.get(mark);
    if (resolve) resolve(answer);
    else keep(this.#answers, mark, answer);
  }
}

function keep(answers: Map<string, MarkedAnswer>, key: string, answer: MarkedAnswer): void {
  answers.set(key, answer);
  if (answers.size > MOST_KEPT) answers.delete(answers.keys().next().value!);
}
