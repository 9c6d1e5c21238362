/*
 * Chinese for the two texts that the manifest has.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '用吸管从舞台取色',
    '@description': '造型编辑器中的吸管也可以从舞台上取色。'
  }
} satisfies AddonTexts;
