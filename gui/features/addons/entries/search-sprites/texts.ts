/*
 * Placeholder of the search field in both languages, and the Chinese manifest texts.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {placeholder: 'Search sprites'},
  'zh-cn': {'@name': '角色区搜索框', '@description': '在角色区添加搜索框，可按名称搜索角色。', placeholder: '搜索角色'}
} satisfies AddonTexts;
