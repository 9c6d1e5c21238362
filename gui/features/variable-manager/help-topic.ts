/*
 * Help entry for the window in English and Chinese. Both versions hold the same steps and keywords
 * in the same order, so a change to one needs the matching change in the other.
 */
import type {Topic} from '../../base/topic';

export const variableManagerTopic: Topic = {
  id: 'variable-manager',
  category: 'Advanced',
  title: 'See and change all variables',
  short: 'The variable manager shows every variable and list with its value, also while the project runs.',
  keywords: ['value', 'list', 'edit', 'watch', 'cloud'],
  howTo: [
    'Choose "Variable Manager" in the Tools menu.',
    'Write a part of a name or a value to find it.',
    'Click it to change its name and value, or to show it on the stage.'
  ],
  chinese: {
    title: '查看和更改所有变量',
    short: '变量管理器会显示每个变量和列表的值，作品运行时也一样。',
    keywords: ['数值', '列表', '编辑', '观察', '云变量'],
    howTo: [
      '在“工具”菜单中选择“变量管理器”。',
      '输入名称或值的一部分来查找。',
      '点击它，可以更改名称和值，或让它显示在舞台上。'
    ]
  }
};
