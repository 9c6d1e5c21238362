/*
 * Wraps the editor and, in full-screen or embedded mode, dispatches the window's inner width and
 * height on each resize event.
 */
import {useEffect} from 'react';
import {useAppDispatch, useAppSelector} from '../reducers/app-state';
import {setDimensions} from '../reducers/zp';
import type {EditorWrapper} from './editor-props';

/** While the stage fills the window, the store follows the window's size. */
export const FullScreenResizeHOC: EditorWrapper = Inner => function FullScreenResize(props) {
  const dispatch = useAppDispatch();
  const isFullScreen = useAppSelector(({scratchGui: {mode}}) => mode.isFullScreen || mode.isEmbedded);
  useEffect(() => {
    // Outside these modes there is no listener. A change of mode runs the clean-up first, so
    // listeners do not pile up.
    if (!isFullScreen) return undefined;
    const report = (): unknown => dispatch(setDimensions([innerWidth, innerHeight]));
    window.addEventListener('resize', report);
    return () => window.removeEventListener('resize', report);
  }, [isFullScreen, dispatch]);
  return <Inner {...props} />;
};
