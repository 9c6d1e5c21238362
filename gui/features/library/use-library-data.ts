import {useEffect, useState} from 'react';

/** The list at once when it has been loaded before, else null until it is there. */
export function useLibraryData<T>(load: () => T[] | Promise<T[]>): T[] | null {
  const [loaded] = useState(load);
  const [list, setList] = useState(Array.isArray(loaded) ? loaded : null);
  useEffect(() => {
    if (Array.isArray(loaded)) return undefined;
    let isWanted = true;
    loaded.then(
      arrived => {
        if (isWanted) setList(arrived);
      },
      () => {}
    );
    return () => {
      isWanted = false;
    };
  }, [loaded]);
  return list;
}
