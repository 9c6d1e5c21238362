/*
 * Simplified Chinese name and description for the addon that hides delete buttons.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '隐藏删除按钮', '@description': '隐藏角色、造型和声音的删除按钮。仍可通过右键菜单删除。'}
} satisfies AddonTexts;
