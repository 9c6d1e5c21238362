import {pageText} from '../../../../../ui/locales/page-text';
import {deleteSprite} from '../../../../panes/sprites/delete-sprite';
import {confirmDeletion} from '../../../../base/dialogs/simple-dialogs';
import type {Userscript} from '../../api';

const title = {id: 'shortcut.deleteSprite', defaultMessage: 'Delete Sprite'};

const run: Userscript = ({addon, msg}) => {
  const {
    redux,
    traps: {vm}
  } = addon.tab;
  const agreed = new Set<string>();
  const ask = async (id: string): Promise<void> => {
    const sprite = vm.runtime.getTargetById(id);
    if (!sprite) return;
    const isThere = (): boolean => vm.runtime.getTargetById(id) === sprite;
    if (!(await confirmDeletion(pageText(title), msg('confirm', {name: sprite.getName()}), isThere))) return;
    agreed.add(id);
    await deleteSprite(vm, redux, id);
    agreed.delete(id);
  };
  addon.self.whileOn(() =>
    vm.points.deleteSprite.instead((goOn, id) => {
      // What others delete in a project that is shared is deleted already.
      if (vm.changeSource !== 'user' || agreed.has(id)) return goOn(id);
      // Whoever wants to delete it does not wait for the answer.
      void ask(id);
      return null;
    })
  );
};

export const resources = {'userscript.js': run};
