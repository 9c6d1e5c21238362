import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {unmute: 'The project is muted. Click to hear it again.'},
  'zh-cn': {
    '@name': '静音播放作品',
    '@description': '按住 Ctrl 点击绿旗可将作品静音或取消静音。',
    '@info-macOS': '在 macOS 上请用 Cmd 键代替 Ctrl 键。',
    unmute: '作品已静音，点击可恢复声音。'
  }
} satisfies AddonTexts;
