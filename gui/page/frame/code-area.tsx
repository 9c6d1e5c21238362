/*
 * Draws the strip of tabs and the panel below it, along with the backpack and the spotlight. One
 * array, tabs, drives the strip, the panels, the arrow keys and the order handed to setTabs, while
 * the active index lives in the store and changes through activateTab. The code panel stays
 * mounted; the other two are mounted when active and get their code through import(). In plinken
 * mode a second editor is drawn inside the code panel, over blocks that stay mounted but inactive,
 * and the backpack is left out.
 */
import {Code, Paintbrush, Volume2, type LucideIcon} from 'lucide-react';
import {memo, type ComponentType, type KeyboardEvent} from 'react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import {PaintEditor} from '../../../paint/loader';
import {AddonSlot} from '../../../ui/controls/addon-slot';
import {lazyComponent} from '../../../ui/controls/lazy-component';
import {Spinner} from '../../../ui/controls/spinner';
import {classes} from '../../../ui/styles/classes';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import {CollabTabBadges} from '../../base/rooms/presence-badges';
import {useAppDispatch, useAppSelector, useVm} from '../../base/reducers/app-state';
import {
  activateTab,
  BLOCKS_TAB_INDEX,
  COSTUMES_TAB_INDEX,
  SOUNDS_TAB_INDEX
} from '../../base/reducers/editor/editor-tab';
import type {EditorProps} from '../../base/editor-props';
import type {AssetRecord} from '../../../project/records';
import {costumeDataUriCache} from '../../panes/asset-list/costume-data-uri-cache';
import {Backpack} from '../../panes/backpack/backpack';
import {Blocks} from '../../panes/code/blocks';
import {FindBar} from '../../features/find-bar/find-bar';
import {setTabs} from '../../base/code-tab';
import {ErrorBoundary} from '../../opening-and-saving/error-boundary';
import {Spotlight} from '../../features/spotlight/spotlight';
import {usePlinkenMode} from './plinken-mode';
import {usePreparation} from './use-preparation';
import styles from './gui.module.css';

/**
 * The import() keeps this panel out of the code that is loaded at the start. The named export is
 * wrapped as default, the shape in which all three loaders here hand over their component.
 */
const CostumeTab = lazyComponent(async () => ({
  default: (await import('../../panes/costumes/costume-tab')).CostumeTab
}));
const PlinkenEditor = lazyComponent(
  async () => ({default: (await import('../../features/source-editor/source-editor')).PlinkenEditor}),
  <Spinner className={styles['text-loading']} />
);
const SoundTab = lazyComponent(async () => ({default: (await import('../../panes/sounds/sound-tab')).SoundTab}));

const messages = defineMessages({
  code: {id: 'gui.gui.codeTab', defaultMessage: 'Code', description: 'Button to get to the code panel'},
  costumes: {id: 'gui.gui.costumesTab', defaultMessage: 'Costumes', description: 'Button to get to the costumes panel'},
  backdrops: {
    id: 'gui.gui.backdropsTab',
    defaultMessage: 'Backdrops',
    description: 'Button to get to the backdrops panel'
  },
  sounds: {id: 'gui.gui.soundsTab', defaultMessage: 'Sounds', description: 'Button to get to the sounds panel'}
});

interface Tab {
  index: number;
  icon: LucideIcon;
  /**
   * A function, since the name depends on what is edited: the same tab reads Costumes for a sprite
   * and Backdrops for the stage.
   */
  label: (isStage: boolean) => MessageDescriptor;
  Panel: ComponentType<{canUseCloud: boolean; isActive: boolean; onNotLoaded?: (error: unknown) => void}>;
  /** Stays mounted while another tab is shown. */
  isKept?: boolean;
}

/** In the order of the strip. */
const tabs: Tab[] = [
  {index: BLOCKS_TAB_INDEX, icon: Code, label: () => messages.code, Panel: CodePanel, isKept: true},
  {
    index: COSTUMES_TAB_INDEX,
    icon: Paintbrush,
    label: isStage => (isStage ? messages.backdrops : messages.costumes),
    Panel: CostumeTab
  },
  {index: SOUNDS_TAB_INDEX, icon: Volume2, label: () => messages.sounds, Panel: SoundTab}
];

// Runs while the module loads, before anything is drawn, and passes on the indexes in the order of
// the strip.
setTabs(tabs.map(({index}) => index));

type CodeAreaProps = Pick<EditorProps, 'backpackVisible' | 'backpackHost'> & {canUseCloud: boolean};

/** Everything left of the stage: the tabs and what they show. */
export const CodeArea = memo(({canUseCloud, backpackVisible, backpackHost}: CodeAreaProps) => {
  const active = useAppSelector(state => state.scratchGui.editorTab.activeTabIndex);
  const isStage = useAppSelector(({scratchGui: {targets}}) => targets.stage.id === targets.editingTarget);
  // Makes the whole area inert, so that neither the mouse nor the Tab key reaches it while the
  // stage fills the page or the editor is embedded.
  const isCovered = useAppSelector(({scratchGui: {mode}}) => mode.isFullScreen || mode.isEmbedded);
  const dispatch = useAppDispatch();
  const vm = useVm();
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  // opened serves as the key of PlinkenEditor, so a new value mounts a fresh editor. While
  // plinkenMode is on, the blocks get isActive false even when the code tab is shown.
  const {plinkenMode, exitRequested, opened, onExit, onStay} = usePlinkenMode();
  usePreparation(() => {
    // Tabs open at once when their code is there. A failed fetch is made again then.
    for (const part of [CostumeTab, PaintEditor, SoundTab]) part.preload().catch(() => {});
  });
  // Falls back to the code tab because its panel is imported directly and so cannot fail to load
  // in the same way.
  const showCode = (error: unknown): void => {
    tellNotLoaded(error);
    dispatch(activateTab(BLOCKS_TAB_INDEX));
  };
  // Leaving the mode is enough here: the editor that failed sits in the code panel, where the
  // blocks are still mounted.
  const showBlocks = (error: unknown): void => {
    tellNotLoaded(error);
    onExit();
  };
  // Arrow keys walk through the tabs and wrap round at both ends. The handler sits on the whole
  // list, which also holds the find bar and an addon slot, so keys pressed on anything but a tab
  // are left alone. Other keys give no step and end here too.
  const move = (event: KeyboardEvent): void => {
    const step = {ArrowRight: 1, ArrowLeft: -1}[event.key];
    if (!step || !(event.target as Element).matches('[role="tab"]')) return;
    const at = tabs.findIndex(tab => tab.index === active);
    // at() counts negative positions from the end. With three tabs, left from the first gives -1,
    // the last tab, and right from the last gives 3 % 3 = 0, the first.
    dispatch(activateTab(tabs.at((at + step) % tabs.length)!.index));
    // Children have no negative positions, hence the added length: (0 - 1 + 3) % 3 = 2. This needs
    // the tabs to be the first children of the list, in the order of the array. Focus has to be
    // moved by hand, as a change of the active tab does not take it along.
    (event.currentTarget.children[(at + step + tabs.length) % tabs.length] as HTMLElement).focus();
  };
  return (
    <div className={styles['editor-wrapper']} data-tabs="" inert={isCovered}>
      <ul className={styles['tab-list']} role="tablist" onKeyDown={move}>
        {tabs.map(({index, icon: Icon, label}) => (
          <li
            key={index}
            className={classes(styles.tab, index === active && styles['is-selected'])}
            role="tab"
            id={`editor-tab-${index}`}
            aria-selected={index === active}
            aria-controls={`editor-panel-${index}`}
            tabIndex={index === active ? 0 : -1}
            onClick={() => dispatch(activateTab(index))}
          >
            <Icon size={16} />
            <span>
              <FormattedMessage {...label(isStage)} />
            </span>
            <CollabTabBadges tab={index} />
          </li>
        ))}
        <FindBar />
        <AddonSlot name="tab-strip" />
      </ul>
      {tabs.map(({index, Panel, isKept}) => (
        <div
          key={index}
          className={styles['tab-panel']}
          role="tabpanel"
          id={`editor-panel-${index}`}
          aria-labelledby={`editor-tab-${index}`}
          hidden={index !== active}
        >
          {(isKept || index === active) && (
            <ErrorBoundary action="Tab">
              <Panel
                canUseCloud={canUseCloud}
                isActive={index === active && !(isKept && plinkenMode)}
                onNotLoaded={showCode}
              />
            </ErrorBoundary>
          )}
          {isKept && plinkenMode && (
            <ErrorBoundary action="Plinken editor">
              <PlinkenEditor
                key={opened}
                vm={vm}
                theme={theme}
                isVisible={index === active}
                onNotLoaded={showBlocks}
                {...{exitRequested, onExit, onStay}}
              />
            </ErrorBoundary>
          )}
        </div>
      ))}
      {backpackVisible && !plinkenMode && <Backpack host={backpackHost} />}
      <Spotlight />
    </div>
  );
});

/**
 * Has to stay a function declaration: tabs refers to it while the module loads, before this line
 * is reached, and a const would throw there.
 */
function CodePanel({canUseCloud, isActive}: {canUseCloud: boolean; isActive: boolean}) {
  const vm = useVm();
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const year = useAppSelector(state => state.scratchGui.timeTravel.year);
  return (
    <div className={styles['blocks-wrapper']} data-code-panel="">
      <ErrorBoundary action="Blocks">
        {/* Blocks with a cat's face have another shape, which takes a new workspace. */}
        <Blocks key={year} vm={vm} theme={theme} isVisible={isActive} canUseCloud={canUseCloud} />
      </ErrorBoundary>
      <Watermark />
    </div>
  );
}

/** Tells whose scripts these are. */
function Watermark() {
  const {renderer} = useVm();
  // Follows the target being edited and shows its current costume. Without a costume or an asset
  // this is undefined, and no image is drawn.
  const asset: AssetRecord | undefined = useAppSelector(({scratchGui: {targets}}) => {
    const {sprites, stage, editingTarget} = targets;
    // An id that is not among the sprites, such as that of the stage, falls back to the stage and
    // so to its backdrop.
    return (sprites[editingTarget ?? ''] ?? stage).costume?.asset;
  });
  return (
    asset && (
      <img
        className={styles.watermark}
        src={costumeDataUriCache(asset, renderer?.customFonts)}
        alt=""
        draggable={false}
      />
    )
  );
}
