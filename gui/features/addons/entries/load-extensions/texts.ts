/*
 * Simplified Chinese wording for the extension addon. The four setting names use the extension ids
 * that the script loops over.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '自动添加扩展',
    '@description': '自动在编辑器的积木分类中显示音乐、画笔等扩展。',
    '@settings-name-music': '音乐',
    '@settings-name-pen': '画笔',
    '@settings-name-text2speech': '文字朗读',
    '@settings-name-translate': '翻译'
  }
} satisfies AddonTexts;
