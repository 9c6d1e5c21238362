import type {CodeWorkspace} from '../../../platform/block-editor';
import {ScratchBlocksLoader} from '../scratch-blocks-loader';

/** The code area's; null while there is none. */
export const mainWorkspace = (): CodeWorkspace | null =>
  ScratchBlocksLoader.isLoaded() ? ScratchBlocksLoader.get().getMainWorkspace() : null;
