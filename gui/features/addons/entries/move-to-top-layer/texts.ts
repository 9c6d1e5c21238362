/*
 * Simplified Chinese name and description for bringing sprites to the front.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '将角色移到最前面',
    '@description': '在角色区按住 Shift 点击角色，可将其移到舞台的最前面。'
  }
} satisfies AddonTexts;
