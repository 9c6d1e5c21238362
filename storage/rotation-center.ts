import type {CostumeRecord} from '../project/records';

const TRAILING_COMMENT = /<!--rotationCenter:(-?[\d.]+):(-?[\d.]+)-->$/;

/** The centre that an SVG file carries in a comment at its very end. */
export function readRotationCenter(svg: string): [x: number, y: number] | null {
  const match = TRAILING_COMMENT.exec(svg);
  if (!match) return null;
  const [x, y] = [Number(match[1]), Number(match[2])];
  return Number.isNaN(x) || Number.isNaN(y) ? null : [x, y];
}

/** The costume's file for use elsewhere; a drawing takes its centre along. */
export function exportCostume(costume: CostumeRecord): Uint8Array {
  const asset = costume.asset!;
  if (costume.dataFormat !== 'svg') return asset.data;
  const comment = `<!--rotationCenter:${costume.rotationCenterX}:${costume.rotationCenterY}-->`;
  return new TextEncoder().encode(asset.decodeText().replace(TRAILING_COMMENT, '') + comment);
}
