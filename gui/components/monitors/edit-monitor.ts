import type {MonitorFields} from '../../../project/monitor-record';
import type {VM} from '../../../vm/virtual-machine';

/** A change that the user makes: the project's file has it, so there is something to save. */
export function editMonitor({runtime}: VM, id: string, change: Partial<MonitorFields>): void {
  runtime.requestUpdateMonitor({id, ...change});
  runtime.emitProjectChanged();
}
