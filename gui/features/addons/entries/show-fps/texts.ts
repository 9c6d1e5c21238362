/*
 * Tooltip of the frame rate in both languages, and the Chinese manifest texts.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {title: 'Frames that the project gets in a second'},
  'zh-cn': {'@name': '显示帧率', '@description': '在舞台上方显示当前帧率（每秒帧数）。', title: '作品每秒运行的帧数'}
} satisfies AddonTexts;
