/*
 * Holds the Chinese name, description and setting labels. A label's key ends in the id of its
 * setting, and for the choices of customargsmode in the id of the choice, defOnly or all. The
 * words of the menu entries are not kept here.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  'zh-cn': {
    '@name': '切换积木',
    '@description': '右键点击积木，将其切换为相关的积木。',
    '@settings-name-motion': '运动积木',
    '@settings-name-looks': '外观积木',
    '@settings-name-sound': '声音积木',
    '@settings-name-event': '事件积木',
    '@settings-name-control': '控制积木',
    '@settings-name-operator': '运算积木',
    '@settings-name-sensing': '侦测积木',
    '@settings-name-data': '变量积木',
    '@settings-name-extension': '扩展积木',
    '@settings-name-kq': '插件积木',
    '@settings-name-customargs': '自制积木参数',
    '@settings-name-customargsmode': '显示的自制积木参数',
    '@settings-select-customargsmode-defOnly': '所在自制积木的参数',
    '@settings-select-customargsmode-all': '角色中所有自制积木的参数',
    '@settings-name-noop': '显示切换为自身的选项'
  }
} satisfies AddonTexts;
