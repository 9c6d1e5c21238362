/*
 * Gives the Chinese name and description; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '停用云变量',
    '@description': '默认停用云变量。仍可通过“编辑 > 启用云变量”重新启用。'
  }
} satisfies AddonTexts;
