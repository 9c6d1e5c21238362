import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '反转作品控制按钮的顺序',
    '@description': '将绿旗和停止按钮移到右侧，将全屏按钮移到左侧，与 Scratch 2.0 相同。'
  }
} satisfies AddonTexts;
