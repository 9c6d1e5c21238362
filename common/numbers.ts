export function clamp(value: number, low: number, high: number): number {
  return Math.min(Math.max(value, low), high);
}

/** The value brought into low..high by whole turns; both ends belong to the range. */
export function wrapClamp(value: number, low: number, high: number): number {
  const range = high - low + 1;
  return value - Math.floor((value - low) / range) * range;
}

/** Each number replaced by its rank, from 0; equal numbers share the first one's. */
export function reducedSortOrdering(values: readonly number[]): number[] {
  const sorted = [...values].sort((a, b) => a - b);
  return values.map(value => sorted.indexOf(value));
}

/** A number that is one: NaN is none. */
export function isNumber(value: unknown): value is number {
  return typeof value === 'number' && !Number.isNaN(value);
}
