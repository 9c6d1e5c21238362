/*
 * Sets the block library up for the page and gathers what the page uses of it in one object.
 * Loading the module first patches the library and defines the blocks, then builds `scratchBlocks`
 * from the library's members and their replacements, and hands it to `publish`. Workspaces come
 * later, from `inject`; the latest one made with a toolbox is kept as the main workspace, which
 * `hideChaff` and the `mainWorkspace` getter work on.
 */
import * as Blockly from 'blockly/core';
import './block-events';
import './fields/angle';
import './fields/matrix';
import './fields/separator';
import './renderer';
import {defineDeclaration} from './blocks/declaration';
import {defineBlocks, defineCoreBlocks} from './blocks/define';
import {defineExtensionDynamicBlock} from './blocks/dynamic';
import {linkFields} from './blocks/linked-fields';
import {defineOperators, operatorArrows, showArrows} from './blocks/operators';
import {definePatching} from './blocks/patching';
import {defineProcedureBlocks} from './blocks/procedures';
import {duplicate} from './clipboard';
import {addOtherNames} from './compat';
import {openMenu} from './context-menus';
import {injectStyles} from './css';
import {BlockDragger, copyTo, keepNextTap} from './drag';
import {FieldColourSlider} from './fields/colour';
import {FieldNote} from './fields/note';
import {FieldNumber} from './fields/number';
import {recordsToXml} from './block-records';
import {followEdits} from './following';
import {PaletteFlyout} from './flyout';
import {refreshStatusButtons} from './flyout-items';
import {publish} from './published';
import type {ScratchBlocks, WorkspaceOptions} from '.';
import {listenToKeys} from './keyboard';
import {clearAndLoad, clearAndLoadDeferred, lazyLoading} from './loading';
import {changeLooks} from './looks';
import {editorOptions} from './media';
import {bindMenus} from './menus';
import {language, localeChange, translate} from './messages';
import {en} from './messages/en';
import {addOutlines} from './outline';
import {detachMeasuringCanvas, patchLibrary} from './patches';
import {deliverEvents} from './pending-events';
import * as points from './points';
import {createProcedure, editProcedure, flyoutCategory, setGlobalProcedureMutations} from './procedures';
import {theme} from './renderer';
import {changeShape} from './reshape';
import {colours, overrideColours} from './styles';
import {forgetSharedSignatures, noteAddition, renameInSteps} from './undo-steps';
import {CategoryToolbox} from './toolbox';
import {buildToolboxXml} from './toolbox-xml';
import {BROADCAST, LIST, SCALAR, createVariable, deleteVariable, renameVariable} from './variables';
import {extendWorkspaces, paletteXml, watchWorkspace} from './workspace';
import {blockToDom, blockToDomWithXY, domToBlock, domToWorkspace, takeLooseBlocks, workspaceToDom} from './xml';
import {copyXml, domToText, textToDom} from './xml-text';

type Workspace = Blockly.WorkspaceSvg;

let mainWorkspace: Workspace | null = null;

function inject(container: Element | string, options: WorkspaceOptions = {}): Workspace {
  // Read on each call, so a toolbox assigned later counts for the workspaces made after it. The
  // default below replaces only undefined: a caller who passes null gets no palette.
  const {defaultToolbox} = Blockly.Blocks as any;
  const {colours: wanted, toolbox = defaultToolbox, media = editorOptions.media, ...rest} = options;
  if (wanted) overrideColours(wanted);
  // The folder is shared by the page, and a call without `media` keeps the one in use. It must end
  // in a slash, since file names are appended directly: "a/b" becomes "a/b/", and "a/b/" stays.
  editorOptions.media = media.endsWith('/') ? media : `${media}/`;
  injectStyles(options.css !== false, editorOptions.media);
  const xml = toolbox && paletteXml.run(toolbox);
  const make = rest.sounds === false ? withoutAudio : <T>(run: () => T): T => run();
  // What stands after `...rest` cannot be changed by the caller, what stands before `...rest.move`
  // can: `trashcan: true` has no effect, while `move: {wheel: false}` turns the wheel off and
  // keeps the other two.
  const workspace = make(() =>
    Blockly.inject(container, {
      ...rest,
      ...(xml ? {toolbox: xml} : {toolbox: undefined}),
      media: editorOptions.media,
      renderer: 'scratch',
      theme,
      trashcan: false,
      modalInputs: false,
      move: {scrollbars: true, drag: true, wheel: true, ...rest.move},
      plugins: {
        ...rest.plugins,
        toolbox: 'scratch',
        flyoutsVerticalToolbox: 'scratch',
        variableMap: 'scratch',
        metricsManager: 'scratch'
      }
    } as Blockly.BlocklyOptions)
  );
  // Begins right of the palette, not below it.
  workspace.scroll(workspace.scrollX, workspace.scrollY);
  // A workspace without a palette leaves the main one as it is; another one with a palette takes
  // its place.
  if (xml) {
    mainWorkspace = workspace;
    addOutlines(workspace);
  }
  watchWorkspace(workspace);
  keepNextTap(workspace);
  return workspace;
}

/** The library opens an audio context for silent workspaces too, and the page waits for the browser's audio process. */
function withoutAudio<T>(run: () => T): T {
  const {AudioContext} = window;
  try {
    // Holds only while `run` is working, so `run` has to create the workspace before it returns.
    Object.assign(window, {AudioContext: undefined});
    return run();
  } finally {
    // Put back even when `run` throws, or the whole page would be left without audio.
    window.AudioContext = AudioContext;
  }
}

// These calls run once, as the module loads, so that patches and block definitions are in place
// before the page can make a workspace.
patchLibrary();
addOtherNames();
extendWorkspaces();
defineCoreBlocks();
linkFields();
defineOperators();
definePatching();
defineProcedureBlocks();
defineDeclaration();
// What a workspace shows that is made without a palette of its own; null makes it one without.
Object.defineProperty(Blockly.Blocks, 'defaultToolbox', {value: buildToolboxXml(), writable: true, enumerable: false});
// The library counts starts and stops and drops the widths at zero. Without a stop for this start,
// they outlast each single rendering.
Blockly.utils.dom.startTextWidthCache();
detachMeasuringCanvas();
// Scroll bars take their thickness when they are made, so this has to precede the first workspace.
Blockly.Scrollbar.scrollbarThickness = 13;
listenToKeys();

/**
 * Taken out because the object below has its own versions: the first two are spread there and
 * extended, `Xml` is replaced altogether. The copy is also a plain object whose members can be
 * assigned, unlike those of a module namespace.
 */
const {ContextMenu, Events, Xml: _, ...library} = Blockly;

/** The library as the page sees it. Members that are replaced here take effect inside as well. */
export const scratchBlocks = {
  ...library,
  // Returns the same shared object, not one for each machine: a second call changes the menus'
  // source for the whole page, and turns cat blocks off unless asked for again.
  bindBlockEditorToVm(vm: any, useCatBlocks = false) {
    bindMenus(vm);
    editorOptions.catBlocks = useCatBlocks;
    return scratchBlocks;
  },
  inject,
  getMainWorkspace: () => scratchBlocks.mainWorkspace,
  // A disposed workspace is no longer `rendered`, so it reads as null here although the variable
  // still holds it.
  get mainWorkspace() {
    return mainWorkspace?.rendered ? (mainWorkspace as any) : null;
  },
  hideChaff(onlyClosePopups?: boolean) {
    mainWorkspace?.hideChaff(onlyClosePopups);
  },
  refreshStatusButtons,
  deliverEvents,

  ScratchMsgs: {
    // A getter, since a copied string would stay at the language in use when the module was
    // loaded.
    get currentLocale() {
      return language.current;
    },
    setLocale: (locale: string) => localeChange.run(locale),
    translate,
    english: en
  },
  Colours: colours,
  overrideColours,
  changeLooks,
  changeShape,
  Css: {...Blockly.Css, inject: injectStyles},

  // The browser's dialog blocks, so `done` runs before this returns, with null if the user
  // cancels.
  prompt: (message: string, start: string, done: (name: string | null) => void) => done(window.prompt(message, start)),
  statusButtonCallback() {},
  recordSoundCallback: null,
  FieldColourSlider,
  FieldNote,
  FieldNumber,

  Events: {
    ...Events,
    BlockCreate: Events.get('create'),
    BlockDelete: Events.get('delete'),
    BlockMove: Events.get('move'),
    VarCreate: Events.get('var_create'),
    VarDelete: Events.get('var_delete')
  },
  Xml: {
    textToDom,
    domToText,
    copyXml,
    workspaceToDom,
    blockToDom,
    blockToDomWithXY,
    recordsToDom: recordsToXml,
    domToBlock,
    domToWorkspace,
    clearWorkspaceAndLoadFromXml: clearAndLoad,
    clearWorkspaceAndLoadFromXmlDeferred: clearAndLoadDeferred,
    followEdits,
    takeLooseBlocks,
    forgetSharedSignatures,
    noteAddition,
    renameInSteps,
    // Passed on to the object that the script loader reads each time it goes on, so a change also
    // counts for a load under way.
    get VIRTUAL_CULLING_ENABLED() {
      return lazyLoading.enabled;
    },
    set VIRTUAL_CULLING_ENABLED(enabled: boolean) {
      lazyLoading.enabled = enabled;
    }
  },

  Variables: {
    SCALAR_VARIABLE_TYPE: SCALAR,
    LIST_VARIABLE_TYPE: LIST,
    BROADCAST_MESSAGE_VARIABLE_TYPE: BROADCAST,
    createVariable,
    renameVariable,
    deleteVariable
  },
  Procedures: {
    flyoutCategory,
    createProcedureDefCallback_: createProcedure,
    editProcedureCallback_: editProcedure,
    externalProcedureDefCallback() {},
    externalGlobalProcedureEditCallback() {},
    isGlobalProcedureUsed: () => false,
    showGlobalProcedure() {},
    setGlobalProcedureMutations
  },
  defineBlocksWithJsonArray: defineBlocks,
  defineExtensionDynamicBlock,
  OperatorUtils: {
    get arrowsHidden() {
      return operatorArrows.hidden;
    },
    set arrowsHidden(hidden: boolean) {
      showArrows(hidden);
    },
    setArrowsHidden: showArrows
  },

  ContextMenu: {
    ...ContextMenu,
    show: openMenu
  },
  BlockDragger,
  points,
  DELETE_AREA_NONE: null,
  DELETE_AREA_TRASH: 1,
  DELETE_AREA_TOOLBOX: 2,
  Flyout: PaletteFlyout,
  VerticalFlyout: PaletteFlyout,
  Toolbox: CategoryToolbox,

  copy_: (item: unknown, single?: boolean) => points.copying.run(item, single),
  duplicate_: duplicate,
  copyInPlace: (block: Blockly.BlockSvg, single?: boolean) => copyTo(block.workspace, block, single),
  onKeyDown_: (event: KeyboardEvent) => points.keyPress.run(event),
  clipboardXml_: null,
  clipboardSource_: null
} as unknown as ScratchBlocks;
// Comes last, when the object is complete.
publish(scratchBlocks);
