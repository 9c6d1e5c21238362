/*
 * Chinese wording for the manifest; a settings key ends in the id of its setting.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '隐藏分类文字并放大图标',
    '@description': '只用图标表示积木分类，大小可调。',
    '@settings-name-iconSpacing': '图标间距（10-200%）',
    '@settings-name-iconScale': '图标大小（50-300%）'
  }
} satisfies AddonTexts;
