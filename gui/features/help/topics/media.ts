/*
 * Holds the help topics on costumes and sounds. They carry the category "Editor", not one of their
 * own, so the help window lists them in the same group as the editor topics, which precede them in
 * the topic list.
 */
import type {Topic} from '../../../base/topic';

/**
 * The word "music" is a keyword both of "sounds" here and of "add-extension" among the further
 * topics. A search for it lists "sounds" first, because the topic list takes in this array
 * earlier. With no topic chosen, that makes "sounds" the page shown for this query.
 */
export const mediaTopics: readonly Topic[] = [
  {
    id: 'costumes',
    category: 'Editor',
    title: 'Costumes and backdrops',
    short:
      'A sprite can look different from one moment to the next: it changes its costume. ' +
      'The stage changes its backdrop.',
    keywords: ['draw', 'paint', 'picture', 'image', 'background', 'animation', 'vector', 'bitmap'],
    howTo: [
      'Click a sprite, then the tab Costumes. For the stage the tab is called Backdrops.',
      'Point at the round button at the lower left to add one: from the library, from a file, or painted by you.',
      'Choose a tool and draw. Ctrl+Z takes back the last change.',
      'Drag costumes in the list to change their order.',
      'In the code, the blocks for costumes are under Looks.'
    ],
    chinese: {
      title: '造型和背景',
      short: '角色换上另一个造型，看起来就不一样了。舞台可以更换背景。',
      keywords: ['画', '绘制', '图片', '图像', '动画', '矢量图', '位图'],
      howTo: [
        '点击一个角色，再点击“造型”标签页。舞台的标签页叫“背景”。',
        '把鼠标移到左下角的圆形按钮上，从素材库或文件中添加，或者自己绘制。',
        '选择一个工具开始画。按 Ctrl+Z 撤销上一次更改。',
        '在列表中拖动造型，可以改变顺序。',
        '在代码里，造型的积木在“外观”中。'
      ]
    }
  },
  {
    id: 'sounds',
    category: 'Editor',
    title: 'Sounds',
    short: 'Every sprite and the stage can have sounds: from the library, from a file, or recorded by you.',
    keywords: ['music', 'record', 'microphone', 'voice', 'audio', 'volume', 'effect'],
    howTo: [
      'Click a sprite, then the tab Sounds.',
      'Point at the round button at the lower left to choose, upload or record a sound.',
      'Drag across the wave to select a part of the sound. Without a selection, buttons change all of it.',
      'In the code, play it with the blocks under Sound.'
    ],
    chinese: {
      title: '声音',
      short: '每个角色和舞台都可以有声音：来自素材库、文件，或者自己录制。',
      keywords: ['音乐', '录音', '麦克风', '音量', '音效'],
      howTo: [
        '点击一个角色，再点击“声音”标签页。',
        '把鼠标移到左下角的圆形按钮上，选择、上传或录制声音。',
        '在波形上拖动，选中声音的一部分。没有选中时，按钮会改变整个声音。',
        '在代码里，用“声音”中的积木播放它。'
      ]
    }
  }
];
