/**
 * Chinese texts for the progress of repository work and for choosing between the user's text and
 * the project. `{files}` takes the names of the texts that would be lost.
 */
export default {
  'vn.git.computing': '正在计算文件状态…',
  'vn.git.staging': '正在暂存文件…',
  'vn.git.initializing': '正在初始化仓库…',
  'vn.git.savingSnapshot': '正在保存项目快照…',
  'vn.git.convertingPlinken': '正在将项目转换为 plinken…',
  'vn.git.commit': '正在创建提交…',
  'vn.git.initialCommit': '初始化仓库',
  'vn.git.replaceText.title': '替换尚未保存的文本？',
  'vn.git.replaceText': '这些文本不在任何项目或提交中，将会丢失：{files}',
  'vn.git.conflict.text': '你的文本',
  'vn.git.conflict.project': '项目',
  'vn.git.markersLeft': '这里有两个版本，请选择其中一个。'
};
