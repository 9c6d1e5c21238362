// The program's first module. It uses nothing of the others, so that it can say so when they fail.
export {};

type ShowError = (message: string) => Promise<unknown>;
let showError: ShowError | undefined;
const waiting: string[] = [];

function report(message: string): Promise<unknown> {
  if (showError) return showError(message).catch(() => {});
  waiting.push(message);
  return Promise.resolve();
}

const describe = (error: unknown): string => String((error instanceof Error && error.stack) || error);

function handleFailure(error: unknown): void {
  console.error('Error in promise:', error);
  void report(`Error in promise: ${describe(error)}`);
}
// Open projects live in the windows: one failure here must not take them away.
process.on('unhandledRejection', handleFailure);
process.on('uncaughtException', handleFailure);
// The terminal may close before the windows do.
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => {});

try {
  const {start} = await import('./application');
  await start(show => {
    showError = show;
    for (const message of waiting.splice(0)) void report(message);
  });
} catch (error) {
  console.error('Error starting main process:', error);
  await report(`Error starting main process: ${describe(error)}`);
  process.exit(1);
}
