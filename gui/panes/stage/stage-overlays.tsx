/*
 * Supplies two layers that lie over the stage: a button that starts a waiting project, and a mark
 * for the microphone. The button drives the VM and then informs the store, while the mark is drawn
 * from the dimensions it receives.
 */
import {Mic} from 'lucide-react';
import {useIntl} from 'react-intl';
import {useAppDispatch, useVm} from '../../base/reducers/app-state';
import {setStartedState} from '../../base/reducers/editor/vm-status';
import {GreenFlagIcon} from './run-icons';
import {stageScaleTransform, type StageDimensions} from './stage-dimensions';
import styles from './stage.module.css';

/** Over a player whose project has not started yet. */
export function GreenFlagOverlay() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const label = useIntl().formatMessage({id: 'gui.controls.go', defaultMessage: 'Go'});
  const start = (): void => {
    // The store learns of the start last, so a call that throws here does not leave the project
    // marked as started.
    vm.start();
    vm.greenFlag();
    dispatch(setStartedState(true));
  };
  return (
    <button type="button" className={styles['green-flag-overlay-wrapper']} aria-label={label} onClick={start}>
      <span className={styles['green-flag-overlay']}>
        <GreenFlagIcon size={48} />
      </span>
    </button>
  );
}

/** The microphone listens. */
export function MicIndicator({stage}: {stage: StageDimensions}) {
  const label = useIntl().formatMessage({id: 'gui.micIndicator.label', defaultMessage: 'The microphone is on'});
  // The layer is laid out in the project's units and then scaled: 480 units shown at 960 pixels
  // double the icon as well.
  return (
    <div
      className={styles['mic-layer']}
      style={{width: stage.widthDefault, height: stage.heightDefault, ...stageScaleTransform(stage)}}
    >
      <span className={styles.mic} title={label}>
        <Mic size={20} aria-label={label} />
      </span>
    </div>
  );
}
