/*
 * Gives the Chinese name and description; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '隐藏书包', '@description': '从编辑器中移除书包功能。'}
} satisfies AddonTexts;
