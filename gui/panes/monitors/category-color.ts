/*
 * Finds the colour of a monitor's category, asking each theme object for its block colours once
 * and keeping them as long as the theme lives.
 */
import {categoryColor, type CategoryColor, type MonitorCategory} from '../../../player/monitors/labels';
import type {Theme} from '../../../ui/themes/theme';

const colorsOf = new WeakMap<Theme, Record<string, any>>();

export function getCategoryColor(theme: Theme, category: MonitorCategory): CategoryColor {
  let colors = colorsOf.get(theme);
  if (!colors) colorsOf.set(theme, (colors = theme.getStageBlockColors()));
  return categoryColor(colors, category);
}
