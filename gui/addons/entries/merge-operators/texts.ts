/*
 * Gives the addon's name and description in Simplified Chinese alone.
 */
import type {AddonTexts} from '../../addon-texts';

export default {
  'zh-cn': {'@name': '将字符串合并到运算', '@description': '将字符串积木放入“运算”分类。'}
} satisfies AddonTexts;
