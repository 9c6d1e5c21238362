/*
 * Holds the Chinese name, description and incompatibility notice of an addon, keyed by locale.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '可拖动的积木分类',
    '@description': '按住积木面板的分类并拖到其他位置，顺序会保存在作品中。',
    '@info-draggable-incompatibility': '与“双栏分类菜单”插件同时启用时，此插件可能不太稳定。'
  }
} satisfies AddonTexts;
