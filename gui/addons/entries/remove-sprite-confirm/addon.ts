/*
 * Asks before a sprite is deleted by the user. The deletion is first held back while `ask` shows
 * the dialog; after a yes, `ask` calls `vm.deleteSprite` again, and `agreed` lets this second call
 * through. What it returns for undoing goes to the store, since the first caller has long gone on
 * with null.
 */
import {pageText} from '../../../../ui/locales/page-text';
import {confirmDeletion} from '../../../dialogs/simple-dialogs';
import {finishEdits} from '../../../lib/finish-edits';
import {setRestorableDeletion} from '../../../reducers/editor/restore-deletion';
import type {Userscript} from '../../api';

const title = {id: 'shortcut.deleteSprite', defaultMessage: 'Delete Sprite'};

const run: Userscript = ({addon, msg}) => {
  const {
    redux,
    traps: {vm}
  } = addon.tab;
  let agreed: string | null = null;
  const ask = async (id: string): Promise<void> => {
    const sprite = vm.runtime.getTargetById(id);
    if (!sprite) return;
    // Compares the object and not just the id: the sprite may go, or another may take its id,
    // while the dialog is open.
    const isThere = (): boolean => vm.runtime.getTargetById(id) === sprite;
    if (!(await confirmDeletion(pageText(title), msg('confirm', {name: sprite.getName()}), isThere))) return;
    await finishEdits(vm);
    // Finishing the edits takes time as well, so the sprite is looked up once more.
    if (!isThere()) return;
    // Set only around the call, with no await between, so that no other deletion can pass on this
    // answer.
    agreed = id;
    const restoreFun = vm.deleteSprite(id);
    agreed = null;
    if (restoreFun) redux.dispatch(setRestorableDeletion({restoreFun, deletedItem: 'Sprite'}));
  };
  addon.self.whileOn(() =>
    vm.points.deleteSprite.instead((goOn, id) => {
      // What others delete in a project that is shared is deleted already.
      if (vm.changeSource !== 'user' || agreed === id) return goOn(id);
      // Whoever wants to delete it does not wait for the answer.
      void ask(id);
      return null;
    })
  );
};

export const resources = {'userscript.js': run};
