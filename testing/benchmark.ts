/** One figure of `npm run bench`. */
export interface Benchmark {
  /** Area, dash, what is measured: "renderer-clones". */
  name: string;
  unit: string;
  /** The value must not pass this one, upwards or downwards. */
  max?: number;
  min?: number;
  run(): Promise<number>;
}

export function median(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b);
  return sorted[Math.floor(sorted.length / 2)];
}
