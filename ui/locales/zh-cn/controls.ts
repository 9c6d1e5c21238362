/**
 * Chinese texts for the crash page, search fields and setting rows.
 */
export default {
  'ui.crashMessage.pageDescription': '此页面已停止工作。请重新加载后继续。',
  'ui.searchField.clear': '清除搜索',
  'ui.emptySearch': '没有找到“{query}”',
  'ui.settingRow.help': '点击查看帮助'
};
