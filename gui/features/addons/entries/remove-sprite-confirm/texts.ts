/*
 * The question in both languages, where `{name}` takes the name of the sprite, and the Chinese
 * manifest texts.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {confirm: 'Are you sure you want to delete the sprite “{name}”?'},
  'zh-cn': {
    '@name': '删除角色前确认',
    '@description': '在作品中删除角色前进行确认。',
    '@info-restoretip': '提示：如果不小心删除了角色、造型或声音，可以点击菜单栏中的“编辑”，然后选择“恢复”。',
    confirm: '确定要删除角色“{name}”吗？'
  }
} satisfies AddonTexts;
