import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const {points} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.singleDrag.instead((goOn, event) =>
      // Other drags are begun by the editor for the user, with the whole script; with Alt the user takes a copy along.
      event?.isTrusted && !event.altKey
        ? (event.ctrlKey || event.metaKey) !== addon.settings.get('invertDrag')
        : goOn(event)
    )
  );
};

export const resources = {'userscript.js': run};
