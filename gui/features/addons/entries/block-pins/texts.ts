/*
 * Supplies the words for the pinned category, its labels and its menu entries in English and
 * Chinese; the script fetches them by these keys. The keys with @ are Chinese only and belong to
 * the manifest's name, description, setting and notice, the last two by id.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

export default {
  en: {
    pinned: 'Pinned',
    no_pinned_blocks: 'No pinned blocks',
    some_pins_could_not_load: 'Some pins are not available',
    move_to_top: 'Move to top',
    move_to_bottom: 'Move to bottom',
    organize_by_category: 'Sort pins by category',
    pin: 'Pin block',
    unpin: 'Unpin block',
    unpin_all: 'Unpin all blocks'
  },
  'zh-cn': {
    '@name': '固定积木',
    '@description': '将常用的积木固定在积木面板顶部。',
    '@settings-name-autoLoadExts': '自动加载固定积木所属的扩展',
    '@info-checkbox-notice': '注意：带复选框的积木固定后，勾选时可能表现异常。',
    pinned: '已固定',
    no_pinned_blocks: '没有固定的积木',
    some_pins_could_not_load: '部分固定的积木在这里不可用',
    move_to_top: '移到顶部',
    move_to_bottom: '移到底部',
    organize_by_category: '按分类排列固定的积木',
    pin: '固定积木',
    unpin: '取消固定',
    unpin_all: '取消固定所有积木'
  }
} satisfies AddonTexts;
