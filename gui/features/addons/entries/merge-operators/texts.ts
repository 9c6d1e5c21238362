/*
 * Simplified Chinese name and description for the merging of string blocks.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '将文本积木合并到“运算”', '@description': '将文本积木放入“运算”分类。'}
} satisfies AddonTexts;
