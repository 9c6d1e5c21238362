/*
 * Shows the number of clones beside the stage controls while the project runs. The count is read
 * from the runtime on each frame, and the app state and the settings decide where and how it
 * appears.
 */
import {Copy} from 'lucide-react';
import {useAppSelector, useVm} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {useEachFrame} from '../../use-each-frame';
import {useAddonSetting} from '../../use-addon-setting';
import style from './style.css?inline';

const run: Userscript = ({addon, msg}) =>
  addon.tab.show(
    function Clones() {
      const {runtime} = useVm();
      const isInPlayer = useAddonSetting(addon, 'projectpage');
      const isShort = useAddonSetting(addon, 'showicononly');
      // The selector ignores the state it is given; subscribing to the store is what makes the
      // mode be read again.
      const isEditor = useAppSelector(() => addon.tab.editorMode === 'editor');
      const count = useEachFrame(() => runtime._cloneCounter);
      // No clones, no counter. Outside the editor it also needs the projectpage setting.
      if (!count || !(isEditor || isInPlayer)) return null;
      // Reaching the limit already counts as full, which marks the element for the style sheet.
      const isFull = count >= runtime.runtimeOptions.maxClones;
      return (
        <span className="clone-container-container read-out" data-count={isFull ? 'full' : ''}>
          <Copy size={14} className="clone-icon" />
          <span className="clone-count">{count}</span>
          {!isShort && <span className="is-word">{msg(count === 1 ? 'clone' : 'clones')}</span>}
        </span>
      );
    },
    {slot: 'after-stop-button', order: 2, isEverywhere: true}
  );

export const resources = {'userscript.js': run, 'style.css': style};
