/*
 * Texts of the to-do window and its list, including the hints for an empty page.
 */
import type {AddonTexts} from '../../../../base/addon-settings/addon-texts';

/**
 * The words for 'open' and 'done' must differ within a language, as the list uses these two labels
 * as the React keys of its page buttons.
 */
export default {
  en: {
    title: 'To-do',
    add: 'Add something to do',
    addButton: 'Add',
    open: 'Open',
    done: 'Done',
    remove: 'Delete',
    edit: 'Double-click to change it',
    nothing: 'Nothing to do',
    nothingHint: 'Add what you want to remember.',
    nothingDone: 'Nothing done yet',
    nothingDoneHint: 'What you tick off is kept here.',
    saved: 'The list is saved in the project.'
  },
  'zh-cn': {
    '@name': '待办事项',
    '@description': '记录作品的待办事项！',
    title: '待办事项',
    add: '添加待办事项',
    addButton: '添加',
    open: '未完成',
    done: '已完成',
    remove: '删除',
    edit: '双击可修改',
    nothing: '没有待办事项',
    nothingHint: '添加你想记住的事情。',
    nothingDone: '还没有已完成的事项',
    nothingDoneHint: '勾选的事项会保留在这里。',
    saved: '列表保存在作品中。'
  }
} satisfies AddonTexts;
