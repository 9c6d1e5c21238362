/*
 * Shows after the stop button how many steps the runtime makes in a second. useRate counts them
 * through a hook and turns the count into a rate about once a second; the component compares that
 * with the rate that is set and marks it when it is slow.
 */
import {useEffect, useState} from 'react';
import type {VM} from '../../../../../vm/virtual-machine';
import {useAppSelector, useVm} from '../../../../base/reducers/app-state';
import type {Userscript} from '../../api';
import style from './style.css?inline';

const STANDARD = 30;
/** Of the rate that is set; below this the project runs noticeably slower. */
const SLOW = 0.85;

const run: Userscript = ({addon, msg}) =>
  addon.tab.show(
    function Rate() {
      const rate = useRate(useVm());
      const framerate = useAppSelector(state => state.scratchGui.zp.framerate);
      if (rate === null) return null;
      // At a set rate of 60, a measured 50 is shown as "50 / 60 FPS" and is slow, being below 51.
      return (
        <span className="kq-fps read-out" title={msg('title')} data-is-slow={rate < framerate * SLOW}>
          {framerate === STANDARD || !framerate ? rate : `${rate} / ${framerate}`} FPS
        </span>
      );
    },
    {slot: 'after-stop-button', order: 3, isEverywhere: true}
  );

/** Frames of the last second, once one has gone by. */
function useRate({runtime}: VM): number | null {
  const [rate, setRate] = useState<number | null>(null);
  useEffect(() => {
    let steps = 0;
    let since = performance.now();
    const end = runtime.points.step.after(() => {
      steps++;
    });
    const timer = setInterval(() => {
      const now = performance.now();
      // Timers may come late, so the time that really went by counts: 33 steps in 1100 ms are 30 a
      // second.
      setRate(Math.round((steps * 1000) / (now - since)));
      steps = 0;
      since = now;
    }, 1000);
    return () => {
      end();
      clearInterval(timer);
    };
  }, [runtime]);
  return rate;
}

export const resources = {'userscript.js': run, 'style.css': style};
