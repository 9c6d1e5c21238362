/** Longer than any work that its user would wait for without a word. */
const PATIENCE_SECONDS = 15;

export interface Patient {
  /** Something that a page answers at once, unless a script keeps it busy. */
  ask(): Promise<unknown>;
  /** Whether it waits for an answer itself. */
  isExcused(): boolean;
  /** It has been silent for too long. `again` resolves when it answers, or has gone. */
  silent(again: Promise<void>): void;
}

/** Asks once. Resolves when the page has answered. */
export async function takePulse(page: Patient): Promise<void> {
  const asked = page.ask().then(
    () => {},
    () => {}
  );
  // In steps: a computer that was asleep has not waited.
  let seconds = 0;
  const timer = setInterval(() => {
    seconds = page.isExcused() ? 0 : seconds + 1;
    if (seconds === PATIENCE_SECONDS) page.silent(asked);
  }, 1000);
  await asked;
  clearInterval(timer);
}
