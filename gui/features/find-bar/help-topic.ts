/*
 * Holds the help text on searching as plain data, in English and again under `chinese`. Nothing
 * ties it to the find bar's code, so a change to its shortcuts or to how results are stepped
 * through has to be made here too, in both languages.
 */
import type {Topic} from '../../base/topic';

export const findTopic: Topic = {
  id: 'find',
  category: 'Editor',
  title: 'Find something',
  short: 'In a large project, search is the quickest way to a script, a variable, a block or a command.',
  keywords: ['search', 'where', 'spotlight', 'uses', 'message'],
  howTo: [
    'Press Ctrl+F, or click "Find Blocks" below the palette, and write a word.',
    'The list shows the scripts, variables and messages of this sprite that have it.',
    'Choose one to go there. The arrows lead to its other uses.',
    'To search for everything, also sprites, new blocks and commands, press Ctrl+K.'
  ],
  chinese: {
    title: '查找',
    short: '在大型作品中，搜索是找到脚本、变量、积木或命令的最快方法。',
    keywords: ['搜索', '在哪里', '用到', '消息'],
    howTo: [
      '按 Ctrl+F，或点击面板下方的“查找积木”，然后输入文字。',
      '列表会显示这个角色中包含它的脚本、变量和消息。',
      '选择其中一项即可前往。用箭头可以跳到其他用到它的地方。',
      '按 Ctrl+K 可以搜索全部内容，包括角色、新积木和命令。'
    ]
  }
};
