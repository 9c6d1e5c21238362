/** As long as a page can be busy without anybody noticing. */
const LONGEST = 12;

export type TakeTurns = () => Promise<void>;

/**
 * For long work on the page's own thread: call the result between its steps, and the page draws and answers whenever it
 * has waited long enough.
 */
export function takeTurns(next = nextTurn): TakeTurns {
  let start = performance.now();
  return async () => {
    if (performance.now() - start < LONGEST) return;
    await next();
    start = performance.now();
  };
}

/** After everything that waits. Frames would not do: there are none while the window is hidden. */
export function nextTurn(): Promise<void> {
  const {scheduler} = globalThis as {scheduler?: {yield?: () => Promise<void>}};
  return scheduler?.yield?.() ?? new Promise(resolve => setTimeout(resolve));
}

/** As `nextTurn`, but timers and pictures that have arrived come first, also while the page draws nothing. */
export function lastTurn(): Promise<void> {
  const {scheduler} = globalThis as {scheduler?: {postTask?: (task: () => void) => Promise<void>}};
  return scheduler?.postTask?.(() => {}) ?? new Promise(resolve => setTimeout(resolve));
}
