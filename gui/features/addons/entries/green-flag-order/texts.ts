import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '绿旗执行顺序',
    '@description':
      '在“当绿旗被点击”积木旁显示编号，表示点击绿旗时各脚本的执行顺序。上层角色的脚本先执行，舞台的脚本最后执行。',
    '@settings-name-badge_style': '编号样式',
    '@settings-select-badge_style-circle': '圆形',
    '@settings-select-badge_style-square': '方形',
    '@settings-name-badge_color': '编号颜色',
    '@settings-name-text_color': '文字颜色'
  }
} satisfies AddonTexts;
