import {Listeners} from '../../../common/listeners';

/** What the user decides for a project. Names and labels are the project's own words. */
export type AccountQuestion =
  | {kind: 'consent'; project: string; scopes: readonly string[]}
  | {kind: 'share'; project: string}
  | {kind: 'confirm'; label: string; payment?: {amount: unknown; recipient: unknown}};
/** "all": every project may do it. */
export type AccountAnswer = 'no' | 'yes' | 'all';

export interface AskedQuestion {
  /** Each has its own. */
  id: number;
  question: AccountQuestion;
  answer(answer: AccountAnswer): void;
}

/** Nobody answers more questions than these. */
const LONGEST_QUEUE = 20;
let count = 0;
let queue: readonly AskedQuestion[] = [];
const listeners = new Listeners();

function setQueue(questions: readonly AskedQuestion[]): void {
  queue = questions;
  listeners.tell();
}

/** One after the other, in the order in which they came. */
export function ask(question: AccountQuestion): Promise<AccountAnswer> {
  if (queue.length >= LONGEST_QUEUE) return Promise.resolve('no');
  return new Promise(resolve => {
    const asked: AskedQuestion = {
      id: ++count,
      question,
      answer(answer) {
        setQueue(queue.filter(other => other !== asked));
        resolve(answer);
      }
    };
    setQueue([...queue, asked]);
  });
}

/** The project that asks is gone. */
export function refuseAll(): void {
  for (const asked of queue) asked.answer('no');
}

export const currentQuestion = (): AskedQuestion | null => queue[0] ?? null;

export const subscribeQuestions = listeners.subscribe;
