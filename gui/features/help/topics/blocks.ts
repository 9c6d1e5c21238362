/*
 * Holds the help topics of the category "Blocks" as plain data, each with English texts and their
 * Chinese counterparts. The topic list spreads this array into its own, the search goes through
 * the result, and the help window shows one topic at a time. Nothing here runs, but other code
 * relies on some of the content: a command opens "blocks-palette" by its id, and the help test
 * expects certain topics for certain words. An id must be unique among all help topics, not just
 * in this array.
 */
import type {Topic} from '../../../base/topic';

/**
 * The order counts: "variables" stands before "high-score", and the help test expects them in that
 * order for "score" and for "得分". Neither the Chinese title nor the short text of "high-score"
 * contains "得分", but its keywords do. Each topic needs as many Chinese steps as English ones. The
 * last step of "high-score" is two strings joined by a plus, yet it is one array entry, so the
 * count is 4 to 4; a comma in place of the plus would make it 5 to 4 and fail the test. Keyword
 * lists may differ in length.
 */
export const blockTopics: readonly Topic[] = [
  {
    id: 'blocks-palette',
    category: 'Blocks',
    title: 'Blocks palette',
    short:
      'All blocks that you can use stand in the palette at the left of the code area, sorted by what they do. ' +
      'Each color is one category.',
    keywords: ['toolbox', 'category', 'drag', 'delete'],
    howTo: [
      'Click a category, such as Motion, to jump to its blocks.',
      'Drag a block into the code area and let it snap below another one.',
      'Drag blocks back onto the palette to delete them.',
      'To try a block at once, click it in the palette.'
    ],
    chinese: {
      title: '积木面板',
      short: '代码区左侧的面板里有所有可用的积木，按用途分类。每种颜色代表一个分类。',
      keywords: ['工具箱', '分类', '拖动', '删除'],
      howTo: [
        '点击一个分类，例如“运动”，即可跳到该类积木。',
        '把积木拖到代码区，让它吸附在另一个积木下方。',
        '把积木拖回面板即可删除。',
        '想立刻试一试某个积木，在面板中点击它。'
      ]
    }
  },
  {
    id: 'scripts',
    category: 'Blocks',
    title: 'Build scripts',
    short: 'Blocks that hang together are a script. They run from top to bottom.',
    keywords: ['code', 'snap', 'duplicate', 'copy', 'comment', 'undo', 'clean up', 'frame'],
    howTo: [
      'Begin with a block with a round top from Events: it says when the script runs.',
      'Drag a block to take along all that hang below it.',
      'Right-click a block to duplicate it, to delete it or to write a comment.',
      'Right-click the empty code area and choose "Clean up Blocks" to put all scripts in order.',
      'Ctrl+Z takes back the last change.'
    ],
    chinese: {
      title: '搭建脚本',
      short: '连在一起的积木就是一个脚本，从上到下运行。',
      keywords: ['代码', '拼接', '复制', '注释', '撤销', '整理'],
      howTo: [
        '先从“事件”中拖出一个圆顶的积木：它决定脚本什么时候运行。',
        '拖动一个积木，挂在它下面的积木也会一起移动。',
        '右键点击积木，可以复制、删除它，或添加注释。',
        '右键点击代码区的空白处，选择“整理积木”，所有脚本就会排列整齐。',
        '按 Ctrl+Z 撤销上一次更改。'
      ]
    }
  },
  {
    id: 'keyboard-scripts',
    category: 'Blocks',
    title: 'Build scripts without a mouse',
    short: 'Tab leads from the categories to the palette and on to the scripts. Screen readers read all of them aloud.',
    keywords: ['keyboard', 'accessibility', 'screen reader', 'blind', 'arrow keys', 'tab'],
    howTo: [
      'In the palette, choose a block with the arrow keys or type how it begins. Enter adds it where you were last in the scripts.',
      'In the scripts, up and down lead from block to block, left and right through the values and free places of a block.',
      'Enter edits a value. At a free place it leads to the palette, and Shift+F10 opens the menu of a block.',
      'Delete removes a block, and Ctrl+Z brings it back.',
      'Shift+Tab leads back from the scripts to the palette.'
    ],
    chinese: {
      title: '不用鼠标搭建脚本',
      short: '按 Tab 键从分类到积木面板，再到脚本。屏幕阅读器可以朗读全部内容。',
      keywords: ['键盘', '无障碍', '屏幕阅读器', '方向键'],
      howTo: [
        '在积木面板中，用方向键选择积木，或输入它开头的文字。按回车键，积木就会加到你上次在脚本中所在的位置。',
        '在脚本中，上下键在积木之间移动，左右键在积木的值和空位之间移动。',
        '按回车键编辑值。在空位上按回车键会回到积木面板，按 Shift+F10 打开积木的菜单。',
        '按 Delete 键删除积木，按 Ctrl+Z 恢复。',
        '按 Shift+Tab 从脚本回到积木面板。'
      ]
    }
  },
  {
    id: 'variables',
    category: 'Blocks',
    title: 'Variables and lists',
    short: 'A variable remembers one value, such as the score. A list remembers many, in order.',
    keywords: ['score', 'count', 'data', 'store', 'monitor', 'slider'],
    howTo: [
      'Click Variables in the palette, then "Make a Variable" or "Make a List".',
      'Give it a name, and choose whether all sprites or only this one can use it.',
      'Use its blocks to change it and to read it.',
      'The box in front of its name in the palette shows it on the stage. Right-click it there for a slider.'
    ],
    chinese: {
      title: '变量和列表',
      short: '变量记住一个值，例如得分。列表按顺序记住许多值。',
      keywords: ['得分', '计数', '数据', '存储', '滑杆'],
      howTo: [
        '在面板中点击“变量”，然后点击“建立一个变量”或“建立一个列表”。',
        '给它起个名字，并选择所有角色都能用，还是只有这个角色能用。',
        '用它的积木来更改和读取它。',
        '勾选面板中它名字前面的方框，它就会显示在舞台上。在舞台上右键点击它，可以换成滑杆。'
      ]
    }
  },
  {
    id: 'high-score',
    category: 'Blocks',
    title: 'A high score that stays',
    short: 'A variable keeps its value when the game starts anew, unless a script sets it back.',
    keywords: ['record', 'best', 'keep', 'cloud variable'],
    howTo: [
      'Click Variables in the palette, then "Make a Variable". Call it "high score" and tick "Cloud variable".',
      'Where the game ends, add an "if" block: if "score" is greater than "high score", set "high score" to "score".',
      'Do not set "high score" where the game starts.',
      'Save the project after playing, and its file keeps the high score. ' +
        'A packaged game keeps it on the computer of each player.'
    ],
    chinese: {
      title: '保留最高分',
      short: '游戏重新开始时，变量会保留它的值，除非有脚本把它改回去。',
      keywords: ['得分', '记录', '最好成绩', '云变量'],
      howTo: [
        '在面板中点击“变量”，然后点击“建立一个变量”。把它命名为“最高分”，并勾选“云变量”。',
        '在游戏结束的地方加一个“如果”积木：如果“得分”大于“最高分”，就将“最高分”设为“得分”。',
        '不要在游戏开始的地方设置“最高分”。',
        '玩过之后保存作品，文件就会保留最高分。打包后的游戏会把它保存在每个玩家的电脑上。'
      ]
    }
  },
  {
    id: 'messages',
    category: 'Blocks',
    title: 'Messages between sprites',
    short:
      'With a message one sprite tells all others that something has happened: the game is over, the next level begins.',
    keywords: ['broadcast', 'receive', 'event', 'signal', 'game over', 'level'],
    howTo: [
      'Drag "broadcast" from Events to the place in a script where it happens.',
      'Click the message in the block, then "New message", and say what happened, such as "game over".',
      'In every sprite that has something to do then, begin a script with "when I receive" and choose the same message.',
      '"broadcast and wait" goes on only when all these scripts have ended.'
    ],
    chinese: {
      title: '角色之间的消息',
      short: '一个角色用消息告诉其他所有角色发生了什么：游戏结束，或者下一关开始。',
      keywords: ['广播', '接收', '事件', '信号', '游戏结束', '关卡'],
      howTo: [
        '从“事件”中把“广播”拖到脚本里事情发生的地方。',
        '点击积木上的消息，再点击“新消息”，写下发生了什么，例如“游戏结束”。',
        '在每个这时要做些什么的角色里，用“当接收到”开始一段脚本，并选择同一个消息。',
        '“广播并等待”会等到这些脚本全部结束，才继续往下运行。'
      ]
    }
  },
  {
    id: 'clones',
    category: 'Blocks',
    title: 'Many of one sprite: clones',
    short: 'A clone is a copy of a sprite that lives while the project runs: snowflakes, shots, a crowd of enemies.',
    keywords: ['copy', 'duplicate', 'spawn', 'bullet', 'enemies'],
    howTo: [
      'Drag "create clone of myself" from Control into a script of the sprite, for example into a "repeat" block.',
      'Put what each clone does below "when I start as a clone".',
      'End that script with "delete this clone", so that they do not become too many.',
      'To see the clones alone, hide the sprite itself, and begin the script of the clones with "show".'
    ],
    chinese: {
      title: '同一个角色的许多个：克隆体',
      short: '克隆体是角色的副本，只在作品运行时存在：雪花、子弹、一大群敌人。',
      keywords: ['克隆', '复制', '生成', '子弹', '敌人'],
      howTo: [
        '从“控制”中把“克隆自己”拖到角色的脚本里，例如放进“重复执行”积木。',
        '把每个克隆体要做的事放在“当作为克隆体启动时”下面。',
        '用“删除此克隆体”结束这段脚本，这样克隆体就不会太多。',
        '如果只想看到克隆体，就把角色本身隐藏，并在克隆体的脚本开头放上“显示”。'
      ]
    }
  },
  {
    id: 'my-blocks',
    category: 'Blocks',
    title: 'Make your own blocks',
    short: 'A block of your own stands for a whole script. Use it as often as you like, and change it in one place.',
    keywords: ['custom block', 'function', 'procedure', 'define', 'input'],
    howTo: [
      'Click My Blocks in the palette, then "Make a Block".',
      'Write its name. Add inputs for what is different each time, such as a number.',
      'Click OK and put blocks below the new "define" block.',
      'Drag inputs out of the "define" block to use them.',
      'Your block now stands under My Blocks.'
    ],
    chinese: {
      title: '自制积木',
      short: '自制积木代表一整段脚本。想用多少次都行，要修改时只改一处。',
      keywords: ['函数', '过程', '定义', '参数', '输入项'],
      howTo: [
        '在面板中点击“自制积木”，然后点击“制作新的积木”。',
        '写下它的名字。每次会不同的内容，例如数字，可以添加为输入项。',
        '点击“完成”，把积木放到新的“定义”积木下面。',
        '从“定义”积木中拖出输入项来使用。',
        '现在，你的积木就在“自制积木”分类里了。'
      ]
    }
  }
];
