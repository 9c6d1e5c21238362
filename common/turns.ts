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

/** After everything that waits. Frames would not do: there are none while the window is hidden. */
function nextTurn(): Promise<void> {
  const {scheduler} = globalThis as {scheduler?: {yield?: () => Promise<void>}};
  return scheduler?.yield?.() ?? new Promise(resolve => setTimeout(resolve));
}
