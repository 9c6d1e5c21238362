/*
 * Puts autosave into the File menu as a command that pauses and resumes the countdown, and starts
 * autosave with the editor. Icon and remaining time subscribe to the shared countdown, so they
 * change while the menu is open.
 */
import {Pause, Play, type LucideIcon} from 'lucide-react';
import {forwardRef, useSyncExternalStore} from 'react';
import {defineMessages} from 'react-intl';
import {getMenuBarSetting} from '../../../ui/preferences/menu-bar-settings';
import type {Feature} from '../../base/feature';
import {countdown, startAutosave} from './autosave';
import {formatTimeRemaining} from './countdown';

const messages = defineMessages({
  pause: {id: 'zp.menuBar.pauseAutosave', defaultMessage: 'Pause autosave'},
  resume: {id: 'zp.menuBar.resumeAutosave', defaultMessage: 'Resume autosave'}
});

/**
 * The snapshot is a plain boolean, so React renders again only when it flips, not at each tick.
 */
const useIsPaused = (): boolean => useSyncExternalStore(countdown.subscribe, () => countdown.isPaused);

/**
 * A component rather than a fixed icon, because the picture depends on the current state.
 */
const PauseIcon: LucideIcon = forwardRef((props, ref) => {
  const Icon = useIsPaused() ? Play : Pause;
  return <Icon ref={ref} {...props} />;
});
PauseIcon.displayName = 'PauseIcon';

function TimeLeft() {
  const time = formatTimeRemaining(useSyncExternalStore(countdown.subscribe, () => countdown.secondsLeft));
  return time && <span style={{opacity: useIsPaused() ? 0.5 : 0.7}}> ({time})</span>;
}

export const autosave: Feature = {
  commands: [
    {
      id: 'pauseAutosave',
      menu: ['file', 8, 1],
      icon: PauseIcon,
      keepsMenu: true,
      menuNote: TimeLeft,
      // A function, so the wording is chosen when it is asked for.
      label: () => (countdown.isPaused ? messages.resume : messages.pause),
      isOffered: () => getMenuBarSetting('autosave_enabled'),
      run: () => countdown.togglePause()
    }
  ],
  start: startAutosave
};
