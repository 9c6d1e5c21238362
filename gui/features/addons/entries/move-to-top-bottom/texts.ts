/*
 * Menu labels in both languages, which the script asks for as 'top' and 'bottom', and the addon's
 * Chinese wording.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {top: 'move to top', bottom: 'move to bottom'},
  'zh-cn': {
    '@name': '将造型移到顶部或底部',
    '@description': '在造型和声音的右键菜单中添加选项，可将其移到列表的顶部或底部。',
    '@info-developer-tools': '此插件原为“开发者工具”插件的一部分，现已独立。',
    top: '移到顶部',
    bottom: '移到底部'
  }
} satisfies AddonTexts;
