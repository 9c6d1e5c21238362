import {useEffect, useRef} from 'react';
import {CUSTOM_BLOCK_THEME} from '../../../ui/themes/block-themes';
import {applyTheme, detectTheme, onDetectedThemeChange, persistTheme} from '../../../ui/themes/detect-theme';
import type {Theme} from '../../../ui/themes/theme';
import {watchPreviews} from '../../../ui/themes/theme-preview';
import {useChange} from '../../../ui/hooks/use-change';
import {useLatest} from '../../../ui/hooks/use-latest';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';

/** Shows and stores the theme that the user chooses here, and follows the system and the application's other pages. */
export function useSystemTheme(): void {
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const latest = useLatest(theme);
  const followed = useRef<Theme | null>(null);
  const dispatch = useAppDispatch();
  useChange(theme, newTheme => (newTheme === followed.current ? applyTheme(newTheme) : persistTheme(newTheme)));
  useEffect(() => {
    const follow = (): void => {
      const detected = detectTheme();
      const keepsBlocks = latest.current.blocks === CUSTOM_BLOCK_THEME;
      followed.current = keepsBlocks ? detected.set('blocks', CUSTOM_BLOCK_THEME) : detected;
      // Through the store, from which the blocks and the stage take their colours.
      dispatch(setTheme(followed.current));
    };
    const ends = [onDetectedThemeChange(follow), watchPreviews(follow)];
    return () => {
      for (const end of ends) end();
    };
  }, [latest, dispatch]);
}
