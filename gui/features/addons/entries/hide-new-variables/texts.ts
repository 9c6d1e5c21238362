/*
 * Simplified Chinese name and description for the addon that hides new variables.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '隐藏新变量', '@description': '新建的变量和列表不会显示在舞台上。'}
} satisfies AddonTexts;
