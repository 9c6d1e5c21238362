/*
 * Chinese name and description; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '不自动分开重叠的脚本',
    '@description': '移动和修改脚本时，与之重叠的脚本不会被推开。'
  }
} satisfies AddonTexts;
