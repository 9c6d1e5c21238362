/*
 * Holds the messages that the script shows, in English and Simplified Chinese, and the Chinese
 * wording of the manifest. English names and descriptions are absent because the manifest already
 * carries them.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    'for-all-sprites': 'For all sprites',
    'for-this-sprite-only': 'For this sprite only',
    'list-category': 'Lists'
  },
  'zh-cn': {
    '@name': '变量分类调整',
    '@description': '为列表单独设立分类，并按你的喜好排列变量及其积木。',
    '@settings-name-separateListCategory': '单独的列表分类',
    '@settings-name-separateLocalVariables': '分开显示仅适用于当前角色的变量',
    '@settings-name-moveReportersDown': '将变量积木移到变量列表上方',
    'for-all-sprites': '适用于所有角色',
    'for-this-sprite-only': '仅适用于当前角色',
    'list-category': '列表'
  }
} satisfies AddonTexts;
