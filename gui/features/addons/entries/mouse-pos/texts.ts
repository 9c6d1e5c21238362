/*
 * Simplified Chinese name and description for the mouse position display.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '显示鼠标坐标', '@description': '在舞台上方显示鼠标的 x 和 y 坐标。'}
} satisfies AddonTexts;
