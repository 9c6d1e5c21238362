import type {Userscript} from '../../api';

/** The block editor asks for a new name when this is chosen. */
const RENAME = 'RENAME_VARIABLE_ID';

const run: Userscript = async ({addon, msg}) => {
  const {points} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.fieldMenu.instead((goOn, field, options) => {
      const all = goOn(field, options);
      // The last entry makes a new message.
      return field.name === 'BROADCAST_OPTION' && all.length > 1 ? [...all, [msg('rename'), RENAME]] : all;
    })
  );
};

export const resources = {'userscript.js': run};
