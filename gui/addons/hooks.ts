import type {Store, UnknownAction} from 'redux';
import {NamedPoint} from '../../common/named-point';
import type {CodeWorkspace, ScratchBlocks} from '../../platform/block-editor';
import {recolorCallbacks} from '../../ui/themes/gui-helpers';

/** What the editor offers to addons before and while they run. */
export const AddonHooks = {
  /** Called after every action of the store, with the states before and after it. */
  appStateReducer: (_action: UnknownAction, _before: any, _after: any): void => {},
  appStateStore: null as Store | null,
  /** The block editor library, once it is loaded; `blocklyCallbacks` then run, once each. */
  blockly: null as any,
  blocklyWorkspace: null as any,
  blocklyCallbacks: [] as Array<() => void>,
  /** Called after every applied theme, for pictures that recolour themselves. */
  recolorCallbacks
};

/** The code area is there, with its palette. Another one may follow it. */
export const codeAreaOpening = new NamedPoint((workspace: CodeWorkspace): void => {
  AddonHooks.blocklyWorkspace = workspace;
});

/** It is about to go, and still works. */
export const codeAreaClosing = new NamedPoint((workspace: CodeWorkspace): void => {
  if (AddonHooks.blocklyWorkspace === workspace) AddonHooks.blocklyWorkspace = null;
});

/** Waits until the editor has loaded the block editor for itself. */
export const getBlockly = (): Promise<ScratchBlocks> =>
  new Promise(resolve => {
    if (AddonHooks.blockly) resolve(AddonHooks.blockly);
    else AddonHooks.blocklyCallbacks.push(() => resolve(AddonHooks.blockly));
  });
