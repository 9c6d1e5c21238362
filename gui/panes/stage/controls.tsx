/*
 * Draws the green flag, the controls registered by features and the stop sign. Both buttons only
 * call the VM; whether they look active follows from `projectRunning`, which comes back from
 * outside.
 */
import {useIntl} from 'react-intl';
import {AddonSlot} from '../../../ui/controls/addon-slot';
import {classes} from '../../../ui/styles/classes';
import type {VM} from '../../../vm/virtual-machine';
import {furtherControls} from './further-controls';
import {GreenFlagIcon, StopIcon} from './run-icons';
import controlsStyles from './controls.module.css';
import flagStyles from './green-flag.module.css';
import stopStyles from './stop-all.module.css';

interface ControlsProps {
  vm: VM;
  isStarted: boolean;
  projectRunning: boolean;
  turbo: boolean;
}

/** What runs, pauses and stops the project. */
export function Controls({vm, isStarted, projectRunning, turbo}: ControlsProps) {
  const intl = useIntl();
  const go = intl.formatMessage({id: 'gui.controls.go', defaultMessage: 'Go'});
  const stop = intl.formatMessage({id: 'gui.controls.stop', defaultMessage: 'Stop'});
  return (
    <div className={controlsStyles['controls-container']}>
      <button
        type="button"
        className={classes('icon-button', flagStyles['green-flag'], projectRunning && flagStyles['is-active'])}
        title={go}
        aria-label={go}
        onClick={event => {
          // A click with Shift toggles turbo mode and returns early: it neither starts the project
          // nor gives up the focus.
          if (event.shiftKey) {
            vm.setTurboMode(!turbo);
            return;
          }
          // The VM has to be started before the flag can set scripts going, and once is enough.
          // The flag itself is not held back by `projectRunning`, so it can be pressed again in a
          // running project.
          if (!isStarted) vm.start();
          vm.greenFlag();
          // A game takes the keys that no button has.
          event.currentTarget.blur();
        }}
      >
        <GreenFlagIcon />
      </button>
      {furtherControls.map((Further, i) => (
        <Further key={i} vm={vm} />
      ))}
      <button
        type="button"
        className={classes('icon-button', stopStyles['stop-all'], !projectRunning && stopStyles['is-idle'])}
        title={stop}
        aria-label={stop}
        onClick={() => vm.stopAll()}
      >
        <StopIcon />
      </button>
      <AddonSlot name="after-stop-button" />
    </div>
  );
}
