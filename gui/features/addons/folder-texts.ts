/** Of all addons that show folders. The addons page reads them, too. */
export const folderTexts = {
  en: {
    folder: 'Folder',
    'folder-name': 'Name of the folder:',
    'create-folder': 'create folder',
    'move-to': 'move to “{folder}”',
    'take-out': 'take out of the folder',
    'rename-folder': 'rename folder',
    'remove-folder': 'remove folder, keep what is in it'
  },
  'zh-cn': {
    folder: '文件夹',
    'folder-name': '文件夹名称：',
    'create-folder': '新建文件夹',
    'move-to': '移到“{folder}”',
    'take-out': '移出文件夹',
    'rename-folder': '重命名文件夹',
    'remove-folder': '解散文件夹（保留内容）'
  }
};
