/*
 * Chinese name and description; the manifest itself holds the English ones.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '编辑器音效',
    '@description': '连接或删除积木时播放音效。'
  }
} satisfies AddonTexts;
