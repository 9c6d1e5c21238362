/** On Linux a sandbox may hide dropped files from the application; the main process looks and explains. */
export function reportDrops(): void {
  if (!navigator.userAgent.includes('Linux')) return;
  document.addEventListener(
    'drop',
    async event => {
      if (!event.isTrusted) return;
      // The list is empty once the event is over.
      const files = Array.from(event.dataTransfer?.files ?? []);
      for (const file of files) void shell.call('checkDroppedPath', await shell.pathOf(file));
    },
    true
  );
}
