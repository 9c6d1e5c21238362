/*
 * Chinese name and description only; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '去除舞台圆角', '@description': '去除舞台的圆角边框，可以看到舞台的四角。'}
} satisfies AddonTexts;
