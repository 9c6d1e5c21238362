/** What went wrong, without the path that the system puts behind it: pages know files by their ids only. */
export function messageForPage(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  return 'syscall' in error ? error.message.replace(/, \w+( '[^]*)?$/, '') : error.message;
}
