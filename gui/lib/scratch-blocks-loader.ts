/*
 * Loads the block editor library once, adapts it to the editor's settings, and hands it out.
 * Callers await load first and may then use get, which throws before that. Settings changed
 * earlier are stored and applied by prepare.
 */
import {loadScratchBlocks, type ScratchBlocks} from '../../platform/block-editor';
import {addMenuOwner} from '../../ui/menus/context-menus';
import {getLocalStorageItem, setLocalStorageItem} from '../../ui/preferences/local-storage';
import {isVanillaPaletteEnabled} from '../../ui/themes/vanilla-palette';

const LAZY_KEY = 'vn:script-lazy-loading';
const HIDDEN_ARROWS_KEY = 'vn:hide-operator-arrows';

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
    // The promise is kept after success, so later calls share it and prepare does not run twice,
    // which would wrap flyoutCategory again.
    return loading ??= loadScratchBlocks().then(loaded => {
      library = loaded;
      prepare(loaded);
    }, error => {
      loading = null;
      throw error;
    });
  },

  /** Whether scripts far from the view wait until it comes near. */
  isScriptLazyLoadingEnabled: (): boolean => getLocalStorageItem(LAZY_KEY) === 'true',

  setScriptLazyLoading(enabled: boolean): void {
    setLocalStorageItem(LAZY_KEY, enabled);
    ScratchBlocksLoader.applyScriptLazyLoading(enabled);
  },

  applyScriptLazyLoading(enabled: boolean): void {
    // Before the library is there nothing happens here; prepare reads the stored choice later.
    if (library) library.Xml.VIRTUAL_CULLING_ENABLED = Boolean(enabled);
  }
};

function prepare({ContextMenu, DropDownDiv, OperatorUtils, Procedures, WidgetDiv}: ScratchBlocks): void {
  addMenuOwner({isOpen: () => WidgetDiv.isVisible() || DropDownDiv.isVisible(), close: () => ContextMenu.hide()});
  ScratchBlocksLoader.applyScriptLazyLoading(ScratchBlocksLoader.isScriptLazyLoadingEnabled());
  OperatorUtils.arrowsHidden = getLocalStorageItem(HIDDEN_ARROWS_KEY) === 'true';
  // The original is taken out first, because the replacement calls it.
  const {flyoutCategory} = Procedures;
  Procedures.flyoutCategory = workspace => {
    const entries = flyoutCategory(workspace);
    // Asked on each call, so a changed palette setting counts the next time the category is built.
    if (!isVanillaPaletteEnabled()) return entries;
    return entries.filter(entry => entry.getAttribute('type') !== 'procedures_return');
  };
}
