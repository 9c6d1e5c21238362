/*
 * Texts of the panel in both languages. The keys `width`, `height`, `x`, `y` and `direction` have
 * to equal the field names of Placed, because each row looks up its label by that name.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    resize: 'Size and place of the selection',
    size: 'Size',
    width: 'Width',
    height: 'Height',
    constrainProportions: 'Keep proportions',
    position: 'Position',
    x: 'x',
    y: 'y',
    direction: 'Direction'
  },
  'zh-cn': {
    '@name': '调整所选对象',
    '@description': '在造型编辑器中添加按钮，可精确设置所选对象的大小、位置和方向。',
    resize: '所选对象的大小和位置',
    size: '大小',
    width: '宽',
    height: '高',
    constrainProportions: '保持比例',
    position: '位置',
    x: 'x',
    y: 'y',
    direction: '方向'
  }
} satisfies AddonTexts;
