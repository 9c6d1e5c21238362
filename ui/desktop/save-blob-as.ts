/** Offers the file to the user; nobody learns what becomes of it. */
export function saveBlobAs(name: string, blob: Blob): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(blob);
  link.download = name;
  document.body.append(link);
  link.click();
  link.remove();
  // The download may read the address later than the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000);
}
