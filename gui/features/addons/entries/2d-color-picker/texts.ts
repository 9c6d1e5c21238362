/*
 * The addon's name and description in Chinese, under their language code.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '二维颜色选择器',
    '@description': '在造型编辑器中用二维颜色选择器代替饱和度和亮度滑块。拖动时按住 Shift 只改变其中一项。'
  }
} satisfies AddonTexts;
