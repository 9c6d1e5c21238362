import type {Store, UnknownAction} from 'redux';
import type {ScratchBlocks} from '../../platform/block-editor';
import {recolorCallbacks} from '../../ui/themes/gui-helpers';
import {pageStore} from './page-store';
import {mainWorkspace} from './workspace/main-workspace';

/** What the editor offers to addons before and while they run. */
export const AddonHooks = {
  /** Called after every action of the store, with the states before and after it. */
  appStateReducer: (_action: UnknownAction, _before: any, _after: any): void => {},
  get appStateStore(): Store | null {
    return pageStore();
  },
  /** The block editor library, once it is loaded; `blocklyCallbacks` then run, once each. */
  blockly: null as any,
  get blocklyWorkspace(): any {
    return mainWorkspace();
  },
  blocklyCallbacks: [] as Array<() => void>,
  /** Called after every applied theme, for pictures that recolour themselves. */
  recolorCallbacks
};

/** Waits until the editor has loaded the block editor for itself. */
export const getBlockly = (): Promise<ScratchBlocks> =>
  new Promise(resolve => {
    if (AddonHooks.blockly) resolve(AddonHooks.blockly);
    else AddonHooks.blocklyCallbacks.push(() => resolve(AddonHooks.blockly));
  });
