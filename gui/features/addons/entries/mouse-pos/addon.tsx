/*
 * Shows the mouse position in whole stage units beside the stop button.
 */
import {useVm} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import {useEachFrame} from '../../use-each-frame';
import style from './style.css?inline';

function Position() {
  const {mouse} = useVm().runtime.ioDevices;
  // Halves go up, and there is no negative zero.
  const whole = (value: number): number => Math.round(value) + 0;
  // The fields are read inside the callback, so each call sees current values; 2.5 and -0.4 give
  // "3, 0".
  const text = useEachFrame(() => `${whole(mouse._scratchX)}, ${whole(mouse._scratchY)}`);
  return <span className="pos-container-container read-out">{text}</span>;
}

const run: Userscript = ({addon}) => addon.tab.show(Position, {slot: 'after-stop-button', order: 1});

export const resources = {'userscript.js': run, 'style.css': style};
