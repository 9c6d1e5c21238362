import {TRAILING_CENTRE} from '../costume-image/sanitize-svg';
import type {CostumeRecord} from '../project/records';

/** The centre that an SVG file carries in a comment at its very end. */
export function readRotationCenter(svg: string): [x: number, y: number] | null {
  const match = TRAILING_CENTRE.exec(svg);
  if (!match) return null;
  const [x, y] = [Number(match[1]), Number(match[2])];
  return Number.isNaN(x) || Number.isNaN(y) ? null : [x, y];
}

/** The costume's file for use elsewhere; a drawing takes its centre along. */
export function exportCostume(costume: CostumeRecord): Uint8Array {
  const asset = costume.asset!;
  if (costume.dataFormat !== 'svg') return asset.data;
  const [x, y] = [costume.rotationCenterX, costume.rotationCenterY].map(withoutExponent);
  const text = asset.decodeText().replace(TRAILING_CENTRE, '');
  return new TextEncoder().encode(`${text}<!--rotationCenter:${x}:${y}-->`);
}

/** Other programs read no exponents. */
const withoutExponent = (value: number | undefined): number | undefined =>
  value !== undefined && Math.abs(value) < 1e-6 ? 0 : value;
