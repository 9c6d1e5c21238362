/*
 * Holds the help text about autosave in English and Chinese, with search words and steps for each.
 */
import type {Topic} from '../../base/topic';

/**
 * The names of settings and pages are quoted as plain text. Both languages must be changed by hand
 * when a label changes, and their steps kept in the same order.
 */
export const autosaveTopic: Topic = {
  id: 'autosave',
  category: 'Editor',
  title: 'Save by itself',
  short: 'The editor can save your project every few minutes, so that a crash or a power cut costs you little.',
  keywords: ['autosave', 'automatic', 'crash', 'lost', 'backup', 'minutes'],
  howTo: [
    'Open the settings and choose the page "Menu Bar".',
    'Turn on "Enable autosave", and choose how many minutes lie between two saves.',
    'Save the project once yourself, so that it has a file.',
    'The File menu shows the time that is left. Click it there to pause.'
  ],
  chinese: {
    title: '自动保存',
    short: '编辑器可以每隔几分钟保存一次作品，即使崩溃或断电，也不会丢失太多。',
    keywords: ['自动', '崩溃', '断电', '丢失', '备份', '分钟'],
    howTo: [
      '打开设置，选择“菜单栏”页面。',
      '打开“启用自动保存”，并选择每隔几分钟保存一次。',
      '先自己保存一次作品，让它有一个文件。',
      '“文件”菜单会显示剩余时间。点击它可以暂停。'
    ]
  }
};
