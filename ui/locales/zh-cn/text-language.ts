/** How far writing a project as text, or building it, has come. */
export default {
  'vn.git.readingProject': '正在读取作品……',
  'vn.git.writingPlinken': '正在写入 plinken 源码……',
  'vn.git.writingAssets': '正在写入 {spriteName} 的素材……',
  'vn.git.rebuildingPlinken': '正在从 plinken 重新构建作品……',
  'vn.git.compressing': '正在压缩作品……'
};
