/*
 * Holds the help text on bookmarks, in English and Chinese, as plain data.
 */
import type {Topic} from '../../base/topic';

/**
 * The steps name the label of the add command and the key of the first jump, so a change to either
 * must be repeated in both languages.
 */
export const bookmarksTopic: Topic = {
  id: 'bookmarks',
  category: 'Advanced',
  title: 'Bookmarks in the code',
  short: 'A bookmark remembers a place in the code, so that you can return to it from anywhere.',
  keywords: ['place', 'jump', 'return', 'position', 'mark'],
  howTo: [
    'Go to the place that you want to remember.',
    'Choose "Add Current Position" in the Bookmarks menu, and name it.',
    'Choose the bookmark in the same menu to return. Ctrl+Alt+1 leads to the first one.'
  ],
  chinese: {
    title: '代码中的书签',
    short: '书签会记住代码中的一个位置，让你随时都能回到那里。',
    keywords: ['位置', '跳转', '返回', '标记'],
    howTo: [
      '前往你想记住的位置。',
      '在“书签”菜单中选择“添加当前位置”，并给它起个名字。',
      '在同一个菜单中选择书签，即可返回。按 Ctrl+Alt+1 前往第一个书签。'
    ]
  }
};
