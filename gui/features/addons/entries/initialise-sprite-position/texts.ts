/*
 * Simplified Chinese wording for the sprite position addon: both coordinates, the library switch
 * and the three choices for duplicates, keyed by the manifest's ids.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '自定义新角色的位置',
    '@description': '更改新建角色在舞台上的位置。',
    '@settings-name-x': 'X 坐标',
    '@settings-name-y': 'Y 坐标',
    '@settings-name-library': '将角色库中的角色放在随机位置',
    '@settings-name-duplicate': '复制角色的位置',
    '@settings-select-duplicate-custom': '指定的 x/y 坐标',
    '@settings-select-duplicate-keep': '与原角色相同',
    '@settings-select-duplicate-randomize': '随机'
  }
} satisfies AddonTexts;
