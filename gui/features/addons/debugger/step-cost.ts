import {takeStep} from '../../../../vm/engine/runtime-run';
import {startBusyClones} from '../../../../vm/engine/step-times';
import {VM} from '../../../../vm/virtual-machine';
import {getDebuggerController} from './controller';
import {installThreadGlow} from './glow';

/** Milliseconds, when nothing else on the machine gets in the way. */
function fastest(step: () => void, count: number): number {
  const times = Array.from({length: 40}, () => {
    const start = performance.now();
    for (let i = 0; i < count; i++) step();
    return (performance.now() - start) / count;
  });
  return Math.min(...times);
}

/** How much longer a step takes with what the debugger adds while its window is closed: 1 is no longer. */
export async function debuggedStep(): Promise<number> {
  const vm = new VM();
  installThreadGlow(getDebuggerController(vm));
  const runtime = await startBusyClones(vm.runtime);
  const busy = fastest(() => takeStep(runtime), 60);
  // What is added shows when the scripts get no time.
  runtime.currentStepTime = 0;
  const added = fastest(() => runtime._step(), 2000) - fastest(() => takeStep(runtime), 2000);
  return 1 + added / busy;
}

/** Milliseconds for 1,000 rows once the log is full. */
export function logThousandRows(): number {
  const controller = getDebuggerController(new VM());
  const log = (count: number): number => {
    const start = performance.now();
    for (let i = 0; i < count; i++) controller.addLog(`row ${i}`, null, 'log');
    return performance.now() - start;
  };
  log(200_000);
  return log(50_000) / 50;
}
