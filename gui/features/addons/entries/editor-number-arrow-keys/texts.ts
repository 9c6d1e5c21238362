/*
 * Chinese texts for an addon that sets how far a plain, Shift or Alt arrow key moves a number; the
 * choice and the custom field of each key share one wording.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '用方向键增减数值',
    '@description': '在积木或角色属性等处的数字输入框中，使用上下方向键增大或减小数值。',
    '@settings-name-regular': '普通按键的变化量',
    '@settings-name-regularCustom': '普通按键的变化量',
    '@settings-name-shift': 'Shift+按键的变化量',
    '@settings-name-shiftCustom': 'Shift+按键的变化量',
    '@settings-name-alt': 'Alt+按键的变化量',
    '@settings-name-altCustom': 'Alt+按键的变化量',
    '@settings-name-useCustom': '使用自定义数值',
    '@settings-select-regular-none': '无',
    '@settings-select-shift-none': '无',
    '@settings-select-alt-none': '无'
  }
} satisfies AddonTexts;
