/*
 * Holds the help text about the debugger in English and Chinese, as plain data.
 */
import type {Topic} from '../../../base/topic';

/**
 * Both languages give the same four steps in the same order. The quoted names, such as "log",
 * "breakpoint" and "Step", are those shown in the editor, so a renamed label has to change here
 * too.
 */
export const debuggerTopic: Topic = {
  id: 'debugger',
  category: 'Advanced',
  title: 'Find out why something goes wrong',
  short: 'The debugger stops a project where you want, lets it go on step by step and shows what your scripts report.',
  keywords: ['bug', 'error', 'breakpoint', 'log', 'step', 'slow'],
  howTo: [
    'Choose "Debugger" in the Tools menu.',
    'Put a "log" block from the category Addons into your script. What it says appears in the window.',
    'Put a "breakpoint" block where the project shall stop.',
    'Click "Step" to run one block after the other, and "Resume" to let the project go on.'
  ],
  chinese: {
    title: '找出哪里出了问题',
    short: '调试器可以让作品停在你指定的地方，一步一步地运行，并显示脚本报告的内容。',
    keywords: ['错误', '断点', '日志', '单步', '慢'],
    howTo: [
      '在“工具”菜单中选择“调试器”。',
      '从“插件”分类中拖出“日志”积木放进脚本，它的内容会显示在窗口中。',
      '在想让作品停下的地方放一个“断点”积木。',
      '点击“单步”逐个运行积木，点击“继续”让作品接着运行。'
    ]
  }
};
