/*
 * Puts two entries at the head of the menu of a costume or sound, moving it to either end of its
 * list.
 */
import {ArrowDownToLine, ArrowUpToLine} from 'lucide-react';
import {listPoints} from '../../../../panes/asset-list/list-points';
import type {Userscript} from '../../api';

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  addon.self.whileOn(() =>
    listPoints.tileMenu.instead((goOn, kind, index) => {
      const target = vm.editingTarget;
      if (kind === 'sprite' || !target) return goOn(kind, index);
      // Of three items, the first gets only 'bottom', the middle one both, the last only 'top'. A
      // single item has index 0 and last 0, so it gets neither.
      const last = (kind === 'costume' ? target.getCostumes() : target.getSounds()).length - 1;
      const move = (to: number): unknown =>
        kind === 'costume' ? vm.reorderCostume(target.id, index, to) : vm.reorderSound(target.id, index, to);
      return [
        ...(index > 0 ? [{label: msg('top'), icon: ArrowUpToLine, run: () => move(0)}] : []),
        ...(index < last ? [{label: msg('bottom'), icon: ArrowDownToLine, run: () => move(last)}] : []),
        ...goOn(kind, index)
      ];
    })
  );
};

export const resources = {'userscript.js': run};
