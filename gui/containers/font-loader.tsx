/*
 * Starts loading the built-in fonts once the wrapped editor is mounted and marks them as loaded in
 * the store; the editor renders without waiting.
 */
import {useEffect} from 'react';
import {loadFonts} from '../lib/builtin-fonts';
import {useAppDispatch} from '../reducers/app-state';
import {setFontsLoaded} from '../reducers/editor/fonts-loaded';
import type {EditorWrapper} from './editor-props';

export const FontLoaderHOC: EditorWrapper = Inner => function FontLoader(props) {
  const dispatch = useAppDispatch();
  useEffect(() => {
    loadFonts().then(() => dispatch(setFontsLoaded()));
  }, [dispatch]);
  return <Inner {...props} />;
};
