/*
 * Gives the word after the clone count; English needs a singular for exactly 1, while Chinese
 * repeats one wording under both keys.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {clone: 'clone', clones: 'clones'},
  'zh-cn': {
    '@name': '克隆体计数器',
    '@description': '在舞台上方显示克隆体的总数。',
    '@settings-name-projectpage': '在作品播放页显示',
    '@settings-name-showicononly': '只显示图标和数字',
    clone: '个克隆体',
    clones: '个克隆体'
  }
} satisfies AddonTexts;
