/*
 * Gives the addon its texts in two languages. Keys without an @ are what a script asks for through
 * `msg`, which answers the key itself when no text is found.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    edit: 'Edit',
    preview: 'Preview',
    'toggle-to-preview': 'Show the preview (Ctrl+M)',
    'toggle-to-edit': 'Edit the text (Ctrl+M)'
  },
  'zh-cn': {
    '@name': '注释 Markdown 编辑器',
    '@description':
      '为注释框添加 Markdown 编辑和预览功能，支持标题、粗体、斜体、代码和链接等语法。按 Ctrl+M 可快速切换编辑和预览模式。',
    edit: '编辑',
    preview: '预览',
    'toggle-to-preview': '显示预览（Ctrl+M）',
    'toggle-to-edit': '编辑文本（Ctrl+M）'
  }
} satisfies AddonTexts;
