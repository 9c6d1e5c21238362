/*
 * Supplies the button's label in English and Chinese, and in Chinese also the addon's name,
 * description, notice and settings, under keys that start with @.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {upload: 'HD Upload'},
  'zh-cn': {
    '@name': '高清图片上传',
    '@description': '在“上传造型”按钮上方添加新按钮，将上传的位图转换为 SVG（矢量图），以免损失画质。',
    '@info-notSuitableEdit': '如果打算在上传后编辑图片，请不要使用高清上传按钮。',
    '@settings-name-fitting': '图片大小',
    '@settings-select-fitting-full': '原始大小',
    '@settings-select-fitting-fill': '拉伸填满画布',
    '@settings-select-fitting-fit': '缩小以适应画布',
    upload: '高清上传'
  }
} satisfies AddonTexts;
