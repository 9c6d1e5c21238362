import {loadScratchBlocks, type ScratchBlocks} from '../../../platform/block-editor';
import {addMenuOwner} from '../../../ui/menus/context-menus';
import {switchSetting} from '../../../ui/preferences/setting';
import {vanillaPalette} from '../../../ui/themes/vanilla-palette';
import {clearTextCache} from './text-cache';

/** Whether scripts far from the view wait until it comes near. */
export const lazyScripts = switchSetting('vn:script-lazy-loading', false);
/** Whether blocks that take any number of inputs show no arrows for them. */
export const hiddenArrows = switchSetting('vn:hide-operator-arrows', false);

let library: ScratchBlocks | null = null;
let loading: Promise<void> | null = null;

/** The block editor library. It is large, and loads when the editor first needs it. */
export const ScratchBlocksLoader = {
  isLoaded: (): boolean => library !== null,

  get(): ScratchBlocks {
    if (!library) throw new Error('scratch-blocks is not loaded yet');
    return library;
  },

  /** A load that failed can be tried again. */
  load(): Promise<void> {
    return (loading ??= loadScratchBlocks().then(
      loaded => {
        library = loaded;
        prepare(loaded);
      },
      error => {
        loading = null;
        throw error;
      }
    ));
  }
};

/** The code area tells of edits with the next frame. For those who cannot wait for it. */
export const deliverEdits = (): void => library?.deliverEvents();

function prepare(loaded: ScratchBlocks): void {
  const {ContextMenu, DropDownDiv, OperatorUtils, Procedures, WidgetDiv} = loaded;
  addMenuOwner({isOpen: () => WidgetDiv.isVisible() || DropDownDiv.isVisible(), close: () => ContextMenu.hide()});
  const showScripts = (areLazy: boolean): void => {
    loaded.Xml.VIRTUAL_CULLING_ENABLED = areLazy;
    if (!areLazy) loaded.getMainWorkspace()?.materializeAllScripts();
  };
  showScripts(lazyScripts.get());
  lazyScripts.subscribe(showScripts);
  OperatorUtils.setArrowsHidden(hiddenArrows.get());
  hiddenArrows.subscribe(areHidden => {
    OperatorUtils.setArrowsHidden(areHidden);
    clearTextCache();
  });
  const {changeShape} = loaded;
  loaded.changeShape = (workspace, changes) => {
    changeShape(workspace, changes);
    clearTextCache();
  };
  const {flyoutCategory} = Procedures;
  Procedures.flyoutCategory = workspace => {
    const entries = flyoutCategory(workspace);
    if (!vanillaPalette.get()) return entries;
    return entries.filter(entry => entry.getAttribute('type') !== 'procedures_return');
  };
}
