/**
 * Adds up points for memory, cores, connection and pixel ratio, 7 at most, and turns the sum into
 * a tier that is kept after the first detection.
 */
export type PerformanceTier = 'low' | 'medium' | 'high';

interface Device {
  deviceMemory?: number;
  hardwareConcurrency?: number;
  connection?: {effectiveType?: string};
}

let known: PerformanceTier | undefined;

/** Rated once per page. */
export function detectPerformanceTier(): PerformanceTier {
  known ??= rateDevice(typeof navigator === 'undefined' ? {} : (navigator as Device), globalThis.devicePixelRatio ?? 1);
  return known;
}

export function rateDevice(device: Device, pixelRatio: number): PerformanceTier {
  const {deviceMemory, hardwareConcurrency, connection} = device;
  // Unknown memory counts 0, but an unknown connection counts 2. A device that hides its memory
  // reaches 0 + 2 + 2 + 1 = 5 at best, which is medium.
  const score =
    points(deviceMemory) +
    points(hardwareConcurrency) +
    (connection ? ({'4g': 2, '3g': 1}[connection.effectiveType ?? ''] ?? 0) : 2) +
    (pixelRatio >= 2 ? 1 : 0);
  return score >= 6 ? 'high' : score >= 3 ? 'medium' : 'low';
}

const points = (amount = 0): number => (amount >= 8 ? 2 : amount >= 4 ? 1 : 0);
