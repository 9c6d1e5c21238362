/*
 * Holds the Chinese name and description, and the notice on the keys that macOS uses instead.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '按住 Alt 键复制脚本',
    '@description': '按住 Alt 键拖动脚本即可快速复制；同时按住 Ctrl 键则只复制单个积木，而不复制其下方的积木。',
    '@info-mac': '在 macOS 上，请使用 Option 键代替 Alt 键，Command 键代替 Control 键。'
  }
} satisfies AddonTexts;
