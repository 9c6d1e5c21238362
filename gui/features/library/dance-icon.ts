/*
 * Draws a dancing figure from a circle and four lines, in the manner of the lucide icons.
 */
import {createLucideIcon} from 'lucide-react';

export const DanceIcon = createLucideIcon('dance', [
  ['circle', {cx: '13', cy: '4', r: '2', key: 'head'}],
  ['path', {d: 'M5 5l4 4 5 1 5-3', key: 'arms'}],
  ['path', {d: 'M12 10l-1 5', key: 'body'}],
  ['path', {d: 'M11 15l-5 6', key: 'left'}],
  ['path', {d: 'M11 15l6 1 2 5', key: 'right'}]
]);
