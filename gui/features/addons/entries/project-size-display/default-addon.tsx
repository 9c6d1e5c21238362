/*
 * Shows the number of blocks and the size of the project beside the sprite selector. followSizes
 * reports measurements into the component's state, and the totals are added up from them at each
 * render.
 */
import {useEffect, useState} from 'react';
import {useAppSelector, useVm} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {followSizes, type Measured} from './measure';
import {sizeText} from './size-text';
import style from './userstyle.css?inline';

const run: Userscript = ({addon, msg}) =>
  addon.tab.show(
    function Sizes() {
      const vm = useVm();
      const [sizes, setSizes] = useState<ReadonlyMap<string, Measured> | null>(null);
      // What followSizes returns serves as the cleanup, on unmount or for another vm.
      useEffect(() => followSizes(vm, setSizes), [vm]);
      const selected = useAppSelector(state => state.scratchGui.targets.editingTarget);
      // Nothing is shown before the first measurement arrives.
      if (!sizes) return null;
      const sum = (name: keyof Measured): number => [...sizes.values()].reduce((total, one) => total + one[name], 0);
      // Undefined if the selected target has no measurement; that and zero bytes both show as a
      // dash.
      const own = sizes.get(selected ?? '')?.bytes;
      return (
        <div className="kq-project-size-display">
          <span className="kq-project-size-blocks">{`${msg('blocks-count')}: ${sum('blocks')}`}</span>
          <span className="kq-project-size-project" title={msg('explanation')}>
            {`${msg('project-size')}: ${own ? sizeText(own) : '-'}/${sizeText(sum('bytes'))}`}
          </span>
        </div>
      );
    },
    {slot: 'sprite-selector', order: 1}
  );

export const resources = {'userscript.js': run, 'userstyle.css': style};
