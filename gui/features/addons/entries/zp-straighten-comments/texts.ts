/*
 * Gives the Chinese name and description; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '注释连线保持水平',
    '@description': '让积木注释始终以水平直线与积木相连，而不会倾斜。'
  }
} satisfies AddonTexts;
