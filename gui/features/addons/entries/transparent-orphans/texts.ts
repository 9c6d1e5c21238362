/*
 * Holds the Chinese texts of the addon; each settings key ends in the id its manifest declares.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '积木透明度',
    '@description': '调整积木的透明度；没有连到帽子积木的脚本和正在拖动的积木可以分别设置。',
    '@settings-name-block': '积木透明度（%）',
    '@settings-name-orphan': '未连接积木的透明度（%）',
    '@settings-name-dragged': '拖动时的透明度（%）'
  }
} satisfies AddonTexts;
