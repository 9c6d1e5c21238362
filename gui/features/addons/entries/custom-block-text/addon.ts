/*
 * Redraws the blocks when the size or weight of their text changes.
 */
import type {Userscript} from '../../api';
import shadow from './shadow.css?inline';

const run: Userscript = async ({addon}) => {
  const {getBlockly, getWorkspace} = addon.tab.traps;
  const library = await getBlockly();
  // The size and weight last drawn, such as "1.5 true".
  let shown = '';
  const draw = (text: number, hasBoldText: boolean): void => {
    // The shadow alone needs no new drawing.
    if (shown !== (shown = `${text} ${hasBoldText}`)) library.changeShape(getWorkspace(), {text, hasBoldText});
  };
  addon.settings.follow(() => draw(addon.settings.get('size') / 100, addon.settings.get('bold')));
  // Going through draw also updates shown, so the chosen style counts as a change afterwards.
  addon.self.whileOn(() => () => draw(1, false));
};

export const resources = {'userscript.js': run, 'shadow.css': shadow};
