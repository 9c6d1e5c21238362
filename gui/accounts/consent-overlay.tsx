import {lazy, Suspense, useSyncExternalStore} from 'react';
import {currentQuestion, subscribeQuestions} from './account-questions';

const ConsentWindow = lazy(() => import('./consent-window'));
const numbers = new WeakMap<object, number>();
let count = 0;

/** Shows what projects ask about the account. */
export function ConsentOverlay() {
  const asked = useSyncExternalStore(subscribeQuestions, currentQuestion);
  if (!asked) return null;
  if (!numbers.has(asked)) numbers.set(asked, ++count);
  return (
    // A new question is a new window, in which nothing is chosen yet.
    <Suspense key={numbers.get(asked)}>
      <ConsentWindow {...asked} />
    </Suspense>
  );
}
