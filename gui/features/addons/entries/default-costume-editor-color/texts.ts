/*
 * Gives these settings their Simplified Chinese wording; the key endings must match the setting
 * ids in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '自定义造型编辑器的默认颜色',
    '@description': '更改造型编辑器默认使用的颜色和轮廓粗细。',
    '@settings-name-fill': '默认填充颜色',
    '@settings-name-stroke': '默认轮廓颜色',
    '@settings-name-strokeSize': '默认轮廓粗细',
    '@settings-name-persistence': '切换工具后保留之前的颜色，而不是重置'
  }
} satisfies AddonTexts;
