/*
 * Simplified Chinese name and description for the project video recorder.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '作品录像', '@description': '在菜单栏中添加按钮，将作品的舞台录制为视频。'}
} satisfies AddonTexts;
