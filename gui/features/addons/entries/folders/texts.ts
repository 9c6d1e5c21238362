/*
 * Joins the shared folder texts with the addon's own; spread last, the shared ones win where a
 * Chinese key occurs twice.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';
import {folderTexts} from '../../folder-texts';

export default {
  en: folderTexts.en,
  'zh-cn': {
    '@name': '角色文件夹',
    '@description':
      '为角色、造型和声音列表添加文件夹。右键点击角色并选择“新建文件夹”即可创建。点击文件夹可打开或关闭。可以通过右键菜单移动角色，也可以将其拖入打开的文件夹。文件夹通过在名称前添加“[文件夹名]//”实现。',
    '@info-notice-folders-are-public': '启用此功能的用户会看到作品中的文件夹，其他人看到的是普通列表。',
    ...folderTexts['zh-cn']
  }
} satisfies AddonTexts;
