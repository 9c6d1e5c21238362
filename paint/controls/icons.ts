/*
 * Path strings are turned into components of the same kind as the package's own icons, so that
 * buttons can use either.
 */
import {createLucideIcon, type IconNode} from 'lucide-react';

/** Icons that the icon package lacks, on its grid and in its style. */
const draw = (name: string, ...paths: string[]) =>
  createLucideIcon(name, paths.map((d, i) => ['path', {d, key: String(i)}]) as unknown as IconNode);

/**
 * Two half circles of radius 2.5 from y 4 down to 9 and back, so the centre is 12, 6.5, where the
 * lines of both point icons have their peak.
 */
const DOT = 'M12 4a2.5 2.5 0 1 0 0 5a2.5 2.5 0 1 0 0 -5z';

export const CurvedPoint = draw('curved-point', 'M3 19C5 9 8 6.5 12 6.5S19 9 21 19', DOT);
export const StraightPoint = draw('straight-point', 'M3 19 12 6.5 21 19', DOT);
export const RoundEnds = draw('round-ends', 'M21 7H8.5a5 5 0 0 0 0 10H21');
export const SquareEnds = draw('square-ends', 'M21 7H4v10h17');
export const SpikedCorner = draw('spiked-corner', 'M4 21V4h17', 'M11 21V11h10');
export const RoundCorner = draw('round-corner', 'M4 21v-9a8 8 0 0 1 8-8h9', 'M11 21V11h10');
export const BevelledCorner = draw('bevelled-corner', 'M4 21V11l7-7h10', 'M11 21V11h10');
