import {useCallback, useEffect, useState} from 'react';
import {throttle} from '../../base/throttle';
import type {VM} from '../../../vm/virtual-machine';
import {collectRecords, refreshRecords, type VariableRecord} from './records';
import {liveUpdate, updateThrottle} from './settings';

/** Counting uses looks at every block, so a series of edits is counted once. */
const PAUSE = 200;
const SHORTEST_INTERVAL = 100;

/** When blocks, variables or the edited sprite change; values are followed by a clock, since they change all the time. */
const occasions = ['PROJECT_CHANGED', 'workspaceUpdate', 'PROJECT_LOADED'] as const;

export function useRecords(vm: VM): {records: readonly VariableRecord[]; collect: () => void} {
  const [records, setRecords] = useState<readonly VariableRecord[]>(() => collectRecords(vm));
  const collect = useCallback(() => setRecords(collectRecords(vm)), [vm]);
  useEffect(() => {
    let isOpen = true;
    const collectSoon = throttle(() => {
      if (isOpen) collect();
    }, PAUSE);
    for (const occasion of occasions) vm.on(occasion, collectSoon);
    const timer = setInterval(
      () => {
        if (liveUpdate.get()) setRecords(known => refreshRecords(vm, known));
      },
      Math.max(SHORTEST_INTERVAL, updateThrottle.get())
    );
    return () => {
      isOpen = false;
      clearInterval(timer);
      for (const occasion of occasions) vm.off(occasion, collectSoon);
    };
  }, [vm, collect]);
  return {records, collect};
}
