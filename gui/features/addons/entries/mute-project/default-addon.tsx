/*
 * Mutes or unmutes the project on a Ctrl or Cmd click on the green flag, and shows a button to
 * unmute while it is silent.
 */
import {VolumeX} from 'lucide-react';
import {IconButton} from '../../../../../ui/controls/icon-button';
import type {Userscript} from '../../api';
import {shareVolume, toggleMuted, useVolume} from '../../project-volume';
import {useAddonEnabled} from '../../../../base/addon-settings/use-addon-enabled';

const FLAG = '[class*="green-flag_green-flag_"]';

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  addon.self.whileOn(() => {
    const click = (event: MouseEvent): void => {
      // Caught in the capture phase and stopped there, such a click never reaches the flag, so it
      // doesn't start the project.
      if (!(event.ctrlKey || event.metaKey) || !(event.target as Element).closest(FLAG)) return;
      event.stopPropagation();
      toggleMuted(vm);
    };
    const end = shareVolume(vm);
    document.addEventListener('click', click, true);
    return () => {
      document.removeEventListener('click', click, true);
      end();
    };
  });
  addon.tab.show(
    function Muted() {
      // Both hooks run on each render, before anything is decided, as React requires.
      const {isMuted} = useVolume();
      // The slider's button says the same.
      const isSaid = useAddonEnabled('vol-slider');
      return (
        isMuted &&
        !isSaid && <IconButton icon={VolumeX} title={msg('unmute')} size={20} onClick={() => toggleMuted(vm)} />
      );
    },
    {slot: 'after-stop-button', order: 4, isEverywhere: true}
  );
};

export const resources = {'userscript.js': run};
