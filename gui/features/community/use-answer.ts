import {useEffect, useState} from 'react';

interface Answer<T> {
  answer: T | null;
  /** The last answer, if there was one, is still there. */
  hasFailed: boolean;
}

/** What the service answers. Another `ask` or number asks it again, and only the newest answer counts. */
export function useAnswer<T>(ask: () => Promise<T>, number: number): Answer<T> {
  const [state, setState] = useState<Answer<T>>({answer: null, hasFailed: false});
  useEffect(() => {
    let isWanted = true;
    ask().then(
      answer => isWanted && setState({answer, hasFailed: false}),
      () => isWanted && setState(({answer}) => ({answer, hasFailed: true}))
    );
    return () => {
      isWanted = false;
    };
  }, [ask, number]);
  return state;
}
