/*
 * Chinese texts; the end of each settings key is a setting's id in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '方形积木输入框',
    '@description': '将积木中的文本和颜色输入框变为矩形，数字输入框也可以。',
    '@settings-name-text': '文本输入框',
    '@settings-name-color': '颜色输入框',
    '@settings-name-number': '数字输入框'
  }
} satisfies AddonTexts;
