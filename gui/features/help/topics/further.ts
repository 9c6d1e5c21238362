/*
 * Holds the help topics on extensions and on advanced matters such as speed, project size and the
 * username. Unlike the arrays for blocks and media, this one spans two categories. The help window
 * groups topics by their category field, so the position in this array sets the order only within
 * a category, not which group comes first.
 */
import type {Topic} from '../../../base/topic';

/**
 * In "speed" the first English step is two strings joined by a plus and counts as one, which keeps
 * it at 3 steps in both languages. Its remark on frames follows from the numbers: 60 frames a
 * second instead of 30 is a factor of 2, so something that lasts 30 frames takes half a second
 * instead of one. The space at the end of the first string keeps the two sentences apart.
 */
export const furtherTopics: readonly Topic[] = [
  {
    id: 'add-extension',
    category: 'Extensions',
    title: 'Add an extension',
    short: 'Extensions bring more blocks: a pen to draw with, instruments, speech and others.',
    keywords: ['pen', 'music', 'speech', 'camera', 'more blocks'],
    howTo: [
      'Click "Add Extension" below the palette.',
      'Click the extension that you want.',
      'Its blocks are now a category of their own in the palette.'
    ],
    chinese: {
      title: '添加扩展',
      short: '扩展带来更多积木：可以作画的画笔、乐器、语音等。',
      keywords: ['画笔', '音乐', '朗读', '摄像头', '更多积木'],
      howTo: ['点击面板下方的“添加扩展”。', '点击你想要的扩展。', '它的积木现在成为面板中单独的一个分类。']
    }
  },
  {
    id: 'speed',
    category: 'Advanced',
    title: 'Faster and smoother projects',
    short: 'A project runs 30 frames a second. It can run 60, or as fast as the computer allows.',
    keywords: ['turbo', 'fps', 'framerate', 'slow', 'lag', 'smooth'],
    howTo: [
      'For smoother movement choose "Turn on custom FPS Mode" in the Edit menu: 60 frames a second. ' +
        'What counts frames then goes twice as fast.',
      'For long calculations and drawings choose "Turn on Turbo Mode" in the Edit menu.',
      'Choose the same entry once more to turn it off.'
    ],
    chinese: {
      title: '让作品更快、更流畅',
      short: '作品每秒运行 30 帧。它也可以运行 60 帧，或者以电脑允许的最快速度运行。',
      keywords: ['加速', '帧率', '慢', '卡顿', '流畅'],
      howTo: [
        '想让动作更流畅，在“编辑”菜单中选择“打开自定义帧率”：每秒 60 帧。按帧计算的动作会快一倍。',
        '要做大量计算或绘图时，在“编辑”菜单中选择“打开加速模式”。',
        '再选一次同一项即可关闭。'
      ]
    }
  },
  {
    id: 'project-details',
    category: 'Advanced',
    title: 'See what a project is made of',
    short: 'The project details count sprites, blocks and sounds, and show what makes a project large.',
    keywords: ['size', 'metadata', 'storage', 'statistics', 'big', 'limit'],
    howTo: [
      'Choose "Project metadata" in the Tools menu.',
      'Click "Contents" for the counts.',
      'Click "Size breakdown" to find the largest costumes, sounds and lists.'
    ],
    chinese: {
      title: '查看作品由什么组成',
      short: '作品信息会统计角色、积木和声音，并显示是什么让作品变大。',
      keywords: ['大小', '信息', '存储', '统计', '限制'],
      howTo: ['在“工具”菜单中选择“作品信息”。', '点击“内容”查看数量。', '点击“大小明细”，找出最大的造型、声音和列表。']
    }
  },
  {
    id: 'username',
    category: 'Advanced',
    title: 'Your name in projects',
    short: 'Projects can greet you by name: the block "username" under Sensing tells it.',
    keywords: ['user', 'player', 'name', 'cloud'],
    howTo: [
      'Choose "Change Username" in the Edit menu.',
      'Write a name and click OK.',
      'Do not use your real name in projects that share cloud variables with others.'
    ],
    chinese: {
      title: '你在作品中的名字',
      short: '作品可以叫出你的名字：“侦测”里的“用户名”积木会告诉它。',
      keywords: ['用户', '玩家', '名称', '云变量'],
      howTo: [
        '在“编辑”菜单中选择“更改用户名”。',
        '写下名字，然后点击“确定”。',
        '如果作品与别人共享云变量，请不要使用真实姓名。'
      ]
    }
  }
];
