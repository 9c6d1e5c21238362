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
const listeners = new Set<() => void>();

function setQueue(questions: readonly AskedQuestion[]): void {
  queue = questions;
  for (const listener of listeners) listener();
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

export function subscribeQuestions(listener: () => void): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}
