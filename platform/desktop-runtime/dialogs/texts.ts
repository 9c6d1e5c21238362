/**
 * Holds the dialogs' own texts in English and Chinese, and textsOf picks between them. Only the
 * exact locale 'zh-cn' gives Chinese; any other, or none, gives English. Where a text contains
 * {name}, the code that shows it puts in a file or folder name, so a translation has to keep that
 * placeholder as it is.
 */
const en = {
  ok: 'OK',
  open: 'Open',
  save: 'Save',
  cancel: 'Cancel',
  replace: 'Replace',
  openTitle: 'Open File',
  saveTitle: 'Save File',
  home: 'Home',
  desktop: 'Desktop',
  documents: 'Documents',
  downloads: 'Downloads',
  computer: 'Computer',
  name: 'Name',
  folder: 'Folder',
  folderAbove: 'Folder above',
  newFolder: 'New Folder',
  folderIsEmpty: 'There is nothing here to open.',
  noFolder: 'There is no folder “{name}”.',
  nothingThere: 'There is no file or folder “{name}”.',
  closedFolder: 'The folder “{name}” cannot be read.',
  noNewFolder: 'The folder “{name}” could not be made.',
  longName: 'The name “{name}” is too long.',
  noAnswer: 'The drive has not answered yet.',
  exists: '“{name}” already exists. Replace it?',
  saveFailed: 'The file could not be written',
  downloadFailed: 'The download broke off. The disk with your home folder, which every download passes, may be full.'
};

/**
 * Derived from the English texts, which makes them the list of what a translation needs: a key
 * added there is a type error in zhCn until it is translated.
 */
export type DialogTexts = typeof en;

const zhCn: DialogTexts = {
  ok: '确定',
  open: '打开',
  save: '保存',
  cancel: '取消',
  replace: '替换',
  openTitle: '打开文件',
  saveTitle: '保存文件',
  home: '主文件夹',
  desktop: '桌面',
  documents: '文档',
  downloads: '下载',
  computer: '计算机',
  name: '名称',
  folder: '文件夹',
  folderAbove: '上一级文件夹',
  newFolder: '新建文件夹',
  folderIsEmpty: '这里没有可以打开的文件。',
  noFolder: '没有“{name}”这个文件夹。',
  nothingThere: '没有“{name}”这个文件或文件夹。',
  closedFolder: '无法读取文件夹“{name}”。',
  noNewFolder: '无法创建文件夹“{name}”。',
  longName: '名称“{name}”太长。',
  noAnswer: '该驱动器还没有响应。',
  exists: '“{name}”已存在。要替换它吗？',
  saveFailed: '无法写入文件',
  downloadFailed: '下载中断。所有下载都会经过主文件夹所在的磁盘，它可能已满。'
};

/** The layer's own texts; everything else in a dialog comes from its caller. */
export const textsOf = (locale = 'en'): DialogTexts => (locale === 'zh-cn' ? zhCn : en);
