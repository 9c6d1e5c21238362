import {useEffect} from 'react';
import {loadFonts} from './builtin-fonts';
import {useAppDispatch} from '../../base/reducers/app-state';
import {setFontsLoaded} from '../../base/reducers/editor/fonts-loaded';

/** Tells the store when the fonts of the editor can be used. */
export function useBuiltinFonts(): void {
  const dispatch = useAppDispatch();
  useEffect(() => {
    // Costumes with text wait for their fonts themselves; everything else comes before them.
    const handle = requestIdleCallback(() => loadFonts().then(() => dispatch(setFontsLoaded())), {timeout: 4000});
    return () => cancelIdleCallback(handle);
  }, [dispatch]);
}
