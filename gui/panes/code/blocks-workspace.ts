import type {Store} from 'redux';
import type {CodeComment, CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import {AddonHooks} from '../../base/addon-hooks';
import {codeAreaClosing, codeAreaOpening} from '../../base/workspace/main-workspace';
import {connectableExtensions} from '../../base/extension-catalogue/connectable-extensions';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import type {Theme} from '../../../ui/themes/theme';
import {followThemeFonts} from '../../../ui/themes/theme-fonts';
import {vanillaPalette} from '../../../ui/themes/vanilla-palette';
import {throttle} from '../../base/throttle';
import type {VM} from '../../../vm/virtual-machine';
import type {AppState} from '../../base/reducers/app-state';
import type {LocalesState} from '../../base/reducers/locales';
import {setToolboxXML} from '../../base/reducers/editor/toolbox';
import {updateWorkspaceMetrics} from '../../base/reducers/editor/workspace-metrics';
import {addUndoOwner} from '../../base/commands/undo';
import {adoptVariables, systemBlocksClipboard} from './block-clipboard';
import {codeUndo} from './code-undo';
import {openConnection, workspaceButtons} from './editor-hooks';
import {defineExtensionBlocks} from './extension-blocks';
import {followReplays} from './follow-replays';
import {Palette} from './palette';
import {toolboxXmlOf} from './target-toolbox';
import {connectToVm} from './vm-sync';

/** How often others hear of where the user looks. */
const REPORT_PAUSE = 100;

export const CATEGORY_COLUMN = 60;

export interface WorkspaceSettings {
  vm: VM;
  store: Store<AppState>;
  theme: Theme;
  useCatBlocks: boolean;
}

/** The palette is drawn once it is known whose blocks it shows: each time takes as long as all the rest here. */
const NO_BLOCKS = '<xml><category name="" id=""/></xml>';

/** The workspace in which the user writes scripts, with its palette. It and the project follow each other. */
export class BlocksWorkspace {
  readonly library: ScratchBlocks = ScratchBlocksLoader.get();
  readonly workspace: CodeWorkspace;
  readonly palette: Palette;
  readonly vm: VM;
  readonly store: Store<AppState>;
  theme: Theme;
  /** The sprite or stage whose scripts are shown. */
  shownTarget: string | null = null;
  showsStage = false;
  /** First blocks of its scripts that run. */
  readonly glowing = new Set<string>();
  isDisposed = false;
  readonly #container: HTMLElement;
  readonly #ends: Array<() => void> = [];

  constructor(container: HTMLElement, {vm, store, theme, useCatBlocks}: WorkspaceSettings) {
    const {library} = this;
    this.#container = container;
    this.vm = vm;
    this.store = store;
    this.theme = theme;
    publish(library);
    systemBlocksClipboard(library, vm, () => store.getState().scratchGui.mode.isFullScreen);
    library.bindBlockEditorToVm(vm, useCatBlocks);
    const {locale, isRtl} = store.getState().locales;
    library.ScratchMsgs.setLocale(locale);
    this.workspace = library.inject(container, {
      toolbox: NO_BLOCKS,
      media: mediaFolder(theme),
      rtl: isRtl,
      colours: theme.getBlockColors(),
      grid: {spacing: 40, length: 2, colour: 'var(--blocks-gridColor)'},
      zoom: {controls: true, wheel: true, startScale: 0.675},
      comments: true,
      collapse: false,
      sounds: false,
      oneBasedIndex: true
    });
    this.#ends.push(
      library.points.pasting.instead((paste, workspace, element) => {
        const isOwn = workspace === (this.workspace as unknown);
        paste(workspace, isOwn ? adoptVariables(library, this.workspace, vm, element) : element);
      })
    );
    this.#fitPalette();
    for (const [key, press] of Object.entries(workspaceButtons(this))) {
      this.workspace
        .getFlyout()!
        .getWorkspace()
        .registerButtonCallback(key, button => press(button));
    }
    this.palette = new Palette({
      workspace: this.workspace,
      isBusy: () => this.isHeld,
      build: () => toolboxXmlOf(vm, this.theme),
      onChange: xml => {
        if (xml !== store.getState().scratchGui.toolbox.toolboxXML) store.dispatch(setToolboxXML(xml));
      },
      takeWantedCategory: isThere => this.#takeWantedCategory(isThere),
      onShown: () => this.#showPosition()
    });
    this.#ends.push(connectToVm(this), followReplays(this), this.#reportView(), this.#completeEdits());
    this.#ends.push(this.#followSize());
    // Deleting everything and thinking better of it is one step of thousands of changes.
    this.workspace.MAX_UNDO = Infinity;
    this.#ends.push(addUndoOwner(codeUndo(this.workspace)));
    this.#ends.push(
      vanillaPalette.subscribe(() => this.palette.update()),
      this.#followFont()
    );
    codeAreaOpening.run(this.workspace);
  }

  /** Whether the user holds a block, or has its menu open: one that goes elsewhere would close it. */
  get isHeld(): boolean {
    const {ContextMenu, Gesture} = this.library;
    return Gesture.inProgress() || ContextMenu.getMenu() !== null;
  }

  /** Tells the virtual machine at once of every edit that it has not heard of: the user's, though others' may be under way. */
  flush(): void {
    this.vm.withChangeSource('user', () => {
      for (const comment of this.workspace.getTopComments() as unknown as CodeComment[]) comment.reportTyping();
      this.library.deliverEvents();
    });
  }

  /** Notes where the user looks, to return there when the target is shown again. */
  keepView(): void {
    const {
      shownTarget: targetID,
      workspace: {scrollX, scrollY, scale}
    } = this;
    if (!targetID) return;
    const {targets} = this.store.getState().scratchGui.workspaceMetrics;
    const known = Object.hasOwn(targets, targetID) ? targets[targetID] : null;
    if (known?.scrollX === scrollX && known.scrollY === scrollY && known.scale === scale) return;
    this.store.dispatch(updateWorkspaceMetrics({targetID, scrollX, scrollY, scale}));
  }

  #reportView(): () => void {
    const report = throttle(() => {
      if (!this.isDisposed) this.keepView();
    }, REPORT_PAUSE);
    const listener = ({type}: {type: string}): void => {
      if (type === 'viewport_change') report();
    };
    this.workspace.addChangeListener(listener);
    return () => this.workspace.removeChangeListener(listener);
  }

  /** Blocks of the palette that move a sprite start with the place where it is. */
  readonly showPosition = throttle(() => {
    if (!this.isDisposed) this.#showPosition();
  }, REPORT_PAUSE);

  #showPosition(): void {
    const target = this.vm.editingTarget;
    if (!target || target.isStage) return;
    const palette = this.workspace.getFlyout()!.getWorkspace();
    for (const motion of ['glide', 'move', 'set']) {
      for (const axis of ['x', 'y'] as const) {
        const field = palette.getBlockById(motion + axis)?.inputList[0]?.fieldRow[0];
        const value = String(Math.round(target[axis]));
        if (field && String(field.getValue()) !== value) field.setValue(value);
      }
    }
  }

  /** Whoever adds an extension may ask for its category, which comes a moment later. */
  #takeWantedCategory(isThere: (id: string) => boolean): string | null {
    const {vm} = this;
    const id = vm._pendingCategorySelection as string | null;
    if (!id || !isThere(id)) return null;
    vm._pendingCategorySelection = null;
    if (connectableExtensions.has(id)) openConnection(this.store, id);
    return id;
  }

  /** Blocks are as wide as their texts, and those are drawn in the interface's font. */
  #followFont(): () => void {
    let shown = '';
    return followThemeFonts(async font => {
      if (font) await document.fonts.load(`500 12pt ${font}`).catch(() => []);
      if (this.isDisposed || font === shown) return;
      shown = font;
      this.library.changeShape(this.workspace, {font});
    });
  }

  /** The buttons below the palette can be hidden. */
  get #footer(): HTMLElement | null {
    return this.#container.parentElement!.querySelector('[data-palette-footer]');
  }

  #fitPalette(): void {
    this.workspace.getFlyout()!.setFooterHeight(this.#footer?.offsetHeight ?? 0);
  }

  #followSize(): () => void {
    const observer = new ResizeObserver(() => {
      // While another tab is shown nothing has a size.
      if (this.#container.offsetHeight) this.#fitPalette();
      this.resize();
    });
    observer.observe(this.#container);
    if (this.#footer) observer.observe(this.#footer);
    return () => observer.disconnect();
  }

  /** A project that is saved or started in this very moment has the last edit too. */
  #completeEdits(): () => void {
    const {points, runtime} = this.vm;
    // An edit that cannot be delivered has to stop the save, so this is no `before`, whose errors are only reported.
    const ends = [
      points.writeProject.instead((write, ...args) => {
        this.flush();
        return write(...args);
      }),
      runtime.points.greenFlag.instead(start => {
        this.flush();
        return start();
      })
    ];
    const flushHidden = (): void => {
      if (document.hidden) this.flush();
    };
    document.addEventListener('visibilitychange', flushHidden);
    return () => {
      for (const end of ends) end();
      document.removeEventListener('visibilitychange', flushHidden);
    };
  }

  setTheme(theme: Theme): void {
    const {library, vm, theme: before} = this;
    this.theme = theme;
    const hasOtherBlocks = theme.getBlocksThemeId() !== before.getBlocksThemeId();
    if (!hasOtherBlocks && categoryColors(theme) === categoryColors(before)) {
      // All else is style variables.
      library.overrideColours(theme.getBlockColors());
      return;
    }
    if (hasOtherBlocks) for (const category of vm.runtime._blockInfo) defineExtensionBlocks(library, category, theme);
    library.changeLooks(this.workspace, theme.getBlockColors(), mediaFolder(theme));
    this.palette.update();
  }

  async setLocale({locale, messages}: LocalesState): Promise<void> {
    const {library, vm} = this;
    library.ScratchMsgs.setLocale(locale);
    await vm.setLocale(locale, messages);
    if (this.isDisposed) return;
    vm.refreshWorkspace();
    this.palette.renew();
  }

  /** Without the column of categories. */
  get paletteWidth(): number {
    return this.workspace.getToolbox()!.width - CATEGORY_COLUMN;
  }

  /** The page's style sheets know the width of both. */
  setPaletteWidth(width: number): void {
    this.workspace.getToolbox()!.setFlyoutWidth(width);
    this.#container.parentElement!.style.setProperty('--blocks-palette-width', `${CATEGORY_COLUMN + width}px`);
    this.resize();
  }

  showCategory(id: string): void {
    if (this.isDisposed) return;
    this.workspace.refreshToolboxSelection();
    this.workspace.getToolbox()!.scrollToCategoryById(id);
  }

  setVisible(isVisible: boolean): void {
    this.workspace.setVisible(isVisible);
    if (!isVisible) return;
    this.resize();
    this.palette.hurry();
  }

  /** Takes the size of the place that the workspace has on the page. */
  resize(): void {
    const {offsetWidth, offsetHeight} = this.workspace.getInjectionDiv() as HTMLElement;
    if (!this.isDisposed && offsetWidth && offsetHeight) this.library.svgResize(this.workspace);
  }

  dispose(): void {
    this.flush();
    this.keepView();
    codeAreaClosing.run(this.workspace);
    this.isDisposed = true;
    for (const end of this.#ends) end();
    this.palette.dispose();
    this.workspace.dispose();
    this.vm.clearFlyoutBlocks();
  }
}

/** Addons and tools change the library before its first workspace is made. */
function publish(library: ScratchBlocks): void {
  Object.assign(window, {ScratchBlocks: library});
  AddonHooks.blockly = library;
  for (const callback of AddonHooks.blocklyCallbacks.splice(0)) callback();
}

const mediaFolder = (theme: Theme): string =>
  new URL(`../static/${theme.getBlocksMediaFolder()}/`, document.baseURI).href;

const categoryColors = (theme: Theme): string =>
  JSON.stringify(Object.values(theme.getBlockColors()).filter(color => typeof color === 'object'));
