import type {BlockContainer} from './block-container';
import type {BlockFrame} from './block-frame';
import type {Comment} from './comment';
import type {RuntimeInterface} from './runtime-interface';
import type {Variable} from './variable';

/** What owns scripts, variables, comments and frames. */
export declare class Target {
  constructor(runtime: RuntimeInterface, blocks: BlockContainer);
  id: string;
  runtime: RuntimeInterface;
  blocks: BlockContainer;
  variables: Record<string, Variable>;
  comments: Record<string, Comment>;
  frames: Record<string, BlockFrame>;
  extensionStorage: Record<string, unknown>;
  /** Hat block id to its last value. */
  _edgeActivatedHatValues: Record<string, any>;
  getName(): string;
  lookupVariableById(id: string): Variable | undefined;
  lookupVariableByNameAndType(name: string, type?: string, skipStage?: boolean): Variable | undefined;
  lookupOrCreateVariable(id: string, name: string): Variable;
  lookupOrCreateList(id: string, name: string): Variable;
  lookupBroadcastMsg(id: string | null, name: string): Variable | undefined;
  createVariable(id: string, name: string, type: string, isCloud?: boolean): void;
  renameVariable(id: string, newName: string): void;
  deleteVariable(id: string): void;
  createComment(id: string, blockId: string | null, text: string, x: number | null, y: number | null,
    width: number, height: number, minimized?: boolean): void;
  createFrame(id: string, title: string, x: number, y: number, width: number, height: number,
    collapsed?: boolean, blocks?: string[]): void;
  getAllVariableNamesInScopeByType(type: string, skipStage?: boolean): string[];
  duplicateVariables(blocks?: BlockContainer): Record<string, Variable>;
  hasEdgeActivatedValue(hatId: string): boolean;
  updateEdgeActivatedValue(hatId: string, value: any): any;
  clearEdgeActivatedValues(): void;
  getCustomState(key: string): any;
  setCustomState(key: string, value: any): void;
  deleteMonitors(): void;
  dispose(): void;
}
