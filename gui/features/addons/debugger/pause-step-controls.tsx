/*
 * Renders the pause and step buttons for a project and binds Alt+X to the same pause. The engine
 * alone holds the paused state: clicks and keys go to it, and its change notice brings the new
 * state back into the rendering. Each button has its own setting, and the step button also needs
 * the project to be paused.
 */
import {Pause, Play, StepForward} from 'lucide-react';
import {useEffect, useSyncExternalStore} from 'react';
import {useIntl} from 'react-intl';
import {getDebuggerController} from './controller';
import {useSetting} from '../../../../ui/preferences/setting';
import {debuggerSettings} from './settings';
import type {VM} from '../../../../vm/virtual-machine';

/** Freezes the project, and lets it go on, also by single frames. */
export function PauseStepControls({vm}: {vm: VM}) {
  const {engine} = getDebuggerController(vm);
  const intl = useIntl();
  const paused = useSyncExternalStore(engine.onPauseChanged, engine.isPaused);
  const showPauseButton = useSetting(debuggerSettings.stage_pause_button);
  const showStepButton = useSetting(debuggerSettings.stage_step_button);

  // Turning the pause button off also takes the shortcut away, as the cleanup removes the
  // listener.
  useEffect(() => {
    if (!showPauseButton) return undefined;
    const press = (event: KeyboardEvent): void => {
      // With Option held, macOS reports another character than x, so the key code is compared as
      // well.
      if (!event.altKey || (event.key.toLowerCase() !== 'x' && event.keyCode !== 88)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      // Asks the engine at the moment of the press, so the listener need not be bound anew for
      // each pause.
      engine.setPaused(!engine.isPaused());
    };
    // Capturing lets it act before handlers further down in the page, and stopImmediatePropagation
    // then keeps the press from them. The removal must pass the same true to find this listener.
    document.addEventListener('keydown', press, true);
    return () => document.removeEventListener('keydown', press, true);
  }, [engine, showPauseButton]);

  const toggle = paused
    ? intl.formatMessage({id: 'debugger/play', defaultMessage: 'Play'})
    : intl.formatMessage({id: 'debugger/pause', defaultMessage: 'Pause'});
  const stepOne = intl.formatMessage({id: 'debugger/step-one-frame', defaultMessage: 'Step one frame'});
  const Icon = paused ? Play : Pause;
  return (
    <>
      {showPauseButton && (
        <button
          type="button"
          className="icon-button pause-btn"
          title={toggle}
          aria-label={toggle}
          onClick={event => {
            engine.setPaused(!paused);
            // As the green flag does, it leaves the keys to a project that goes on.
            if (paused) event.currentTarget.blur();
          }}
        >
          <Icon size={20} fill="currentColor" strokeWidth={1} />
        </button>
      )}
      {paused && showStepButton && (
        <button
          type="button"
          className="icon-button"
          title={stepOne}
          aria-label={stepOne}
          onClick={() => engine.stepFrame()}
        >
          <StepForward size={20} fill="currentColor" strokeWidth={1} />
        </button>
      )}
    </>
  );
}
