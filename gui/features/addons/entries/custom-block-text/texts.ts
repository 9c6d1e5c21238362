/*
 * Translates the name, description and settings of the block text addon into Chinese.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '自定义积木文字样式',
    '@description': '调整积木中文字的大小和粗细，或为文字加上阴影。',
    '@settings-name-size': '文字大小（%）',
    '@settings-name-bold': '粗体文字',
    '@settings-name-shadow': '文字阴影'
  }
} satisfies AddonTexts;
