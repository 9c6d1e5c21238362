import {useEffect, useLayoutEffect, useMemo, useState} from 'react';
import {useIntl} from 'react-intl';
import type {MonitorStateMap} from '../../../project/monitor-state-map';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {resetMonitorLayout} from '../../base/reducers/monitor-layout';
import {ErrorBoundaryHOC} from '../../opening-and-saving/error-boundary';
import {stageScaleTransform, type StageDimensions} from '../stage/stage-dimensions';
import {opcodeLabels} from '../../../player/monitors/labels';
import {Monitor} from './monitor';
import styles from '../../../player/monitors/monitor-list.module.css';

/** How many are drawn without a pause: thousands at once would hold the window for seconds. */
const BATCH = 500;

interface MonitorsProps {
  draggable: boolean;
  stageSize: StageDimensions;
}

/** The values that the project shows over its stage. */
export const Monitors = ErrorBoundaryHOC('Monitors')((props: MonitorsProps) => {
  const custom = useAppSelector(state => state.scratchGui.customStageSize);
  const intl = useIntl();
  useMemo(() => opcodeLabels.setTranslatorFunction(message => intl.formatMessage(message)), [intl]);
  const vm = useVm();
  const monitors = useAppSelector(state => state.scratchGui.monitors);
  // In another project, and on a stage of another size, every monitor finds its place anew.
  const scene = `${vm.lastLoad.number} ${custom.width} ${custom.height}`;
  const [first] = useState(scene);
  return <MonitorList key={scene} isNewScene={scene !== first} monitors={monitors} {...props} />;
});

interface MonitorListProps extends MonitorsProps {
  monitors: MonitorStateMap;
  isNewScene: boolean;
}

function MonitorList({monitors, draggable, stageSize, isNewScene}: MonitorListProps) {
  const {width, height, widthDefault, heightDefault} = stageSize;
  const visible = [...monitors.values().filter(record => record.visible)];
  const [drawn, setDrawn] = useState(BATCH);
  const isWaiting = visible.length > drawn;
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setDrawn(drawn + BATCH));
    return () => clearTimeout(timer);
  }, [isWaiting, drawn]);
  return (
    <div className={`monitor-overlay ${styles['monitor-list']}`} style={{width, height}}>
      {isNewScene && <LayoutReset />}
      <div
        className={styles['monitor-list-scaler']}
        style={{width: widthDefault, height: heightDefault, ...stageScaleTransform(stageSize)}}
      >
        {visible.slice(0, drawn).map(record => (
          // The runtime changes its records in place: what they hold now decides whether a monitor is drawn again.
          <Monitor
            key={record.id}
            id={record.id!}
            draggable={draggable}
            opcode={record.opcode!}
            params={record.params}
            mode={record.mode}
            spriteName={record.spriteName}
            targetId={record.targetId}
            value={record.value}
            listChanges={record.mode === 'list' ? record.valueChanges : 0}
            x={record.x}
            y={record.y}
            width={record.width}
            height={record.height}
            isDiscrete={record.isDiscrete}
            min={record.sliderMin}
            max={record.sliderMax}
          />
        ))}
      </div>
    </div>
  );
}

/** Stands before the monitors, so that it forgets the old places before they take new ones. */
function LayoutReset() {
  const dispatch = useAppDispatch();
  useLayoutEffect(() => {
    dispatch(resetMonitorLayout());
  }, [dispatch]);
  return null;
}
