/*
 * Holds help topics of the category "Editor": running, sprites, layout, looks, saving, sharing and
 * restoring. It is data for the topic list, which puts this array before all others, so its order
 * also decides what the help window shows by default. The steps quote menu entries and buttons as
 * plain text in both languages. Nothing ties these quotes to the real labels, so renaming a label
 * means changing the steps by hand.
 */
import type {Topic} from '../../../base/topic';

/**
 * Since this array comes first in the topic list, its first entry is what help shows when it opens
 * with no topic asked for and an empty search: the query finds all topics, none matches the
 * choice, and the first found is "run-project". Putting another topic in front changes that start
 * page. Keywords hold words a reader may type that the title lacks, also in several spellings,
 * such as "full screen" and "fullscreen", as neither contains the other. "sb3" stands only among
 * the English keywords, which a search in Chinese covers too.
 */
export const editorTopics: readonly Topic[] = [
  {
    id: 'run-project',
    category: 'Editor',
    title: 'Run and stop a project',
    short: 'The green flag starts all scripts that begin with "when flag clicked". The red button stops everything.',
    keywords: ['start', 'play', 'go', 'green flag', 'pause', 'stage', 'full screen', 'fullscreen'],
    howTo: [
      'Click the green flag above the stage, or press Ctrl+Enter.',
      'Click the pause button to hold everything, and click it again to go on.',
      'Click the red button to stop the project.',
      'Click the button at the far right to fill the window with the stage. Esc brings the editor back.'
    ],
    chinese: {
      title: '运行和停止作品',
      short: '点击绿旗，所有以“当绿旗被点击”开头的脚本就会开始运行。红色按钮让一切停下来。',
      keywords: ['开始', '播放', '绿旗', '暂停', '舞台', '全屏'],
      howTo: [
        '点击舞台上方的绿旗，或按 Ctrl+Enter。',
        '点击暂停按钮，一切都会停在原处；再点一次继续。',
        '点击红色按钮停止作品。',
        '点击最右边的按钮，舞台会占满窗口。按 Esc 回到编辑器。'
      ]
    }
  },
  {
    id: 'sprites',
    category: 'Editor',
    title: 'Sprites',
    short: 'Everything that acts on the stage is a sprite. Each has its own scripts, costumes and sounds.',
    keywords: ['character', 'figure', 'add', 'delete', 'restore', 'rename', 'size', 'direction'],
    howTo: [
      'Point at the round button with the plus under the stage and choose where the new sprite comes from.',
      'Click a sprite in the list to see its scripts.',
      'Change its name, place, size and direction in the fields above the list, or drag it on the stage.',
      'Right-click it in the list to duplicate, export or delete it.',
      'Deleted the wrong one? Choose "Restore Sprite" in the Edit menu.'
    ],
    chinese: {
      title: '角色',
      short: '在舞台上活动的都是角色。每个角色都有自己的脚本、造型和声音。',
      keywords: ['人物', '添加', '删除', '恢复', '改名', '大小', '方向'],
      howTo: [
        '把鼠标移到舞台下方带加号的圆形按钮上，选择新角色从哪里来。',
        '在列表中点击一个角色，就能看到它的脚本。',
        '在列表上方的栏目里更改名称、位置、大小和方向，也可以直接在舞台上拖动它。',
        '在列表中右键点击角色，可以复制、导出或删除它。',
        '删错了？在“编辑”菜单中选择“恢复角色”。'
      ]
    }
  },
  {
    id: 'stage-size',
    category: 'Editor',
    title: 'Make room for code or stage',
    short: 'The stage can be small, large or hidden, so that there is more room for your scripts.',
    keywords: ['layout', 'width', 'small stage', 'hide', 'resize'],
    howTo: [
      'Choose a size with the buttons above the stage, at the right.',
      'Or drag the edge between code and stage.',
      'Double-click the edge to return to the usual size.'
    ],
    chinese: {
      title: '给代码或舞台腾出空间',
      short: '舞台可以变小、变大或隐藏，这样脚本就有更多空间。',
      keywords: ['布局', '宽度', '小舞台', '隐藏', '大小'],
      howTo: ['用舞台右上方的按钮选择大小。', '也可以拖动代码区和舞台之间的边线。', '双击边线即可恢复通常的大小。']
    }
  },
  {
    id: 'appearance',
    category: 'Editor',
    title: 'Language and colors',
    short: 'The editor speaks other languages, and it can be dark.',
    keywords: ['chinese', 'english', 'translate', 'theme', 'dark mode', 'light', 'accent', 'wallpaper', 'font'],
    howTo: [
      'Click Settings at the top.',
      'Under Language, choose a language. It changes at once, and your project stays as it is.',
      'Under Theme, click "Edit my Ovelt settings" for light, dark and other colors.'
    ],
    chinese: {
      title: '语言和颜色',
      short: '编辑器会说其他语言，也可以换成深色。',
      keywords: ['中文', '英文', '翻译', '主题', '深色模式', '浅色', '强调色', '壁纸', '字体'],
      howTo: [
        '点击顶部的“设置”。',
        '在“语言”中选择一种语言。界面会立刻改变，作品保持原样。',
        '在“主题”中点击“编辑我的 Ovelt 设置”，选择浅色、深色或其他颜色。'
      ]
    }
  },
  {
    id: 'save-project',
    category: 'Editor',
    title: 'Save and open projects',
    short: 'A project is one file on your computer. You can copy it, send it to others and open it again at any time.',
    keywords: ['file', 'load', 'sb3', 'download', 'new'],
    howTo: [
      'Write a name for your project into the field at the top.',
      'Press Ctrl+S. The first time, choose a place for the file.',
      'From then on Ctrl+S writes into the same file.',
      'To open a project, choose "Load from your computer" in the File menu, or drop its file onto the window.'
    ],
    chinese: {
      title: '保存和打开作品',
      short: '作品是电脑上的一个文件。你可以复制它、发给别人，也可以随时再打开。',
      keywords: ['文件', '加载', '下载', '新建'],
      howTo: [
        '在顶部的输入框里给作品起个名字。',
        '按 Ctrl+S。第一次保存时，选择文件存放的位置。',
        '以后再按 Ctrl+S，就会写入同一个文件。',
        '要打开作品，请在“文件”菜单中选择“从电脑加载”，或把文件拖到窗口中。'
      ]
    }
  },
  {
    id: 'give-project',
    category: 'Editor',
    title: 'Give a game to others',
    short: 'A packaged game is one file that your friends open without this editor.',
    keywords: ['friend', 'share', 'send', 'publish', 'package', 'html', 'web page'],
    howTo: [
      'Choose "Package project" in the File menu.',
      'Leave "Plain HTML" chosen under "Environment", and click "Package" at the end of the page.',
      'Send the new file to a friend. It opens in any web browser.',
      'Friends who have this editor can go on building the game, too: send them the file of the project itself.'
    ],
    chinese: {
      title: '把游戏送给别人',
      short: '打包后的游戏是一个文件，你的朋友不需要这个编辑器就能打开。',
      keywords: ['朋友', '分享', '发送', '发布', '打包', '网页'],
      howTo: [
        '在“文件”菜单中选择“打包作品”。',
        '在“环境”中保留“纯 HTML”，然后点击页面末尾的“打包”。',
        '把新文件发给朋友，用任何网页浏览器都能打开。',
        '有这个编辑器的朋友还可以继续制作这个游戏：把作品文件本身发给他们。'
      ]
    }
  },
  {
    id: 'restore-points',
    category: 'Editor',
    title: 'Restore an earlier version',
    short: 'While you work, the editor keeps earlier versions of your project on this computer.',
    keywords: ['backup', 'recover', 'crash', 'lost', 'history', 'restore point'],
    howTo: [
      'Choose "Restore points" in the File menu.',
      'Find the version by its picture and time, and open it.',
      'Before you try something daring, choose "Create restore point" in the File menu.'
    ],
    chinese: {
      title: '恢复较早的版本',
      short: '在你工作时，编辑器会把作品较早的版本保存在这台电脑上。',
      keywords: ['备份', '找回', '崩溃', '丢失', '历史', '还原点'],
      howTo: [
        '在“文件”菜单中选择“还原点”。',
        '根据图片和时间找到那个版本，然后打开它。',
        '在大胆尝试之前，先在“文件”菜单中选择“创建还原点”。'
      ]
    }
  }
];
