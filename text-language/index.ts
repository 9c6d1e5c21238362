/** What the pages use of this folder. */
export {buildProject, buildSb3FromPlinkenTree, type BuiltProject} from './pack/build-sb3';
export {writeProjectToPlinkenTree, type CapturedProject} from './write/write-tree';
export {findTargetOfFolder, folderNames, MAIN_FILE, mayHaveFolder, spriteNameIn} from './source-tree';
