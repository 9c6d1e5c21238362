/*
 * Chinese texts; the keys for the toolbar's choices end in the manifest's ids `show`, `hover` and
 * `hide`, not in the script's values.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '增强全屏',
    '@description': '全屏播放作品时占满整个屏幕，并可隐藏绿旗工具栏。',
    '@info-hideToolbarNotice': '如果选择从不显示工具栏，请记住可以按 Esc 键退出全屏。',
    '@settings-name-browserFullscreen': '全屏播放时占满整个屏幕',
    '@settings-name-toolbar': '显示工具栏',
    '@settings-select-toolbar-show': '始终',
    '@settings-select-toolbar-hover': '悬停时',
    '@settings-select-toolbar-hide': '从不'
  }
} satisfies AddonTexts;
