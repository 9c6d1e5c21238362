/*
 * Holds the menu entry for monitors and the title of the bubble's button, in both languages.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    'copy-value': 'Copy value',
    'copy-to-clipboard': 'Copy to clipboard'
  },
  'zh-cn': {
    '@name': '复制报告值',
    '@description': '可以复制变量显示框（通过右键菜单）和积木气泡中显示的值。',
    'copy-value': '复制值',
    'copy-to-clipboard': '复制到剪贴板'
  }
} satisfies AddonTexts;
