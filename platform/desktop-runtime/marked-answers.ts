import {MARK, type MarkedAnswer} from './marked-request';
import type {Protocol} from './protocol';

const PATIENCE_MS = 5000;
/** Of those that nobody has asked for yet. Most are never asked for: the page has read them itself. */
const MOST_KEPT = 500;

/** What servers have answered to marked requests. Null for those that have reached none. */
export class MarkedAnswers {
  /** Of requests without an answer, by the browser's ids. */
  readonly #marks = new Map<string, string>();
  /** The browser may tell of an answer before it tells of the request. */
  readonly #early = new Map<string, MarkedAnswer>();
  readonly #answers = new Map<string, MarkedAnswer | null>();
  readonly #waiting = new Map<string, (answer: MarkedAnswer | null) => void>();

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
    protocol.on('Network.loadingFailed', ({requestId}) => this.#tellOf(requestId, null));
    protocol.on('Network.loadingFinished', ({requestId}) => this.#marks.delete(requestId));
  }

  async get(mark: string): Promise<MarkedAnswer> {
    let answer = this.#answers.get(mark);
    if (answer === undefined) {
      answer = await new Promise(resolve => {
        const timer = setTimeout(resolve, PATIENCE_MS, null);
        this.#waiting.set(mark, told => {
          clearTimeout(timer);
          resolve(told);
        });
      });
    }
    this.#waiting.delete(mark);
    this.#answers.delete(mark);
    if (!answer) throw new Error('No server has answered');
    return answer;
  }

  #note(requestId: string, status: number, headers: Record<string, string>): void {
    const name = Object.keys(headers).find(key => key.toLowerCase() === 'location');
    const answer = {status, ...(name && {location: headers[name]})};
    if (!this.#tellOf(requestId, answer)) keep(this.#early, requestId, answer);
  }

  /** False when the request has no mark, or its answer is known. */
  #tellOf(requestId: string, answer: MarkedAnswer | null): boolean {
    const mark = this.#marks.get(requestId);
    if (mark) this.#tell(mark, answer);
    return this.#marks.delete(requestId);
  }

  #tell(mark: string, answer: MarkedAnswer | null): void {
    const resolve = this.#waiting.get(mark);
    if (resolve) resolve(answer);
    else keep(this.#answers, mark, answer);
  }
}

function keep<T>(answers: Map<string, T>, key: string, answer: T): void {
  answers.set(key, answer);
  if (answers.size > MOST_KEPT) answers.delete(answers.keys().next().value!);
}
