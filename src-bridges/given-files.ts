/** Notes what the user drops onto the page or chooses in it; the answer tells whether a file is among that. */
export function watchGivenFiles(): (file: File) => boolean {
  const given = new WeakSet<File>();
  const note = (event: Event): void => {
    if (!event.isTrusted) return;
    const holder = event instanceof DragEvent ? event.dataTransfer : (event.target as HTMLInputElement);
    for (const file of holder?.files ?? []) given.add(file);
  };
  for (const type of ['drop', 'change']) document.addEventListener(type, note, true);
  return file => given.has(file);
}
