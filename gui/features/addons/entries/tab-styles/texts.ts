/*
 * Chinese name and description; the choices have no translation here.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '标签页样式', '@description': '更改编辑器标签页的外观。'}
} satisfies AddonTexts;
