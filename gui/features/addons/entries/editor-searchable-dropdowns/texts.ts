/*
 * Adds `search`, which the script shows as placeholder and ARIA label.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {search: 'Search'},
  'zh-cn': {'@name': '搜索积木下拉菜单', '@description': '可以在积木的下拉菜单中搜索选项。', search: '搜索'}
} satisfies AddonTexts;
