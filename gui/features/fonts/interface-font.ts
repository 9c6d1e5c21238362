/*
 * Reads and changes the interface's font in the theme, and turns font families into inline styles.
 * A font is kept in one of two lists, google or system, and selecting one empties the other, so a
 * selection made here is the only one in force. Each selection is also noted in the history.
 */
import {useStore} from 'react-redux';
import {cssString} from '../../../common/css-string';
import {fontHistory, noteUse} from '../../../ui/themes/histories';
import {isWebFontAvailable, loadWebFont} from '../../../ui/themes/web-fonts';
import {useAppSelector, type AppState} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';

/** The one font of the interface; undefined while it is the usual one. */
export function useInterfaceFont() {
  const {google, system} = useAppSelector(state => state.scratchGui.theme.theme.fonts);
  const store = useStore<AppState>();
  const select = (fonts: {google?: string[]; system?: string[]}): void => {
    // Read when called and not when rendered: selectWebFont waits for a download first, and the
    // theme may have changed in the meantime.
    const {theme} = store.getState().scratchGui.theme;
    store.dispatch(setTheme(theme.set('fonts', {google: [], system: [], history: [], ...fonts})));
  };
  const selectSystemFont = (name: string): void => {
    select({system: [name]});
    noteUse(fontHistory, name);
  };
  /** Fails when the font cannot be loaded. */
  const selectWebFont = async (name: string): Promise<void> => {
    // Comes first, so a failed download leaves both theme and history as they were.
    await loadWebFont(name);
    select({google: [name]});
    noteUse(fontHistory, name);
  };
  return {
    selected: google[0] ?? (system[0] as string | undefined),
    reset: () => select({}),
    selectSystemFont,
    selectWebFont,
    // A name that is no web font, or whose download fails, is selected as a system font, so a
    // failed load does not reach the caller.
    async selectRecent(name: string): Promise<void> {
      if (await isWebFontAvailable(name)) await selectWebFont(name).catch(() => selectSystemFont(name));
      else selectSystemFont(name);
    }
  };
}

/** Text in a font of its own, whatever the theme's is. */
export const inFont = (family: string): React.CSSProperties =>
  ({'--theme-font': family, fontFamily: family}) as React.CSSProperties;

/**
 * For one family name, which is quoted as a whole. A list such as 'A, B' has to go to inFont, or
 * it would count as a single name.
 */
export const inNamedFont = (name: string): React.CSSProperties => inFont(cssString(name));
