/*
 * Chinese for the four selects of the manifest. An option's key joins the id of the setting and
 * the id of the option, which is why the same words return under every kind.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

/**
 * Sound has a key for record where the others have paint, as in the manifest. A new option there
 * needs a key here for each setting that offers it.
 */
export default {
  'zh-cn': {
    '@name': '默认绘制造型',
    '@description': '更改点击添加角色、造型、背景和声音的圆形按钮时执行的操作。',
    '@settings-name-sprite': '添加角色',
    '@settings-select-sprite-library': '从库中选择',
    '@settings-select-sprite-paint': '绘制',
    '@settings-select-sprite-surprise': '随机',
    '@settings-select-sprite-upload': '上传',
    '@settings-name-costume': '添加造型',
    '@settings-select-costume-library': '从库中选择',
    '@settings-select-costume-paint': '绘制',
    '@settings-select-costume-surprise': '随机',
    '@settings-select-costume-upload': '上传',
    '@settings-name-backdrop': '添加背景',
    '@settings-select-backdrop-library': '从库中选择',
    '@settings-select-backdrop-paint': '绘制',
    '@settings-select-backdrop-surprise': '随机',
    '@settings-select-backdrop-upload': '上传',
    '@settings-name-sound': '添加声音',
    '@settings-select-sound-library': '从库中选择',
    '@settings-select-sound-record': '录制',
    '@settings-select-sound-surprise': '随机',
    '@settings-select-sound-upload': '上传'
  }
} satisfies AddonTexts;
