/*
 * Holds the Chinese name and description of the addon.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '积木分类图标',
    '@description': '在表示积木分类的彩色圆圈里加上图标。'
  }
} satisfies AddonTexts;
