/*
 * Builds a block theme from the settings and makes it the editor's current one; when the addon
 * ends, the detected theme returns.
 */
import {CUSTOM_BLOCK_THEME, setCustomBlockTheme} from '../../../../../ui/themes/block-themes';
import {detectTheme} from '../../../../../ui/themes/detect-theme';
import {setTheme} from '../../../../base/reducers/editor/theme';
import type {Userscript} from '../../api';
import {blockLook} from './block-look';
import style from './theme3.css?inline';

const run: Userscript = ({addon}) => {
  const {redux} = addon.tab;
  addon.settings.follow(() => {
    // The custom theme is filled first, so that whatever the dispatch redraws finds the new
    // colours.
    setCustomBlockTheme(blockLook(addon.settings.get));
    redux.dispatch(setTheme(redux.state.scratchGui.theme.theme.set('blocks', CUSTOM_BLOCK_THEME)));
  });
  // The user's own choice is stored all the time.
  addon.self.whileOn(() => () => redux.dispatch(setTheme(detectTheme())));
};

export const resources = {'theme3.js': run, 'theme3.css': style};
