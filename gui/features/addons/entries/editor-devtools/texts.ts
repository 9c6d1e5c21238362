import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {'copy-block': 'Copy this block', 'cut-block': 'Cut this block'},
  'zh-cn': {
    '@name': '开发者工具',
    '@description': '为编辑器添加新的菜单选项：复制和粘贴积木、更好的整理积木等。',
    '@settings-name-enableCleanUpPlus': '增强“整理积木”',
    '@settings-name-enablePasteBlocksAtMouse': '在鼠标指针处粘贴积木',
    'copy-block': '复制此积木',
    'cut-block': '剪切此积木'
  }
} satisfies AddonTexts;
