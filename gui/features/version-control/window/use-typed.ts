import {useSyncExternalStore} from 'react';
import {useGit} from './use-git';

/** As `useState`, but the text is still there after a look at another page. */
export function useTyped(name: string, initial = ''): [text: string, setText: (text: string) => void] {
  const {typed} = useGit();
  const text = useSyncExternalStore(typed.subscribe, () => typed.get(name) ?? initial);
  return [text, next => typed.set(name, next)];
}
