/*
 * Subscribes to the window's resize event while the mode is full screen or embedded, and passes
 * width and height on as one pair; leaving both states takes the listener off again.
 */
import {useEffect} from 'react';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setDimensions} from '../../base/reducers/zp';

/** While the stage fills the window, the store follows the window's size. */
export function useWindowSize(): void {
  const dispatch = useAppDispatch();
  const isFullScreen = useAppSelector(({scratchGui: {mode}}) => mode.isFullScreen || mode.isEmbedded);
  useEffect(() => {
    if (!isFullScreen) return undefined;
    const report = (): unknown => dispatch(setDimensions([innerWidth, innerHeight]));
    window.addEventListener('resize', report);
    return () => window.removeEventListener('resize', report);
  }, [isFullScreen, dispatch]);
}
