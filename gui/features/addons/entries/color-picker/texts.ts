/*
 * Holds the label beside the hex box and the Chinese name and description.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {hex: 'Hex'},
  'zh-cn': {
    '@name': '十六进制颜色选择器',
    '@description': '在颜色选择器中添加十六进制颜色代码输入框。',
    hex: '颜色代码'
  }
} satisfies AddonTexts;
