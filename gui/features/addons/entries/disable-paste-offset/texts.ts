import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '粘贴时不偏移',
    '@description': '在造型编辑器中将复制的内容粘贴到原来的位置，而不是略微偏移。',
    '@info-vanilla': '不使用此插件时，按住 Alt 点击对象也能达到同样的效果。'
  }
} satisfies AddonTexts;
