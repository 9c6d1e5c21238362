/*
 * Tooltips of the two buttons, which also name the shortcuts, and Chinese texts for the manifest
 * and its setting.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {left: 'Move left (Alt+←)', right: 'Move right (Alt+→)'},
  'zh-cn': {
    '@name': '可重新排列的自制积木输入项',
    '@description': '可以在“制作新的积木”窗口中重新排列自制积木的参数。',
    '@settings-name-InsertInputsAfter': '在选中的输入项之后插入新的输入项',
    left: '左移（Alt+←）',
    right: '右移（Alt+→）'
  }
} satisfies AddonTexts;
