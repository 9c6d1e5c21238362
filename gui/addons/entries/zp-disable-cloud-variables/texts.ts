/*
 * Gives the addon's name and description in Simplified Chinese alone.
 */
import type {AddonTexts} from '../../addon-texts';

export default {
  'zh-cn': {
    '@name': '禁用云变量',
    '@description': '默认禁用云变量。仍可通过“编辑 > 启用云变量”重新启用。'
  }
} satisfies AddonTexts;
