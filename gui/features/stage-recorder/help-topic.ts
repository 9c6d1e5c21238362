/*
 * Describes the video recorder as a help topic, in English and with a Chinese title, summary,
 * keywords and steps. The steps quote labels such as "Start recording" word for word, so a change
 * to such a label in the recorder's window has to be repeated here.
 */
import type {Topic} from '../../base/topic';

export const recorderTopic: Topic = {
  id: 'record-video',
  category: 'Advanced',
  title: 'Make a video of your project',
  short: "The video recorder writes what happens on the stage into a file, with the project's sound and your voice.",
  keywords: ['record', 'recorder', 'film', 'movie', 'capture', 'screen', 'microphone', 'webm'],
  howTo: [
    'Open the settings, choose the page "Menu Bar" and turn on "Show project video recorder".',
    'Click "Record" in the menu bar and choose how long the video may be.',
    'Click "Start recording", then the green flag.',
    'Stop the project to end the video. The file is then offered to you.'
  ],
  chinese: {
    title: '把作品录成视频',
    short: '录像机会把舞台上发生的一切写入文件，还可以录下作品的声音和你的解说。',
    keywords: ['录制', '录像', '录屏', '影片', '麦克风', '解说'],
    howTo: [
      '打开设置，选择“菜单栏”页面，打开“显示作品录像机”。',
      '点击菜单栏中的“录制”，选择视频最长多久。',
      '点击“开始录制”，再点击绿旗。',
      '停止作品，录制就会结束，然后你会得到视频文件。'
    ]
  }
};
