const UNITS: Record<string, number> = {px: 1, pt: 4 / 3, pc: 16, mm: 96 / 25.4, cm: 96 / 2.54, in: 96, em: 16, ex: 8};

/** The width or height of a drawing in pixels; NaN for none, and for shares of a page. */
export function svgLength(text: string | null | undefined): number {
  const [, digits, unit] = /^\s*([\d.]+(?:e[-+]?\d+)?)\s*([a-z]*)\s*$/i.exec(text ?? '') ?? [];
  return Number(digits) * (UNITS[unit?.toLowerCase() || 'px'] ?? NaN);
}
