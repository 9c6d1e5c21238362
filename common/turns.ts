/** As long as a page can be busy without anybody noticing. */
const LONGEST = 12;

export type TakeTurns = () => Promise<void>;

/**
 * For long work on the page's own thread: call the result between its steps, and the page draws and answers whenever it
 * has waited long enough.
 */
export function takeTurns(): TakeTurns {
  let start = performance.now();
  return async () => {
    if (performance.now() - start < LONGEST) return;
    await nextTurn();
    start = performance.now();
  };
}

/**
 * After everything that waits. Frames would not do: there are none while the window is hidden. Nor would
 * `scheduler.yield`, whose work comes before frames: the page then draws ten of them a second.
 */
export function nextTurn(): Promise<void> {
  const {scheduler} = globalThis as {scheduler?: {postTask?: (task: () => void) => Promise<void>}};
  return scheduler?.postTask?.(() => {}) ?? new Promise(resolve => setTimeout(resolve));
}

/** When the page has shown what has changed. Pages that nobody sees paint nothing, and do not wait long. */
export function nextPaint(): Promise<void> {
  return new Promise(resolve => {
    setTimeout(resolve, 100);
    globalThis.requestAnimationFrame?.(() => requestAnimationFrame(() => resolve()));
  });
}
