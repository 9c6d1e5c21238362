import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '拖放文件',
    '@description':
      '可以将图片和声音从文件管理器拖入角色区或造型、声音列表，也可以将文本文件拖入列表或“询问并等待”的输入框。',
    '@settings-name-use-hd-upload': '使用高清上传'
  }
} satisfies AddonTexts;
