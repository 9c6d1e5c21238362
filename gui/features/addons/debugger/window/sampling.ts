import type {DebuggerController} from '../controller';

const FIRST_AFTER = 3000;
const INTERVAL = 1000;

export interface Sampling {
  setActive(isActive: boolean): void;
  stop(): void;
}

/**
 * Calls `step` after each step of the running project while the tab is shown, `isDue` once a second. Time in which the
 * project is paused does not count; `onResumed` learns how long that was.
 */
export function sampleSteps(
  {engine, addAfterStepCallback}: DebuggerController,
  step: (now: number, isDue: boolean) => void,
  onResumed?: (paused: number) => void
): Sampling {
  let isActive = false;
  let last = performance.now() + FIRST_AFTER - INTERVAL;
  let pausedAt = performance.now();
  const ends = [
    addAfterStepCallback(() => {
      if (!isActive || engine.isPaused()) return;
      const now = performance.now();
      const isDue = now - last > INTERVAL;
      if (isDue) last = now;
      step(now, isDue);
    }),
    engine.onPauseChanged(isPaused => {
      const now = performance.now();
      if (isPaused) {
        pausedAt = now;
        return;
      }
      last += now - pausedAt;
      onResumed?.(now - pausedAt);
    })
  ];
  return {
    setActive(active) {
      isActive = active;
    },
    stop: () => ends.forEach(end => end())
  };
}
