import {useEffect} from 'react';
import {useStore} from 'react-redux';
import {useLatest} from '../../../ui/hooks/use-latest';
import {whenShowing} from '../../opening-and-saving/load-project';
import type {AppState} from '../../base/reducers/app-state';

const LONGEST_WAIT = 4000;

/** Prepares what users may soon need, in an idle moment after a project is shown: the project comes first. */
export function usePreparation(prepare: () => void): void {
  const store = useStore<AppState>();
  const latest = useLatest(prepare);
  useEffect(() => {
    let isWanted = true;
    let handle = 0;
    void whenShowing(store)
      .catch(() => {})
      .then(() => {
        if (isWanted) handle = requestIdleCallback(() => latest.current(), {timeout: LONGEST_WAIT});
      });
    return () => {
      isWanted = false;
      cancelIdleCallback(handle);
    };
  }, [store, latest]);
}
