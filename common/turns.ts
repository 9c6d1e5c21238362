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
export const nextTurn = (): Promise<void> => turnOf('user-visible');

/** After everything that others do, too: for what nobody waits for. */
export const idleTurn = (): Promise<void> => turnOf('background');

type PostTask = (task: () => void, options: {priority: 'user-visible' | 'background'}) => Promise<void>;

function turnOf(priority: 'user-visible' | 'background'): Promise<void> {
  const {scheduler} = globalThis as {scheduler?: {postTask?: PostTask}};
  return scheduler?.postTask?.(() => {}, {priority}) ?? new Promise(resolve => setTimeout(resolve));
}

/** When the page has shown what has changed. Pages that nobody sees paint nothing, and do not wait long. */
export function nextPaint(): Promise<void> {
  return new Promise(resolve => {
    setTimeout(resolve, 100);
    globalThis.requestAnimationFrame?.(() => requestAnimationFrame(() => resolve()));
  });
}
