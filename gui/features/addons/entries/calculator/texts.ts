/*
 * Gives the window title, also used for the button, and the hint on the memory sign, with Chinese
 * names for the addon and its settings.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {'window-title': 'Calculator', memory: 'A number is kept'},
  'zh-cn': {
    '@name': '计算器',
    '@description': '添加一个浮动的计算器窗口，方便在制作作品时快速计算，支持四则运算和记忆功能。',
    '@settings-name-show_button': '显示计算器按钮',
    '@settings-name-remember_position': '记住窗口位置',
    'window-title': '计算器',
    memory: '已存储一个数'
  }
} satisfies AddonTexts;
