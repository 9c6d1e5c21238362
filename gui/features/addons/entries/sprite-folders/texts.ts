/*
 * Texts of the folder toolbar in two languages. The shared folder texts are spread first, so a key
 * written here wins, and {sprites} and {folders} are filled in by the toolbar.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';
import {folderTexts} from '../../folder-texts';

export default {
  en: {
    ...folderTexts.en,
    new: 'New folder for the selected sprite',
    expand: 'Open all folders',
    collapse: 'Close all folders',
    counts: 'Sprites: {sprites}, folders: {folders}'
  },
  'zh-cn': {
    ...folderTexts['zh-cn'],
    '@name': '角色文件列表',
    '@description': '以带文件夹的文件列表显示角色。名称中的“//”表示角色所在的文件夹。',
    new: '为所选角色新建文件夹',
    expand: '打开所有文件夹',
    collapse: '关闭所有文件夹',
    counts: '{sprites} 个角色，{folders} 个文件夹'
  }
} satisfies AddonTexts;
