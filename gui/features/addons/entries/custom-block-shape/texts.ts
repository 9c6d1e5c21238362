/*
 * Translates the notice, the settings and the presets of the block shape addon into Chinese.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '自定义积木形状',
    '@description': '调整积木的内边距、圆角和凹槽高度。',
    '@info-paddingWarning': '只有你能看到缩小后的内边距，其他人查看你的作品时，脚本可能会重叠。',
    '@settings-name-paddingSize': '内边距（50-200%）',
    '@settings-name-cornerSize': '圆角（0-300%）',
    '@settings-name-notchSize': '凹槽高度（0-150%）',
    '@preset-name-default3': '3.0 积木',
    '@preset-description-default3': 'Scratch 3.0 积木的标准外观',
    '@preset-name-default2': '2.0 积木',
    '@preset-description-default2': '与 Scratch 2.0 积木相似的外观',
    '@preset-name-flat3': '3.0 扁平',
    '@preset-description-flat3': '没有凹槽和圆角的 Scratch 3.0 积木',
    '@preset-name-flat2': '2.0 扁平',
    '@preset-description-flat2': '没有凹槽和圆角的 Scratch 2.0 积木'
  }
} satisfies AddonTexts;
