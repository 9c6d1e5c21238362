/*
 * Holds the help entry on the backpack as plain data, in English and in Chinese.
 */
import type {Topic} from '../../base/topic';

/**
 * The howTo steps stand in the same order in both languages, so a step that is added, moved or
 * reworded in one needs the same change in the other.
 */
export const backpackTopic: Topic = {
  id: 'backpack',
  category: 'Editor',
  title: 'Backpack',
  short: 'The backpack takes scripts, sprites, costumes and sounds from one project to another.',
  keywords: ['copy', 'reuse', 'share', 'other project', 'keep'],
  howTo: [
    'Click "Backpack" below the code to open it.',
    'Drag a script, a sprite, a costume or a sound into it.',
    'Open the other project, and drag the item from the backpack to where you want it.',
    'Right-click an item to rename or delete it.'
  ],
  chinese: {
    title: '书包',
    short: '用书包可以把脚本、角色、造型和声音从一个作品带到另一个作品。',
    keywords: ['复制', '重复使用', '分享', '其他作品', '保留'],
    howTo: [
      '点击代码下方的“书包”，把它打开。',
      '把脚本、角色、造型或声音拖进去。',
      '打开另一个作品，把物品从书包拖到你想放的地方。',
      '右键点击一个物品，可以重命名或删除它。'
    ]
  }
};
