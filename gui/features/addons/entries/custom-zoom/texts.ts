/*
 * Gives the zoom addon its Simplified Chinese wording. The ends of the keys repeat setting ids and
 * option ids from the manifest, as in `speed-short`, so an id renamed there must be renamed here.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '自定义代码区缩放',
    '@description': '设置代码区的缩放范围、速度和初始大小，并可自动隐藏缩放按钮。',
    '@settings-name-maxZoom': '最大缩放（100-500%）',
    '@settings-name-minZoom': '最小缩放（1-100%）',
    '@settings-name-startZoom': '初始缩放（50-500%）',
    '@settings-name-zoomSpeed': '缩放速度（50-200%）',
    '@settings-name-autohide': '自动隐藏缩放按钮',
    '@settings-name-speed': '自动隐藏动画速度',
    '@settings-select-speed-none': '立即',
    '@settings-select-speed-short': '快',
    '@settings-select-speed-default': '默认',
    '@settings-select-speed-long': '慢'
  }
} satisfies AddonTexts;
