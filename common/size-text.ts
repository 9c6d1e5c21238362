const KB = 1024;
const MB = KB ** 2;
const GB = KB ** 3;

/** For sizes that change while they are read: "12 KB", "3.4 MB". */
export function formatLoadSize(bytes = 0): string {
  if (bytes < KB) return `${bytes} B`;
  return bytes < MB ? `${(bytes / KB).toFixed(0)} KB` : `${(bytes / MB).toFixed(1)} MB`;
}

/** For sizes that are compared: "12.34 KB". */
export function formatSize(bytes: number): string {
  if (bytes < KB) return `${bytes} B`;
  if (bytes < MB) return `${(bytes / KB).toFixed(2)} KB`;
  return bytes < GB ? `${(bytes / MB).toFixed(2)} MB` : `${(bytes / GB).toFixed(2)} GB`;
}
