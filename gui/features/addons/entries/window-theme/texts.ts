/*
 * Holds the Chinese name and description of the window theme addon.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '窗口主题', '@description': '切换窗口样式：Vantelle（默认）、macOS 或 Windows 10。'}
} satisfies AddonTexts;
