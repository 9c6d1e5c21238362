import {lazy, Suspense, useSyncExternalStore} from 'react';
import {currentQuestion, subscribeQuestions} from './account-questions';

const ConsentWindow = lazy(() => import('./consent-window'));

/** Shows what projects ask about the account. */
export function ConsentOverlay() {
  const asked = useSyncExternalStore(subscribeQuestions, currentQuestion);
  if (!asked) return null;
  return (
    // A new question is a new window, in which nothing is chosen yet.
    <Suspense key={asked.id}>
      <ConsentWindow {...asked} />
    </Suspense>
  );
}
