/*
 * Moves the category menu above the palette and marks the categories that are not built in, so
 * that the style sheet can tell them apart.
 */
import type {Userscript} from '../../api';
import style from './style.css?inline';

const builtIn = new Set('motion looks sound events control sensing operators variables lists myBlocks'.split(' '));

const run: Userscript = ({addon}) =>
  addon.tab.whileCodeArea((workspace, {points}) => {
    const end = points.categoryRow.after((row, {json}) =>
      row.classList.toggle('kq-further-category', !builtIn.has(json.id))
    );
    workspace.getToolbox()!.setPalette({isBelow: true});
    // Rows made before the hook was set have no mark yet.
    addon.tab.renewPalette();
    return () => {
      end();
      workspace.getToolbox()!.setPalette({isBelow: false});
    };
  });

export const resources = {'userscript.js': run, 'style.css': style};
