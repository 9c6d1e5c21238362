/*
 * Chinese name and description only; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '隐藏扩展按钮', '@description': '隐藏积木面板下方的添加扩展按钮。'}
} satisfies AddonTexts;
