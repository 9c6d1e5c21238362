/** What the pages use of this folder. */
export {buildProjectFiles, buildSb3FromPlinkenTree} from './pack/build-sb3';
export {writeProjectToPlinkenTree} from './write/write-tree';
export {findTargetOfFolder, folderNames} from './source-tree';
