/*
 * Chinese for the manifest's name and description and its notice with the id numpad.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '始终显示数字键盘',
    '@description': '在所有设备上编辑积木中的数字时都显示虚拟数字键盘，而不仅限于触屏设备。',
    '@info-numpad': '编辑“移动 () 步”等积木的数字输入框时会显示数字键盘。'
  }
} satisfies AddonTexts;
