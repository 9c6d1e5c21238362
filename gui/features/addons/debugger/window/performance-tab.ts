/*
 * Charts the frames per second and the number of clones. Each step of the running project leaves
 * its time in `times`, and once a second the number of times kept there becomes the framerate.
 * Both charts get their samples together, and sampling goes on only while the tab is shown.
 */
import {Gauge} from 'lucide-react';
import {pageText} from '../../../../../ui/locales/page-text';
import type {DebuggerController} from '../controller';
import {createHistoryChart} from './chart';
import {element} from './element';
import {sampleSteps} from './sampling';
import type {DebuggerTab} from './tab';

const MOST_CLONES = 300;

export function createPerformanceTab(controller: DebuggerController): DebuggerTab {
  const {runtime} = controller.vm;
  // A framerate of 0 counts as 60, so the chart has a usable height.
  const getFramerate = (): number => runtime.frameLoop.framerate || 60;
  const frames = createHistoryChart(
    pageText({id: 'debugger/performance-framerate-title', defaultMessage: 'Frames per second'}),
    getFramerate(),
    fps => pageText({id: 'debugger/performance-framerate-graph-tooltip', defaultMessage: 'FPS: {fps}'}, {fps})
  );
  const clones = createHistoryChart(
    pageText({id: 'debugger/performance-clonecount-title', defaultMessage: 'Clones'}),
    MOST_CLONES,
    count =>
      pageText(
        {id: 'debugger/performance-clonecount-graph-tooltip', defaultMessage: 'Clones: {clones}'},
        {clones: count}
      )
  );

  /** Of the steps in the last second. */
  let times: number[] = [];
  const sampling = sampleSteps(
    controller,
    (now, isDue) => {
      // At 5000 ms a step from 4000 is dropped and one from 4001 stays. The times are in order, so
      // it is enough to look at the first.
      while (times.length && times[0] <= now - 1000) times.shift();
      times.push(now);
      if (!isDue) return;
      const framerate = getFramerate();
      // Uneven steps can put one too many into a second: 31 at a framerate of 30 are shown as 30.
      const fps = Math.min(times.length, framerate);
      frames.push(fps);
      // Set with every sample, since the project's framerate can change after the chart was made.
      frames.setHighest(framerate);
      frames.setValue(`${fps} / ${framerate} FPS`);
      clones.push(runtime._cloneCounter);
      clones.setValue(String(runtime._cloneCounter));
      frames.redraw();
      clones.redraw();
    },
    paused => {
      // Moves the steps along with the pause. One made 100 ms before a pause of 3000 ms still
      // counts as 100 ms old afterwards, so the figure does not drop.
      times = times.map(time => time + paused);
    }
  );

  return {
    id: 'performance',
    label: pageText({id: 'debugger/tab-performance', defaultMessage: 'Performance'}),
    icon: Gauge,
    content: element('div', 'kq-performance-tab-content', frames.card, clones.card),
    buttons: [],
    show: () => sampling.setActive(true),
    hide: () => sampling.setActive(false),
    destroy() {
      sampling.stop();
      frames.destroy();
      clones.destroy();
    }
  };
}
