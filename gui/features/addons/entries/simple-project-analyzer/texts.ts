/*
 * Chinese name and description; the English ones stand in the manifest.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '简易作品分析器', '@description': '分析作品并显示详细统计，包括七项能力的评分和积木分布等。'}
} satisfies AddonTexts;
