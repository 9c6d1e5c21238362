/*
 * Holds the Chinese texts of the addon; the select keys join the setting's id and the value's id.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '嵌套积木颜色交替',
    '@description': '让互相嵌套的同类积木在两种深浅之间交替。',
    '@settings-name-shade': '深浅',
    '@settings-select-shade-lighter': '更浅',
    '@settings-select-shade-darker': '更深',
    '@settings-name-intensity': '强度（0-100%）'
  }
} satisfies AddonTexts;
