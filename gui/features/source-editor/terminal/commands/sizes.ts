/**
 * Counts in steps of 1024 up to MB, so 1536 bytes become `1.5 KB`.
 */
export function humanSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const [value, unit] = bytes < 1024 ** 2 ? [bytes / 1024, 'KB'] : [bytes / 1024 ** 2, 'MB'];
  return `${value.toFixed(1)} ${unit}`;
}
