/*
 * Puts a mute button and a slider after the stop button and ties both to the project's volume.
 * While the addon is on, the volume is shared and starts at the default from the settings. The
 * control reads the shared state through a hook and writes it back through the same module, so it
 * keeps no state of its own.
 */
import {Volume1, Volume2, VolumeX} from 'lucide-react';
import {IconButton} from '../../../../../ui/controls/icon-button';
import type {Userscript} from '../../api';
import {setVolume, shareVolume, toggleMuted, useVolume} from '../../project-volume';
import hover from './hover.css?inline';
import style from './userstyle.css?inline';

const run: Userscript = ({addon, msg}) => {
  const {vm} = addon.tab.traps;
  addon.self.whileOn(() => {
    const end = shareVolume(vm);
    // Settings count in percent and levels from 0 to 1, so a default of 70 becomes 0.7.
    setVolume(vm, {level: addon.settings.get('defVol') / 100});
    return () => {
      // The level goes back to full before the sharing ends.
      setVolume(vm, {level: 1});
      end();
    };
  });
  addon.tab.show(VolumeControl, {slot: 'after-stop-button', order: 4, isEverywhere: true});

  function VolumeControl() {
    const {level, isMuted} = useVolume();
    // A level of 0 shows the silent icon too, but the button's title follows the mute state alone.
    const isSilent = isMuted || !level;
    return (
      <div className="kq-vol-slider">
        <IconButton
          icon={isSilent ? VolumeX : level < 0.5 ? Volume1 : Volume2}
          title={msg(isMuted ? 'unmute' : 'mute')}
          size={20}
          onClick={() => toggleMuted(vm)}
        />
        <div className="kq-vol-slider-inner">
          <input
            type="range"
            className="kq-vol-slider-input"
            aria-label={msg('volume')}
            value={isMuted ? 0 : Math.round(level * 100)}
            onChange={event => setVolume(vm, {level: event.target.valueAsNumber / 100, isMuted: false})}
          />
        </div>
      </div>
    );
  }
};

export const resources = {'userscript.js': run, 'userstyle.css': style, 'hover.css': hover};
