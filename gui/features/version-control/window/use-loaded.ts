import {useEffect, useState} from 'react';
import {useGit} from './use-git';

/**
 * What `load` finds; null while it is on its way for another `key`. What comes too late is dropped. With an equal key it
 * is loaded anew when `version` changes, and the former stays until then.
 */
export function useLoaded<T>(key: string | null, load: (key: string) => Promise<T>, version?: unknown): T | null {
  const {fail} = useGit();
  const [found, setFound] = useState<{key: string; value: T} | null>(null);
  useEffect(() => {
    if (key === null) return undefined;
    let isWanted = true;
    load(key).then(
      value => isWanted && setFound({key, value}),
      error => isWanted && fail(String(error.message ?? error))
    );
    return () => {
      isWanted = false;
    };
  }, [key, load, version, fail]);
  return found?.key === key ? found.value : null;
}
