/*
 * Makes number fields open their editor as they would after a touch, by raising a flag on the
 * field around the original call.
 */
import type {Userscript} from '../../api';

const run: Userscript = async ({addon}) => {
  const {points, FieldNumber} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.fieldEditor.instead((goOn, field, event) => {
      const isNumber = field instanceof FieldNumber;
      if (isNumber) Object.assign(field, {useTouchInteraction_: true});
      goOn(field, event);
      // Lowered again once the editor is open, so that the flag covers this one call.
      if (isNumber) Object.assign(field, {useTouchInteraction_: false});
    })
  );
};

export const resources = {'userscript.js': run};
