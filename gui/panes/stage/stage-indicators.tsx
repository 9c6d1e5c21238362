/*
 * Shows the run controls together with marks for turbo mode, an unusual frame rate and
 * interpolation. StageIndicators reads the state from the store and hands it down as props, so a
 * change there renders the controls and the marks together. Only the frame rate mark looks up
 * something more, namely whether an addon is enabled.
 */
import {Zap} from 'lucide-react';
import {FormattedMessage, useIntl} from 'react-intl';
import type {VM} from '../../../vm/virtual-machine';
import {useAddonEnabled} from '../../base/addon-settings/use-addon-enabled';
import {useAppSelector} from '../../base/reducers/app-state';
import {Controls} from './controls';
import styles from './stage-indicators.module.css';

const STANDARD_FRAMERATE = 30;

/** The project's controls, and what is unusual about how it runs. */
export function StageIndicators({vm, isSmall = false}: {vm: VM; isSmall?: boolean}) {
  const {started, running, turbo} = useAppSelector(state => state.scratchGui.vmStatus);
  const framerate = useAppSelector(state => state.scratchGui.zp.framerate);
  const interpolation = useAppSelector(state => state.scratchGui.zp.interpolation);
  return (
    <>
      <Controls vm={vm} isStarted={started} projectRunning={running} turbo={turbo} />
      {turbo && <TurboModeIndicator isSmall={isSmall} />}
      <FramerateIndicator framerate={framerate} interpolation={interpolation} />
    </>
  );
}

/**
 * The small form drops the word and keeps the icon; the title on the span still names it under the
 * pointer.
 */
function TurboModeIndicator({isSmall}: {isSmall: boolean}) {
  const label = useIntl().formatMessage({id: 'gui.turboMode.active', defaultMessage: 'Turbo Mode'});
  return (
    <span className={styles.indicator} title={label}>
      <Zap size={16} fill="currentColor" />
      {!isSmall && <span className="is-word">{label}</span>}
    </span>
  );
}

/**
 * A rate of 60 reads "60 FPS", while 30 and 0 show nothing, and neither does any rate while the
 * show-fps addon is enabled. The mark for interpolation depends on none of these tests.
 */
function FramerateIndicator({framerate, interpolation}: {framerate: number; interpolation: boolean}) {
  // The measured rate says both.
  const isMeasured = useAddonEnabled('show-fps');
  return (
    <>
      {framerate !== STANDARD_FRAMERATE && framerate !== 0 && !isMeasured && (
        <span className={`read-out ${styles.indicator}`}>
          <FormattedMessage id="zp.fps" defaultMessage="{framerate} FPS" values={{framerate}} />
        </span>
      )}
      {interpolation && (
        <span className={`is-word ${styles.indicator}`}>
          <FormattedMessage id="zp.interpolationEnabled" defaultMessage="Interpolation" />
        </span>
      )}
    </>
  );
}
