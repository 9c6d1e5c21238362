import {listPoints, renewLists, showInLists} from '../../../../panes/asset-list/list-points';
import type {Userscript} from '../../api';

/** Places among the four entries above the round button, counted from the end. Without one it opens the library. */
const places: Record<string, number | undefined> = {upload: -4, surprise: -3, paint: -2, record: -2};

const run: Userscript = ({addon}) => {
  addon.settings.follow(renewLists);
  addon.self.whileOn(() =>
    showInLists(
      listPoints.addMenu.instead((goOn, kind, buttons) => {
        const wanted = buttons.at(places[addon.settings.get(kind)] ?? 0)!;
        return goOn(kind, [wanted, ...buttons.slice(1)]);
      })
    )
  );
};

export const resources = {'userscript.js': run};
