/*
 * Holds the Chinese name and description of the addon's window.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '变量管理器',
    '@description': '在一个窗口中搜索、查看和修改作品的所有变量与列表。'
  }
} satisfies AddonTexts;
