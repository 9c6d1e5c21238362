const units = ['B', 'KB', 'MB', 'GB'];

/** With at most two decimals: "1.5 KB". */
export function sizeText(bytes: number): string {
  const unit = bytes ? Math.min(units.length - 1, Math.floor(Math.log(bytes) / Math.log(1024))) : 0;
  return `${Math.round((100 * bytes) / 1024 ** unit) / 100} ${units[unit]}`;
}
