/*
 * Chinese texts only; the keys for the setting and the presets end with their ids from the
 * manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '脚本对齐网格',
    '@description': '拖动脚本时，自动将其对齐到代码区的圆点。',
    '@settings-name-grid': '网格大小（像素）',
    '@preset-name-whole-block': '整块积木',
    '@preset-name-half-block': '半块积木',
    '@preset-name-default': '默认'
  }
} satisfies AddonTexts;
