import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '背景',
    '@description': '让编辑器焕然一新：在整个编辑器后面显示主题的壁纸。',
    '@info-reducePerformance': '可能会降低性能，并会覆盖 Ovelt 原有的壁纸设置。'
  }
} satisfies AddonTexts;
