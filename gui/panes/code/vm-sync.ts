import {isScriptEdit, type BlockRecords, type ScriptEdit, type WorkspaceEvent} from '../../../platform/block-editor';
import type {DrawableTarget} from '../../../project/drawable-target';
import type {MonitorStateMap} from '../../../project/monitor-state-map';
import type {CategoryInfo} from '../../../vm/engine/category-info';
import {guiLog} from '../../../ui/desktop/gui-log';
import {lazyScripts} from '../../base/workspace/scratch-blocks-loader';
import type {WorkspaceView} from '../../base/reducers/editor/workspace-metrics';
import type {BlocksWorkspace} from './blocks-workspace';
import {withoutTooLarge} from './drawable-scripts';
import {defineExtensionBlocks, forgetExtensionBlocks} from './extension-blocks';
import {nameFollower, showNames} from './follow-names';
import {globalProcedureMutations} from './global-procedures';

/** Workspaces with as many blocks show those in view first. */
const MANY_BLOCKS = 40;
const MANY_VARIABLES = 1000;
/** Between the edges of the view and a script that it begins with. */
const MARGIN = 32;
/** Scripts closer to the corner than this would stick to the edge of the view, as tidied ones do, which begin in it. */
const CLEARANCE = 8;

/** The edited target's scripts. `xml` is written when it is read. */
interface WorkspaceUpdate {
  readonly xml: string;
  headerXml?: string;
  blocks?: Pick<BlockRecords, 'scripts' | 'variables'> & {blocks: Record<string, any>};
}
type Listeners = Record<string, (...values: any[]) => void>;

/** Shows what the virtual machine has, and tells it of every edit. Answers how to end that. */
export function connectToVm(area: BlocksWorkspace): () => void {
  const {vm, workspace, library, palette} = area;
  const flyout = workspace.getFlyout()!;
  const define = (category: CategoryInfo): void => defineExtensionBlocks(library, category, area.theme);
  const addExtension = (category: CategoryInfo): void => {
    define(category);
    palette.request();
  };
  const refreshButtons = (): void => library.refreshStatusButtons(workspace);
  const requestPalette = (): void => palette.request();
  const followNames = nameFollower(area);

  const listeners: Listeners = {
    ...glowListeners(area),
    VISUAL_REPORT: ({id, value, fullValue}) => workspace.reportValue(id, value, fullValue),
    workspaceUpdate(update: WorkspaceUpdate) {
      showTarget(area, update);
      followNames();
    },
    targetsUpdate: () => {
      area.showPosition();
      followNames();
    },
    FIELD_VALUES_RENAMED({blocks, fields, oldName, newName}) {
      if (blocks === vm.editingTarget?.blocks) library.Xml.renameInSteps(workspace, fields, oldName, newName);
    },
    MONITORS_UPDATE: monitorListener(area),
    EXTENSION_ADDED(category: CategoryInfo) {
      // Its last version may have had others.
      forgetExtensionBlocks(library, category.id);
      addExtension(category);
    },
    BLOCKSINFO_UPDATE: addExtension,
    EXTENSION_REMOVED({id}) {
      forgetExtensionBlocks(library, id);
      palette.request();
    },
    EXTENSIONS_REORDERED: requestPalette,
    PERIPHERAL_CONNECTED: refreshButtons,
    PERIPHERAL_DISCONNECTED: refreshButtons
  };
  for (const category of vm.runtime._blockInfo) define(category);
  // Edits reach the target in which they were made, also when another one is shown by the time they arrive.
  workspace.addChangeListener((event: WorkspaceEvent) => {
    const tell = (edit: ScriptEdit): void => vm.blockListener(edit, area.shownTarget ?? undefined);
    // What is shown beside its script neither goes nor comes with it.
    if (isScriptEdit(event)) [...library.Xml.takeLooseBlocks(workspace, event), event].forEach(tell);
    // "of" blocks name the variable as a text, which no variable's field follows. Other edits may still be on their way.
    if (event.type === 'var_rename') queueMicrotask(() => showNames(area));
    // A block from the palette may bring its variable along. In the middle of the drag, the palette would not list it.
    if (event.type === 'var_create' && library.Gesture.inProgress()) palette.request();
  });
  const endTyping = followTyping(area);
  const paletteBlocks = flyout.getWorkspace();
  paletteBlocks.addChangeListener((event: WorkspaceEvent) => {
    if (!isScriptEdit(event)) return;
    vm.flyoutBlockListener(event);
    // Monitors keep their blocks, of which each new palette would leave others behind.
    if (event.type !== 'create' || paletteBlocks.getBlockById(event.blockId)?.checkboxInFlyout)
      vm.monitorBlockListener(event);
  });
  for (const [event, listener] of Object.entries(listeners)) vm.on(event, listener);
  const {assetManager} = vm.runtime;
  let firstAsset = assetManager.assets[0]?.name;
  const stopAssets = assetManager.listen('change', () => {
    // Blocks of the palette name the first file. A running project may write its files again and again.
    if (firstAsset !== assetManager.assets[0]?.name) requestPalette();
    firstAsset = assetManager.assets[0]?.name;
  });
  return () => {
    stopAssets();
    endTyping();
    for (const [event, listener] of Object.entries(listeners)) vm.off(event, listener);
  };
}

/**
 * The project runs with what a field says while it is being typed in. The block editor reports the change when the
 * field is left, and nothing when the user takes it back.
 */
function followTyping(area: BlocksWorkspace): () => void {
  const {vm, workspace} = area;
  let typed: {blockId?: string; name?: string} | null = null;
  const tell = ({blockId = '', name}: {blockId?: string; name?: string}): void => {
    const block = workspace.getBlockById(blockId);
    if (!block || !name) return;
    vm.blockListener(
      {type: 'change', blockId, element: 'field', name, newValue: block.getFieldValue(name)},
      area.shownTarget ?? undefined
    );
  };
  workspace.addChangeListener((event: WorkspaceEvent) => {
    // The field has been left.
    if (event.type === 'change') typed = null;
    if (event.type !== 'block_field_intermediate_change') return;
    typed = event;
    tell(event);
  });
  const takeBack = ({key, target}: KeyboardEvent): void => {
    const isTyping = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (key !== 'Escape' || !typed || !isTyping) return;
    // By then the field has its old value.
    setTimeout(tell, 0, typed);
    typed = null;
  };
  document.addEventListener('keydown', takeBack, true);
  return () => document.removeEventListener('keydown', takeBack, true);
}

function glowListeners({workspace, glowing}: BlocksWorkspace): Listeners {
  return {
    SCRIPT_GLOW_ON({id}) {
      glowing.add(id);
      workspace.glowStack(id, true);
    },
    SCRIPT_GLOW_OFF({id}) {
      glowing.delete(id);
      workspace.glowStack(id, false);
    },
    BLOCK_GLOW_ON: ({id}) => workspace.glowBlock(id, true),
    BLOCK_GLOW_OFF: ({id}) => workspace.glowBlock(id, false)
  };
}

/** Monitors also appear and go by blocks, and through the stage. */
function monitorListener({vm, workspace}: BlocksWorkspace): Listeners[string] {
  const shown = new Map<string, boolean>();
  return (monitors: MonitorStateMap) => {
    for (const [id, {visible}] of monitors) {
      // Values change with every frame, but this seldom.
      if (shown.get(id) === visible) continue;
      shown.set(id, visible);
      workspace.getFlyout()?.setCheckboxState(id, visible);
      const block = vm.runtime.monitorBlocks.getBlock(id);
      if (block) block.isMonitored = visible;
    }
    // Undo brings back monitors, for which the palette has new boxes by then.
    if (shown.size > monitors.size) for (const id of shown.keys()) if (!monitors.has(id)) shown.delete(id);
  };
}

function showTarget(area: BlocksWorkspace, update: WorkspaceUpdate): void {
  const {vm, workspace, library} = area;
  const target = vm.editingTarget;
  // What was edited until now belongs to the target that was shown until now.
  workspace.cancelCurrentGesture();
  area.flush();
  if (area.shownTarget) area.keepView();
  if (area.shownTarget !== target?.id) area.glowing.clear();
  area.shownTarget = target?.id ?? null;
  library.Procedures.setGlobalProcedureMutations(globalProcedureMutations(vm));

  // Scripts in view are drawn first, so it must be known where the view will be.
  const view = target && viewOf(target, area);
  if (view) {
    workspace.setScale(view.scale);
    Object.assign(workspace, {scrollX: view.scrollX, scrollY: view.scrollY});
  }
  try {
    load(area, update);
  } catch (error) {
    guiLog.error('Workspace Update Error:', error);
    loadAll(area, update);
  }
  workspace.clearUndo();
  area.resize();
  if (view) workspace.scroll(view.scrollX, view.scrollY);
  const showsStage = Boolean(target?.isStage);
  // Menus offer the stage other things than sprites.
  if (showsStage === area.showsStage) area.palette.request();
  else area.palette.renewMenusSoon();
  area.showsStage = showsStage;
}

/**
 * The view in which the user left the target. One that was never shown begins where its scripts and frames do: at the
 * origin when one starts near it and none before or in it, or else at the one nearest to the corner of all.
 */
function viewOf({id, blocks, frames}: DrawableTarget, {store, workspace}: BlocksWorkspace): WorkspaceView {
  const {targets} = store.getState().scratchGui.workspaceMetrics;
  if (Object.hasOwn(targets, id)) return targets[id];
  const {scale} = workspace;
  const {width, height} = workspace.getMetricsManager().getViewMetrics(true);
  const scripts = blocks.getScripts().map(script => blocks.getBlock(script)!);
  // Of the scripts in a folded frame only its bar is seen.
  const places = [...scripts, ...Object.values(frames)].map(({x = 0, y = 0}) => ({x, y}));
  const left = Math.min(...places.map(({x}) => x));
  const top = Math.min(...places.map(({y}) => y));
  const isClear = Math.min(left, top) >= CLEARANCE;
  if (!places.length || (isClear && places.some(({x, y}) => x < width / 2 && y < height / 2))) {
    return {scrollX: 0, scrollY: 0, scale};
  }
  const distance = ({x, y}: {x: number; y: number}): number => Math.hypot(x - left, y - top);
  const {x, y} = places.reduce((nearest, place) => (distance(place) < distance(nearest) ? place : nearest));
  return {scrollX: MARGIN - x * scale, scrollY: MARGIN - y * scale, scale};
}

function load(area: BlocksWorkspace, update: WorkspaceUpdate): void {
  const {
    library: {Xml},
    workspace,
    glowing
  } = area;
  const hasManyVariables = Number(update.blocks?.variables?.flat().length) > MANY_VARIABLES;
  const limit = lazyScripts.get() || hasManyVariables ? 0 : MANY_BLOCKS;
  const count = Object.keys(update.blocks?.blocks ?? {}).length;
  const drawable = withoutTooLarge(update.blocks);
  if (!drawable && Math.max(count, workspace.getAllBlocks(false).length) < limit) return loadAll(area, update);
  const xml = Xml.textToDom(update.headerXml ?? update.xml);
  const onDone = (): void => {
    area.resize();
    // Scripts may have started before they were drawn.
    for (const id of glowing) workspace.glowStack(id, true);
  };
  Xml.clearWorkspaceAndLoadFromXmlDeferred(xml, workspace, {onDone}, drawable ?? update.blocks);
}

function loadAll({library: {Xml}, workspace}: BlocksWorkspace, {xml}: WorkspaceUpdate): void {
  // In the page's own namespace, names of elements would turn into capitals.
  Xml.clearWorkspaceAndLoadFromXml(Xml.textToDom(xml.replace(/ xmlns="[^"]*"/, '')), workspace);
}
