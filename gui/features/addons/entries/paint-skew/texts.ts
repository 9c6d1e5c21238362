import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '造型编辑器中的倾斜',
    '@description': '拖动对象侧边的控制点时按住 Ctrl 可使其倾斜。同时按住 Alt 则以中心为基准倾斜。',
    '@info-useCmdOnMac': '在 macOS 上请用 Command 键代替 Control 键，用 Option 键代替 Alt 键。'
  }
} satisfies AddonTexts;
