/*
 * Translates the addon's name, description, notice and setting into Chinese; the script itself
 * shows no text.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '猫咪积木',
    '@description': '让帽子积木重新变成 2020 年愚人节时的猫咪。',
    '@info-watch': '“注视鼠标指针”可能会影响编辑器的性能。',
    '@settings-name-watch': '注视鼠标指针'
  }
} satisfies AddonTexts;
