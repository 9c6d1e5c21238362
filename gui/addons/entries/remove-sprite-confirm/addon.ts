import type {Userscript} from '../../api';

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  addon.self.whileOn(() =>
    vm.points.deleteSprite.instead((goOn, id) => {
      // What others delete in a project that is shared is deleted already.
      const isAsked = vm.changeSource === 'user';
      const name = vm.runtime.getTargetById(id)?.getName();
      return isAsked && !confirm(msg('confirm', {name})) ? null : goOn(id);
    })
  );
};

export const resources = {'userscript.js': run};
