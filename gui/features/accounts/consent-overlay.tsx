import {useSyncExternalStore} from 'react';
import {lazyComponent} from '../../../ui/controls/lazy-component';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import {currentQuestion, subscribeQuestions} from './account-questions';

const ConsentWindow = lazyComponent(() => import('./consent-window'));

/** Shows what projects ask about the account. */
export function ConsentOverlay() {
  const asked = useSyncExternalStore(subscribeQuestions, currentQuestion);
  if (!asked) return null;
  const refuse = (error: unknown): void => {
    tellNotLoaded(error);
    asked.answer('no');
  };
  // A new question is a new window, in which nothing is chosen yet.
  return <ConsentWindow key={asked.id} {...asked} onNotLoaded={refuse} />;
}
