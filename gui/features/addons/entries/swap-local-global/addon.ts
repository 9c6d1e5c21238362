/*
 * Lets a variable or list change between one sprite and all sprites. A replacement for the scope
 * change asks refusalOf first and goes on only if nothing stands against it; otherwise an alert
 * names the reason. The context menu of data blocks gets an item that runs the same change.
 */
import type {CodeVariable, CodeWorkspace, VariableScope} from '../../../../../platform/block-editor';
import type {Userscript} from '../../api';
import {refusalOf} from './refusal';

const run: Userscript = async ({addon, msg}) => {
  const {vm, getBlockly, getWorkspace} = addon.tab.traps;
  const {points, Msg, dialog} = await getBlockly();

  /** Tells why not, or answers that it can be. */
  const isAllowed = (variable: CodeVariable, scope: VariableScope): boolean => {
    const refusal = refusalOf(vm, variable, scope);
    if (!refusal) return true;
    const names = refusal.targets.map(target => (target.isStage ? Msg.SENSING_OF_STAGE : target.getName()));
    dialog.alert(msg(refusal.key, {sprites: names.join(', '), sprite: names[0]}));
    return false;
  };
  addon.self.whileOn(() =>
    points.scopeChange.instead((goOn, workspace, id, scope) => {
      // An id that is no longer known ends here without a change.
      const variable = getWorkspace().getVariableById(id);
      if (variable && isAllowed(variable, scope)) goOn(workspace, id, scope);
    })
  );

  addon.tab.createBlockContextMenu(
    (items, block) => {
      const workspace: CodeWorkspace = getWorkspace();
      const variable = block!.getCategory()?.startsWith('data')
        ? workspace.getVariableById(block!.getVars()[0] ?? '')
        : null;
      // Blocks outside the data categories, and those without a known variable, keep their menu as
      // it was.
      if (!variable) return items;
      const {name, isLocal, isCloud} = variable;
      const renamed: Record<string, string> = {
        [Msg.RENAME_VARIABLE]: msg('edit-variable-option'),
        [Msg.RENAME_LIST]: msg('edit-list-option')
      };
      // Only the scope is turned round. A cloud variable keeps isCloud, so making it local is
      // asked for as local and cloud at once, which refusalOf turns down.
      const callback = (): void =>
        points.scopeChange.run(workspace as never, variable.getId(), {name, isLocal: !isLocal, isCloud});
      return [
        ...items.map(item => ({...item, text: renamed[String(item.text)] ?? item.text})),
        {text: msg(isLocal ? 'to-global' : 'to-local'), enabled: true, separator: true, callback}
      ];
    },
    {blocks: true, flyout: true}
  );
};

export const resources = {'userscript.js': run};
