import {useEffect, useState} from 'react';
import {applyTheme, detectTheme, onDetectedThemeChange, persistTheme} from '../ui/themes/detect-theme';
import type {Theme} from '../ui/themes/theme';

/** Changes the theme that holds at this moment: another window may have chosen one since this page was drawn. */
export type ChangeTheme = (change: (theme: Theme) => Theme) => void;

/** The theme of all windows, and how to change it. */
export function useCurrentTheme(): [Theme, ChangeTheme] {
  const [theme, setTheme] = useState(detectTheme);
  useEffect(
    () =>
      onDetectedThemeChange(() => {
        const detected = detectTheme();
        applyTheme(detected);
        setTheme(detected);
      }),
    []
  );
  return [
    theme,
    change => {
      persistTheme(change(detectTheme()));
      setTheme(detectTheme());
    }
  ];
}
