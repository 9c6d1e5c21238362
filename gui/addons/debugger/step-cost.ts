import {busyClones} from '../../../vm/engine/step-times';
import {VM} from '../../lib/vm';
import {getDebuggerController} from './controller';
import {installThreadGlow} from './glow';

const ROUNDS = 6;

/** How much longer a step takes with the debugger there and its window closed: 1 is no longer. */
export async function debuggedStep(): Promise<number> {
  let [plain, debugged] = [Infinity, Infinity];
  for (let round = 0; round < ROUNDS; round++) {
    plain = Math.min(plain, await busyClones(new VM().runtime));
    const vm = new VM();
    installThreadGlow(getDebuggerController(vm));
    debugged = Math.min(debugged, await busyClones(vm.runtime));
  }
  return debugged / plain;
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
