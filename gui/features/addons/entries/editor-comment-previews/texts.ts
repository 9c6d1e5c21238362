import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '注释预览',
    '@description':
      '将鼠标悬停在折叠的注释或积木上即可预览注释内容。可以用来查看屏幕外的注释、从底部辨认循环积木、在很小的空间里放下很多长注释等。',
    '@settings-name-hover-view': '悬停折叠的注释时预览',
    '@settings-name-hover-view-block': '悬停积木时预览其注释',
    '@settings-name-hover-view-procedure': '悬停自制积木时预览其定义的注释',
    '@settings-name-delay': '延迟',
    '@settings-select-delay-none': '无',
    '@settings-select-delay-short': '短',
    '@settings-select-delay-long': '长',
    '@settings-name-follow-mouse': '跟随鼠标',
    '@settings-name-reduce-transparency': '减少透明效果',
    '@settings-name-reduce-animation': '减少动画'
  }
} satisfies AddonTexts;
