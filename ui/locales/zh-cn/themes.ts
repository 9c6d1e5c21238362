/**
 * Chinese names for the accent colours, the themes and the menu bar's alignment. Ids must be
 * unique across the folder, since merging keeps only one text for each.
 */
export default {
  'vn.accentGroup.colors': '颜色',
  'zp.accent.red': '红色',
  'zp.accent.orange': '橙色',
  'zp.accent.yellow': '黄色',
  'zp.accent.green': '绿色',
  'zp.accent.green-tea': '绿茶色',
  'zp.accent.pale-blue': '淡蓝色',
  'zp.accent.blue': '蓝色',
  'zp.accent.purple': '紫色',
  'zp.accent.eggplant-purple': '茄紫色',
  'zp.accent.pink': '粉色',
  'zp.theme.gui.light': '浅色',
  'zp.theme.gui.dark': '深色',
  'zp.theme.gui.midnight': '午夜',
  'zp.menuBar.align.left': '靠左',
  'zp.menuBar.align.center': '居中'
};
