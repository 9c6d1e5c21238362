/*
 * Holds the help text on live collaboration as one topic, in English and, under `chinese`, with
 * the same parts in Chinese.
 */
import type {Topic} from '../../base/topic';

/**
 * The steps quote labels of the interface, such as "Live Collaboration", which also stands in
 * messages.ts and feature.ts. They are plain copies, so a changed label has to be changed here
 * too, in both languages. Both howTo lists have four steps in the same order.
 */
export const collaborationTopic: Topic = {
  id: 'collaboration',
  category: 'Editor',
  title: 'Build a project together',
  short: 'Several people edit one project at the same time, each on their own computer.',
  keywords: ['room', 'live', 'multiplayer', 'friend', 'share', 'host', 'join'],
  howTo: [
    'Open your project, then "Live Collaboration" in the menu "Tools". Type a room ID and click "Host room".',
    'Click "Copy Room ID to Share" and send the ID to the others. They type it in the same window and click "Join Room".',
    'Everybody now sees what the others build, and where they are. Whoever joins keeps their own project: its file stays as it is, and unsaved changes are in the restore points.',
    'Save the project with a name of your own to keep it. The room ends when its host leaves.'
  ],
  chinese: {
    title: '一起制作作品',
    short: '几个人同时编辑同一个作品，每个人都在自己的电脑上。',
    keywords: ['房间', '协作', '多人', '朋友', '分享', '加入'],
    howTo: [
      '打开你的作品，再打开“工具”菜单中的“实时协作”。输入房间号，然后点击“开设房间”。',
      '点击“复制房间号以分享”，把房间号发给其他人。他们在同一个窗口中输入它，然后点击“加入房间”。',
      '现在每个人都能看到其他人在搭什么、在哪里。加入的人不会失去自己的作品：文件保持原样，没有保存的更改在还原点中。',
      '想留下这个作品，就用自己的名字保存它。主持人离开时，房间就会关闭。'
    ]
  }
};
