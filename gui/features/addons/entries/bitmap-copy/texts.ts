/*
 * Holds the Chinese name, description and notice; the notice is found by its id, norightclick.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '复制位图',
    '@description': '可以将造型编辑器中的位图复制到系统剪贴板，以便粘贴到其他网站或软件中。',
    '@info-norightclick': '不支持“右键 → 复制”，必须在选中位图时按 Ctrl+C。'
  }
} satisfies AddonTexts;
