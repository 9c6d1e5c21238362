import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {open: 'Show the properties', close: 'Hide the properties'},
  'zh-cn': {
    '@name': '折叠角色属性',
    '@description': '默认隐藏角色属性面板，与 Scratch 2.0 相同。点击所选角色的信息按钮或双击角色可显示或隐藏面板。',
    '@settings-name-autoCollapse': '鼠标离开角色区时自动折叠',
    '@settings-name-hideByDefault': '默认折叠面板',
    '@settings-name-transitionDuration': '动画速度',
    '@settings-select-transitionDuration-none': '立即',
    '@settings-select-transitionDuration-short': '快',
    '@settings-select-transitionDuration-default': '默认',
    '@settings-select-transitionDuration-long': '慢',
    open: '显示属性',
    close: '隐藏属性'
  }
} satisfies AddonTexts;
