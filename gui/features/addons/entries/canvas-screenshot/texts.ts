/*
 * Holds the button title, the caption under the preview and the failure notice, in English and
 * Chinese; the "@" keys translate what the manifest says in English.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    screenshot: 'Screenshot',
    'screenshot-taken': 'Screenshot copied to clipboard!',
    'screenshot-error': 'The screenshot could not be copied.'
  },
  'zh-cn': {
    '@name': '舞台截图',
    '@description': '在舞台上方添加截图按钮，将舞台画面复制到剪贴板，并可播放自定义音效。',
    '@settings-name-sound_url': '音效网址',
    '@settings-name-show_notifications': '截图后显示预览',
    screenshot: '截图',
    'screenshot-taken': '截图已复制到剪贴板！',
    'screenshot-error': '无法复制截图。'
  }
} satisfies AddonTexts;
