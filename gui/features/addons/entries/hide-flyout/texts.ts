/*
 * Wording for the hiding palette. The keys without '@' are the lock button's titles, which the
 * script asks for by name, so they exist in English too; the keys with '@' translate what the
 * manifest says, setting by setting.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {lock: 'Keep the palette open', unlock: 'Hide the palette again'},
  'zh-cn': {
    '@name': '自动隐藏积木面板',
    '@description': '不使用积木面板时将其隐藏，为代码留出更多空间。',
    '@info-hoverExplanation': '“悬停积木面板”模式只会扩大可见范围。如果希望把积木拖到那里而不被删除，请使用其他模式。',
    '@settings-name-toggle': '打开方式',
    '@settings-select-toggle-hover': '悬停积木面板',
    '@settings-select-toggle-cathover': '悬停分类',
    '@settings-select-toggle-category': '点击分类',
    '@settings-name-speed': '动画速度',
    '@settings-select-speed-none': '立即',
    '@settings-select-speed-short': '快',
    '@settings-select-speed-default': '默认',
    '@settings-select-speed-long': '慢',
    '@settings-name-lockLoad': '默认打开',
    lock: '保持积木面板打开',
    unlock: '重新隐藏积木面板'
  }
} satisfies AddonTexts;
