/*
 * Simplified Chinese wording for the jump addon, including the note under 'developer-tools'.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '跳转到自制积木定义',
    '@description': '在自制积木上按鼠标中键或 Shift+点击，即可跳转到它的定义。',
    '@info-developer-tools': '此插件原属于“开发者工具”插件，现已独立。'
  }
} satisfies AddonTexts;
