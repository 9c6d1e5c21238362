/**
 * Chinese texts for the asset list, its preview and its questions, merged by id with the other
 * files of this folder. Names in braces are filled in when shown, so they must match those of the
 * English message.
 */
export default {
  'vn.assets.title': '素材',
  'vn.assets.add': '添加文件',
  'vn.assets.newFolder': '新建文件夹',
  'vn.assets.newFolderPrompt': '文件夹名称',
  'vn.assets.destination': '添加到 {folder}',
  'vn.assets.total': '{count} 个文件 - {size}',
  'vn.assets.none': '把文件拖到这里、粘贴文件，或点击“添加文件”。在积木加载素材之前，它们不占用运行时间。',
  'vn.assets.noSelection': '选择一个文件即可预览',
  'vn.assets.noPreview': '无法预览',
  'vn.assets.metaPath': '路径',
  'vn.assets.metaFormat': '格式',
  'vn.assets.metaSize': '大小',
  'vn.assets.metaChecksum': 'MD5 校验值',
  'vn.assets.export': '导出',
  'vn.assets.deleteButton': '删除',
  'vn.assets.delete': '确定要删除“{asset}”吗？使用它的积木将无法工作。'
};
