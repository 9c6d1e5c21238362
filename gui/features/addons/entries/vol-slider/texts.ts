/*
 * Holds two kinds of text: keys with @ describe the addon and its settings, the plain ones are
 * what the control asks for by name.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {volume: 'Volume', mute: 'Mute the project', unmute: 'Unmute the project'},
  'zh-cn': {
    '@name': '作品音量滑块',
    '@description': '在绿旗旁添加音量滑块。',
    '@settings-name-defVol': '默认音量',
    '@settings-name-always': '始终显示滑块',
    volume: '音量',
    mute: '将作品静音',
    unmute: '取消静音'
  }
} satisfies AddonTexts;
