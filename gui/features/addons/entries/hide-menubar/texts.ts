/*
 * Wording for the hiding menu bar; 'lock' and 'unlock' title its button in both languages.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {lock: 'Keep the menu bar', unlock: 'Hide the menu bar'},
  'zh-cn': {
    '@name': '隐藏菜单栏',
    '@description': '隐藏菜单栏，鼠标靠近时自动显示。也可以将其固定。',
    lock: '固定菜单栏',
    unlock: '隐藏菜单栏'
  }
} satisfies AddonTexts;
