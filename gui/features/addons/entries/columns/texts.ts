/*
 * Only Chinese is needed here, as the script shows no text.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '双栏分类菜单', '@description': '将积木分类菜单分成两栏，并移到积木面板顶部。'}
} satisfies AddonTexts;
