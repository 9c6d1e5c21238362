/*
 * Label of the added menu entry in both languages, and the Chinese manifest texts.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    rename: 'Rename message'
  },
  'zh-cn': {
    '@name': '重命名消息',
    '@description': '在广播积木的下拉菜单中添加重命名消息的选项。',
    rename: '重命名消息'
  }
} satisfies AddonTexts;
