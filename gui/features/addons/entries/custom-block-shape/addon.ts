/*
 * Redraws the blocks with the padding, corners and notches chosen in the settings.
 */
import type {BlockShape} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const {getBlockly, getWorkspace} = addon.tab.traps;
  const library = await getBlockly();
  // Settings are in percent, the shape in shares: 70 becomes 0.7.
  const share = (setting: string): number => addon.settings.get(setting) / 100;
  const draw = (changes: Partial<BlockShape>): void => library.changeShape(getWorkspace(), changes);
  addon.settings.follow(() =>
    draw({padding: share('paddingSize'), corners: share('cornerSize'), notch: share('notchSize')})
  );
  // Nothing to do on switching on; switching off restores the regular shape.
  addon.self.whileOn(() => () => draw({padding: 1, corners: 1, notch: 1}));
};

export const resources = {'userscript.js': run};
