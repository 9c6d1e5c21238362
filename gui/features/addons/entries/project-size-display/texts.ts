/*
 * Labels and tooltip of the size display in both languages; the English name and description stand
 * in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {'blocks-count': 'Blocks', 'project-size': 'Size', explanation: 'What is selected / the whole project'},
  'zh-cn': {
    '@name': '显示作品大小',
    '@description': '在角色区底部显示作品大小、积木数量以及所选角色或舞台的大小。',
    'blocks-count': '积木',
    'project-size': '大小',
    explanation: '所选对象 / 整个作品'
  }
} satisfies AddonTexts;
