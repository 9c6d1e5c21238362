import type * as Blockly from 'blockly/core';
import type {DeferredScript} from './augment';
import type {BlockRecords} from './block-records';
import type {BlockComment} from './comments';
import type {Frame} from './frames';
import type * as Points from './points';
import type {ScriptEdit, VariableScope} from './script-edits';
import type {BlockShape} from './shape';
import type {PalettePlace} from './toolbox';

// These work without the library's code.
export {roomBesideFrames} from './frame-room';
export {blockXml, buildToolboxXml, type ToolboxContents, type ToolboxExtension} from './toolbox-xml';
export {coreBlocks, messageKey, type BlockPart, type CoreBlock, type CoreCategory} from './core-blocks';
export {defaultBlockColours, type BlockColours, type CategoryColours} from '../../common/block-colours';
export {
  changesScripts,
  isScriptEdit,
  readEventRecord,
  writeEventRecord,
  type ScriptEdit,
  type ScriptEditType
} from './script-edits';

/**
 * The block editor: scripts on a workspace, their palette, fields and menus. The library is large, so a page loads it
 * when it first shows code; every call gives the same object. Its members may be replaced, and the library calls them
 * through this object.
 */
export async function loadScratchBlocks(): Promise<ScratchBlocks> {
  return (await import('./library')).scratchBlocks;
}

type Library = typeof Blockly;
export type WorkspaceEvent = Blockly.Events.Abstract & {type: string; blockId?: string; element?: string};

export interface ScratchBlocks extends Omit<
  Library,
  | 'inject'
  | 'getMainWorkspace'
  | 'Events'
  | 'Xml'
  | 'ContextMenu'
  | 'Variables'
  | 'Procedures'
  | 'WidgetDiv'
  | 'DropDownDiv'
  | 'Css'
  | 'Msg'
  | 'Flyout'
  | 'Toolbox'
  | 'VerticalFlyout'
  | 'Gesture'
  | 'FieldNumber'
  | 'svgResize'
> {
  /** Lets menus read sprites, costumes, sounds and variables from the virtual machine. Returns the library. */
  bindBlockEditorToVm(vm: MenuSource, useCatBlocks?: boolean): ScratchBlocks;
  /** Puts a workspace into an element. The first one with a palette becomes the main workspace. */
  inject(container: Element | string, options?: WorkspaceOptions): CodeWorkspace;
  getMainWorkspace(): CodeWorkspace | null;
  readonly mainWorkspace: CodeWorkspace | null;
  svgResize(workspace: CodeWorkspace): void;
  /** Closes menus, field editors and tooltips. */
  hideChaff(onlyClosePopups?: boolean): void;
  /** Asks every category with a status button whether its device is connected. */
  refreshStatusButtons(workspace: CodeWorkspace): void;
  /** Tells listeners at once of all changes that wait for the next frame. */
  deliverEvents(): void;

  ScratchMsgs: {
    currentLocale: string;
    setLocale(locale: string): void;
    translate(key: string, fallback: string): string;
    /** The English texts, whatever language is in use. */
    readonly english: Readonly<Record<string, string>>;
  };
  /** The texts of blocks and menus by upper-case key, "%1" standing for inputs; may be written. */
  Msg: Record<string, string>;
  /** The colours in use; change them with `overrideColours`. */
  Colours: Record<string, any>;
  overrideColours(colours: Record<string, any>): void;
  /**
   * Gives a workspace and its palette other colours, and pictures of another folder, while they are shown. Blocks with
   * colours of their own take them from their definition, so that one has to be changed before.
   */
  changeLooks(workspace: CodeWorkspace, colours: Record<string, any>, media: string): void;
  /** Sizes, texts and input shapes of blocks, also of those to come. What is not named stays. */
  changeShape(workspace: CodeWorkspace | null, changes: Partial<BlockShape>): void;
  Css: Library['Css'] & {inject(hasCss: boolean, pathToMedia: string): void};

  /** Asks the user for a name; replaced by the page. `type` is the variable type, none for other questions. */
  prompt(
    message: string,
    defaultValue: string,
    callback: PromptCallback,
    title?: string,
    type?: string,
    /** Who may use it now, when it gets another name. */
    owners?: {isLocal: boolean; isCloud: boolean}
  ): void;
  statusButtonCallback(extensionId: string): void;
  /** Opens the sound recorder; without one, sound menus do not offer it. */
  recordSoundCallback: (() => void) | null;
  FieldColourSlider: (new (...args: any[]) => Blockly.Field) & {
    activateEyedropper_: ((done: (colour: string) => void) => void) | null;
  };

  Events: Omit<Library['Events'], 'fromJson'> & {fromJson(json: object, workspace: Blockly.Workspace): WorkspaceEvent};
  Xml: {
    textToDom(text: string): Element;
    domToText(element: Node): string;
    /** With all that it holds, however long the script is. */
    copyXml(element: Element): Element;
    workspaceToDom(workspace: Blockly.Workspace, noIds?: boolean): Element;
    blockToDom(block: Blockly.Block, noIds?: boolean): Element;
    blockToDomWithXY(block: Blockly.Block, noIds?: boolean): Element;
    /** The script that begins with this block, from what the virtual machine keeps. */
    recordsToDom(records: BlockRecords, first: string): Element | null;
    /** Builds and draws a script; gives its top block. */
    domToBlock(element: Element, workspace: Blockly.Workspace): CodeBlock;
    /** Adds variables, scripts, comments and frames to a workspace; gives the ids of the new top blocks. */
    domToWorkspace(element: Element, workspace: Blockly.Workspace): string[];
    clearWorkspaceAndLoadFromXml(element: Element, workspace: CodeWorkspace): string[];
    /**
     * Shows the scripts in view at once and builds the others in idle moments, or once the view comes near while
     * `VIRTUAL_CULLING_ENABLED` is on. No event of it reaches a listener. `records` are the blocks by id, if known.
     */
    clearWorkspaceAndLoadFromXmlDeferred(
      element: Element,
      workspace: CodeWorkspace,
      options?: {onDone?(): void},
      records?: BlockRecords | null
    ): DeferredLoad;
    VIRTUAL_CULLING_ENABLED: boolean;
    /**
     * Shows edits that were made to the records, not here. No listener hears of them. Scripts that hold the `busy` block
     * stay as they are; the answer is what has to be shown later.
     */
    followEdits(
      workspace: CodeWorkspace,
      records: BlockRecords,
      edits: readonly ScriptEdit[],
      busy?: string | null
    ): ScriptEdit[];
    /**
     * Of blocks that are shown beside their script because they do not fit in it: the moves that make the records agree,
     * before the edit reaches them.
     */
    takeLooseBlocks(workspace: CodeWorkspace, edit: ScriptEdit): ScriptEdit[];
    /** After somebody else has edited a custom block of all sprites, our own edits of such blocks cannot be undone. */
    forgetSharedSignatures(workspace: CodeWorkspace): void;
    /** Lets one step of undo take back scripts and frames that were added to the records for the user, and are shown. */
    noteAddition(workspace: CodeWorkspace, edits: readonly ScriptEdit[]): void;
    /** Names of sprites, costumes and sounds change outside the workspace: what comes back by undo has the new ones. */
    renameInSteps(workspace: CodeWorkspace, fields: readonly string[], oldName: string, newName: string): void;
  };

  Variables: {
    SCALAR_VARIABLE_TYPE: '';
    LIST_VARIABLE_TYPE: 'list';
    BROADCAST_MESSAGE_VARIABLE_TYPE: 'broadcast_msg';
    /** Asks for a name through `prompt` and creates the variable; `done` gets its id, or null. */
    createVariable(workspace: CodeWorkspace, done?: ((id: string | null) => void) | null, type?: string): void;
    renameVariable(workspace: CodeWorkspace, variable: CodeVariable, done?: (name: string | null) => void): void;
    deleteVariable(workspace: CodeWorkspace, variable: CodeVariable): void;
  };
  Procedures: {
    /** The palette of "My Blocks" as XML elements. */
    flyoutCategory(workspace: CodeWorkspace): Element[];
    createProcedureDefCallback_(workspace: CodeWorkspace): void;
    editProcedureCallback_(block: CodeBlock): void;
    /**
     * Opens the page's dialog with a signature; `done` gets the edited signature, or nothing. `oldCode` is that of a
     * procedure which is there already.
     */
    externalProcedureDefCallback(mutation: Element, done: (mutation?: Element | null) => void, oldCode?: string): void;
    /** Called when a procedure was made or edited that all sprites share, or did before. */
    externalGlobalProcedureEditCallback(oldCode: string, mutation: Element): void;
    /** Whether scripts beside the shown ones call it. */
    isGlobalProcedureUsed(code: string): boolean;
    /** Leads to its definition on the stage. */
    showGlobalProcedure(code: string): void;
    /** Signatures on the stage that every sprite may call. */
    setGlobalProcedureMutations(mutations: Element[]): void;
  };
  /** Where the page adds to menus, drags, drawing and more; see points.ts. */
  points: typeof Points;
  defineExtensionDynamicBlock(
    library: ScratchBlocks,
    category: object,
    item: object,
    opcode: string,
    theme?: unknown
  ): object;
  /** Arrows that add or remove inputs of operators. */
  OperatorUtils: {arrowsHidden: boolean; setArrowsHidden(hidden: boolean): void};

  ContextMenu: {
    /** Every context menu of the editor opens through this function. */
    show(event: Event, entries: MenuEntry[], rtl?: boolean): void;
    hide(): void;
    /** The open menu, if any. */
    getMenu(): object | null;
  };
  WidgetDiv: Library['WidgetDiv'];
  DropDownDiv: Library['DropDownDiv'] & Record<string, any>;

  /** Called around every drag of blocks; meant to be wrapped. */
  BlockDragger: {prototype: {startBlockDrag(...args: any[]): void; endBlockDrag(...args: any[]): void}};
  DELETE_AREA_NONE: null;
  DELETE_AREA_TRASH: 1;
  DELETE_AREA_TOOLBOX: 2;
  Gesture: Library['Gesture'];
  Flyout: Library['Flyout'];
  VerticalFlyout: Library['VerticalFlyout'];
  Toolbox: Library['Toolbox'];
  FieldNumber: Library['FieldNumber'];

  /** The clipboard; the page wraps the three operations. */
  copy_(toCopy: unknown, single?: boolean): void;
  duplicate_(toDuplicate: unknown): void;
  /** A copy that lies on its block, for a drag to take along; `single` without what is below. */
  copyInPlace(block: CodeBlock, single?: boolean): CodeBlock;
  onKeyDown_(event: KeyboardEvent): void;
  clipboardXml_: Element | null;
  clipboardSource_: CodeWorkspace | null;
}

export interface DeferredLoad {
  cancel(): void;
}
export interface MenuEntry {
  text: string | HTMLElement;
  enabled?: boolean;
  callback?: () => void;
  separator?: boolean;
  /** Such entries stand last. */
  deletes?: boolean;
}
export type PromptCallback = (
  name: string | null,
  namesInUse?: string[],
  options?: {scope?: 'global' | 'local'; isCloud?: boolean}
) => void;

/** What menus read of the virtual machine. */
export interface MenuSource {
  runtime: any;
  editingTarget: any;
  [member: string]: any;
}

export interface WorkspaceOptions extends Omit<Blockly.BlocklyOptions, 'toolbox' | 'zoom' | 'grid'> {
  /** Toolbox XML; none makes a workspace without a palette unless a default toolbox is set. */
  toolbox?: string | Element | null;
  colours?: Record<string, any>;
  zoom?: Blockly.BlocklyOptions['zoom'];
  grid?: Blockly.BlocklyOptions['grid'];
  [further: string]: any;
}

export interface CodeVariable {
  name: string;
  type: string;
  isLocal: boolean;
  isCloud: boolean;
  getId(): string;
  getName(): string;
}

export type CodeBlock = Blockly.BlockSvg;
export type CodeComment = BlockComment;
export type CodeFrame = Frame;
export type {DeclarationBlock} from './blocks/declaration';
export type {BlockRecords, BlockShape, DeferredScript, VariableScope};

export interface CodeWorkspace extends Omit<
  Blockly.WorkspaceSvg,
  'getFlyout' | 'getToolbox' | 'getCommentById' | 'updateToolbox'
> {
  getFlyout(own?: boolean): CodeFlyout | null;
  getToolbox(): CodeToolbox | null;
  getCommentById(id: string): CodeComment | null;

  updateToolbox(xml: string | Element): void;
  /** While on, the palette follows new variables and procedures by itself. */
  toolboxRefreshEnabled_: boolean;
  setToolboxRefreshEnabled(enabled: boolean): void;
  refreshToolboxSelection(): void;
  /** Offers the return block and reporters among the procedures. */
  enableProcedureReturns(): void;

  createVariable(name: string, type?: string, id?: string | null, isLocal?: boolean, isCloud?: boolean): CodeVariable;
  getVariableById(id: string): CodeVariable | null;
  renameVariableById(id: string, name: string): void;
  /** Hands a variable to all sprites or to this one alone, with its value, its monitor and its blocks. */
  changeVariableScope(id: string, scope: VariableScope): void;
  /** Asks first when several blocks use the variable. */
  deleteVariableById(id: string): void;
  getVariableUsesById(id: string): CodeBlock[];
  deleteVariableInternal_(variable: CodeVariable, uses?: CodeBlock[]): void;
  /** Takes a variable away without its blocks, which follow edits of their own. */
  forgetVariable(id: string): void;

  /** Sounds of pressing, joining and deleting blocks. */
  switchSounds(on: boolean): void;
  glowStack(id: string, on: boolean): void;
  glowBlock(id: string, on: boolean): void;
  /** Shows a value beside a block. */
  reportValue(id: string, value: string, fullValue?: unknown): void;
  /** Lets a block follow the pointer until the next click or release. */
  startDragWithFakeEvent(event: PointerEvent | MouseEvent, block: CodeBlock): void;
  currentGesture_: Blockly.Gesture | null;
  isDeleteArea(event: PointerEvent | MouseEvent): 1 | 2 | null;
  /** Adds a copied block or comment near its original, or in the middle of the view when it has no position. */
  paste(element: Element): void;

  hasUndoStack(): boolean;
  hasRedoStack(): boolean;
}

export interface CodeFlyout extends Omit<Blockly.VerticalFlyout, 'getWidth' | 'getWorkspace'> {
  getWorkspace(): CodeWorkspace;
  getWidth(): number;
  /** A finite number sets a user width, anything else gives the flyout its own width again. */
  setWidth(width: number | null): void;
  /** Leaves room below the palette for something of the page. */
  setFooterHeight(height: number): void;
  /** Shows whether a reporter's monitor is on, without an event. */
  setCheckboxState(blockId: string, checked: boolean): void;
  /** Off: the next palette is built from scratch instead of from the blocks that did not change. */
  setRecyclingEnabled(enabled: boolean): void;
  /** The next list makes blocks with menus of changing choices anew. */
  forgetMenus(): void;
  setBackgroundColour(colour: string): void;
}

export interface CodeToolbox extends Omit<Blockly.Toolbox, 'getFlyout'> {
  width: number;
  getFlyout(): CodeFlyout | null;
  setFlyoutWidth(width: number): void;
  /** How many categories the palette lists from its next refresh on; the column has them all. */
  mostListed: number;
  /** Moves the palette, and opens or closes one that lies over the code. What is not given stays. */
  setPalette(place: Partial<PalettePlace>, isOpen?: boolean): void;
  readonly place: PalettePlace;
  readonly isOpen: boolean;
  refreshSelection(): void;
  getSelectedCategoryId(): string | null;
  setSelectedCategoryById(id: string): void;
  /** Palette positions in its own pixels: where a category starts, how long it is, how far it is scrolled. */
  getCategoryPositionById(id: string): number | null;
  getCategoryLengthById(id: string): number | null;
  getCategoryScrollOffset(): number;
  setFlyoutScrollPosition(position: number): void;
  scrollToCategoryById(id: string): void;
}
