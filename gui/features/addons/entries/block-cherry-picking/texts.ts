/*
 * Holds the Chinese texts; a notice or setting is found by the id that ends its key, such as
 * invertDrag, which the drag code reads.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '按住 Ctrl 键拖动单个积木',
    '@description': '按住 Ctrl 键，可以从脚本中间单独拖出一个积木，而不带走其下方的积木。',
    '@info-macContextDisabled': '在 macOS 上，请使用 Cmd 键代替 Ctrl 键。',
    '@info-flipControls': '启用“反转操作”后，默认拖动单个积木，按住 Ctrl 键则拖动整段脚本。',
    '@settings-name-invertDrag': '反转操作'
  }
} satisfies AddonTexts;
