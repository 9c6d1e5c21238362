/*
 * Gives the Chinese name and description; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '在编辑器中停用编译器', '@description': '在编辑器中停用编译器。可在设置中重新启用。'}
} satisfies AddonTexts;
