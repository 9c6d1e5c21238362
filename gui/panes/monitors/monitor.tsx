/*
 * Joins one monitor's record to the view that draws it and to what the user can do with it. A
 * change of mode, slider range or visibility is not kept here: it runs as changeMonitor in the VM,
 * and the new setting arrives as a prop. The place comes from useMonitorPlace, which measures the
 * element in `frame`, the ref that the view is given too. Actions that do not fit the present mode
 * are passed as undefined.
 */
import {memo, useEffect, useRef, useState} from 'react';
import type {MonitorFields} from '../../../project/monitor-record';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {monitorLabel} from '../../../player/monitors/labels';
import {exportList} from '../../../player/monitors/list-files';
import {useListImport} from './list-import';
import {availableMonitorModes, displayValue} from '../../../player/monitors/monitor-value';
import {MonitorView} from './monitor-view';
import {SliderPrompt, type SliderRange} from './slider-prompt';
import {useMonitorPlace} from './use-monitor-place';

type Recorded = 'params' | 'mode' | 'spriteName' | 'targetId' | 'value' | 'x' | 'y' | 'width' | 'height' | 'isDiscrete';

export interface MonitorProps extends Pick<MonitorFields, Recorded> {
  id: string;
  opcode: string;
  /** Only draws the monitor anew: a list's value may be the same sequence with other items. */
  listChanges: number;
  draggable: boolean;
  min: number;
  max: number;
}

/** One value on the stage, and what the user can change about it. Every change goes to the runtime. */
export const Monitor = memo((props: MonitorProps) => {
  const {id, opcode, targetId, mode, value, min, max, isDiscrete, draggable} = props;
  const vm = useVm();
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const frame = useRef<HTMLDivElement>(null);
  const {place, move, keepRoom} = useMonitorPlace(id, frame, props);
  const [isPromptOpen, setIsPromptOpen] = useState(false);
  const importList = useListImport(vm, targetId, id);

  const {category, label} = monitorLabel(vm, props);
  // The state's value is not read: a fresh object differs from the last one, so React draws again
  // and monitorLabel above looks the label up anew once an extension has been added.
  const [, readLabel] = useState({});
  useEffect(() => {
    if (category === 'extension') return vm.runtime.listen('EXTENSION_ADDED', () => readLabel({}));
  }, [vm, category]);
  const modes = availableMonitorModes(opcode);
  const update = (change: Partial<MonitorFields>): void => vm.points.changeMonitor.run(id, change);
  const changeMode = (newMode: MonitorFields['mode']): void => {
    // Must come before the update, so that the mark is set when the new look's size is measured.
    // Choosing the present mode again leaves the size as it is, and the mark would then wait for
    // some later, unrelated change of size and push other monitors away.
    if (newMode !== mode) keepRoom();
    update({mode: newMode});
  };
  const setMode = (newMode: MonitorFields['mode']) => (): void => changeMode(newMode);
  const isList = mode === 'list';
  return (
    <>
      <MonitorView
        id={id}
        opcode={opcode}
        targetId={targetId}
        category={category}
        label={label}
        mode={mode}
        value={displayValue(value)}
        place={place}
        width={props.width}
        height={props.height}
        isDiscrete={isDiscrete}
        min={min}
        max={max}
        theme={theme}
        draggable={draggable}
        componentRef={frame}
        onMove={move}
        onNextMode={() => {
          // What is drawn may be a moment behind.
          const now = vm.runtime.getMonitorState().get(id)?.mode ?? mode;
          // Goes round: with three modes, index 1 leads to 2, and 2 leads to 3 % 3 = 0. A mode
          // that is not among them has index -1 and leads to the first.
          changeMode(modes[(modes.indexOf(now) + 1) % modes.length]);
        }}
        onSetModeToDefault={isList ? undefined : setMode('default')}
        onSetModeToLarge={isList ? undefined : setMode('large')}
        onSetModeToSlider={modes.includes('slider') ? setMode('slider') : undefined}
        onSliderPromptOpen={mode === 'slider' ? () => setIsPromptOpen(true) : undefined}
        onImport={isList ? importList : undefined}
        onExport={isList ? () => exportList(vm, targetId, id) : undefined}
        onHide={() => update({visible: false})}
      />
      {isPromptOpen && (
        <SliderPrompt
          minValue={min}
          maxValue={max}
          isDiscrete={isDiscrete}
          onCancel={() => setIsPromptOpen(false)}
          onOk={(range: SliderRange) => {
            setIsPromptOpen(false);
            update(range);
          }}
        />
      )}
    </>
  );
});
Monitor.displayName = 'Monitor';
