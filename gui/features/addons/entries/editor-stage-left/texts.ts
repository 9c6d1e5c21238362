/*
 * Chinese texts, among them the one for the manifest's `reverseOrder` info.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '舞台显示在左侧',
    '@description': '将舞台移到编辑器左侧，与 Scratch 2.0 相同。',
    '@info-reverseOrder': '如果也想移动舞台上方的按钮，请启用“反转作品控制按钮的顺序”插件。'
  }
} satisfies AddonTexts;
