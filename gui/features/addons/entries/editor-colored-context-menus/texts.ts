import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {'@name': '彩色右键菜单', '@description': '让积木的右键菜单使用该积木的颜色。'}
} satisfies AddonTexts;
