/*
 * Collects what the search can lead to besides blocks, as titled sections of items. Each reader
 * goes through one source, leaves out what can't be chosen at the moment, and gives every entry a
 * name, further words to be found by, a key for the recent list and a choose function. Reading
 * changes nothing in the editor; that happens when choose runs. The lists are snapshots, so an
 * item holds the id or index that was right when it was read.
 */
import {flushSync} from 'react-dom';
import type {AssetRecord} from '../../../project/records';
import {pageText} from '../../../ui/locales/page-text';
import {allCommands, isOffered} from '../../base/commands/all-commands';
import type {Editor} from '../../base/commands/command';
import {ScratchBlocksLoader} from '../../base/workspace/scratch-blocks-loader';
import {procedureText} from '../../base/workspace/block-labels';
import {WorkspaceNavigator} from '../../base/workspace/workspace-navigator';
import {
  activateTab,
  BLOCKS_TAB_INDEX,
  COSTUMES_TAB_INDEX,
  SOUNDS_TAB_INDEX
} from '../../base/reducers/editor/editor-tab';
import {openHelpModal} from '../../base/reducers/modals';
import {showAsset} from '../../panes/asset-list/show-asset';
import {categories, isChinese, textsOf} from '../../base/topic';
import {topics} from '../help/topics';
import {hasTab} from '../../base/code-tab';
import type {Recent} from './recent';

/** Something other than a block that the search leads to. */
export interface Item {
  name: string;
  type: string;
  detail?: string;
  image?: AssetRecord | null;
  /** What it is found by, beside its name. */
  words: string;
  recent: Recent;
  choose: () => unknown;
}

export interface Section {
  title: string;
  items: Item[];
}

/** All that there is, in the order of the list. */
export const readSections = (editor: Editor): Section[] => [
  {title: pageText({id: 'middle-click-popup/sprites', defaultMessage: 'Sprites'}), items: sprites(editor)},
  {title: pageText({id: 'middle-click-popup/costumes', defaultMessage: 'Costumes'}), items: costumes(editor)},
  {title: pageText({id: 'middle-click-popup/sounds', defaultMessage: 'Sounds'}), items: sounds(editor)},
  {
    title: pageText({id: 'middle-click-popup/custom-blocks', defaultMessage: 'Custom blocks'}),
    items: customBlocks(editor)
  },
  {title: pageText({id: 'middle-click-popup/actions', defaultMessage: 'Actions'}), items: readActions(editor)},
  {title: pageText({id: 'middle-click-popup/docs', defaultMessage: 'Help'}), items: helpTopics(editor)}
];

/**
 * A costume called "cat" has the key "costume:cat". The kind keeps it apart from a sprite or sound
 * of that name, but costumes with the same name share one key.
 */
const asset = (kind: string, name: string): Recent => ({kind: 'asset', key: `${kind}:${name}`});

function sprites({vm}: Editor): Item[] {
  const type = pageText({id: 'middle-click-popup/sprite', defaultMessage: 'Sprite'});
  // Clones are targets as well and would repeat their sprite, so only originals count. The stage
  // is left out because it is no sprite.
  return vm.runtime.targets
    .filter(target => target.isOriginal && !target.isStage)
    .map(target => {
      const name = target.getName();
      // Falls back to the first costume if the current index points at none. Without any costume
      // the image is undefined.
      const image = (target.getCostumes()[target.currentCostume] ?? target.getCostumes()[0])?.asset;
      return {
        name,
        type,
        image,
        words: 'sprite character',
        recent: asset('sprite', name),
        choose: () => vm.setEditingTarget(target.id)
      };
    });
}

function costumes({vm, store}: Editor): Item[] {
  const type = pageText({id: 'middle-click-popup/costume', defaultMessage: 'Costume'});
  // Choosing a costume opens its tab, so without that tab the section stays empty. It is also
  // empty while no target is being edited.
  const target = hasTab(COSTUMES_TAB_INDEX) ? vm.editingTarget : null;
  return (target?.getCostumes() ?? []).map(({name, asset: image}, index) => ({
    name,
    type,
    image,
    words: 'costume image',
    recent: asset('costume', name),
    choose() {
      // flushSync makes React render the change of tab before it returns. A plain dispatch could
      // leave the list of costumes still missing from the page when showAsset looks for the entry.
      flushSync(() => store.dispatch(activateTab(COSTUMES_TAB_INDEX)));
      // The position in the list of the target that was being edited when the items were read.
      showAsset(index);
    }
  }));
}

function sounds({vm, store}: Editor): Item[] {
  const type = pageText({id: 'middle-click-popup/sound', defaultMessage: 'Sound'});
  // The same condition as for costumes, with the tab for sounds.
  const target = hasTab(SOUNDS_TAB_INDEX) ? vm.editingTarget : null;
  return (target?.getSounds() ?? []).map(({name}, index) => ({
    name,
    type,
    words: 'sound audio',
    recent: asset('sound', name),
    choose() {
      // The tab has to be rendered before the sound can be shown in it, as with costumes.
      flushSync(() => store.dispatch(activateTab(SOUNDS_TAB_INDEX)));
      showAsset(index);
    }
  }));
}

function customBlocks({vm, store}: Editor): Item[] {
  const type = pageText({id: 'middle-click-popup/custom-block', defaultMessage: 'Custom block'});
  const stage = pageText({id: 'gui.stageSelector.stage', defaultMessage: 'Stage'});
  // Goes through the stage and all original sprites, not just the one being edited, so a custom
  // block can be found from anywhere in the project.
  return vm.runtime.targets
    .filter(target => target.isOriginal)
    .flatMap(target => {
      const {_blocks: blocks} = target.blocks;
      return Object.values(blocks).flatMap((block): Item[] => {
        // A definition refers to its prototype by the block id in its custom_block input, and the
        // prototype holds the text in its mutation. If any link of that chain is missing, the
        // lookup gives nothing and the block is skipped.
        const prototype = block.opcode === 'procedures_definition' && blocks[block.inputs.custom_block?.block ?? ''];
        if (!prototype || !prototype.mutation) return [];
        const name = procedureText(String(prototype.mutation.proccode));
        // Tells apart custom blocks of the same name in different sprites, and is part of the
        // search words too.
        const detail = target.isStage ? stage : target.getName();
        return [
          {
            name,
            type,
            detail,
            words: `${detail} custom block procedure`,
            recent: asset('customblock', name),
            choose() {
              // The tab with the scripts comes first, as the navigator then scrolls in it. It is
              // given the target as well as the block, because the definition may belong to a
              // sprite that isn't being edited.
              store.dispatch(activateTab(BLOCKS_TAB_INDEX));
              new WorkspaceNavigator(vm, ScratchBlocksLoader.get()).scrollBlockIntoView({
                targetId: target.id,
                id: block.id
              });
            }
          }
        ];
      });
    });
}

/** Commands that the search knows. */
export function readActions(editor: Editor): Item[] {
  const type = pageText({id: 'middle-click-popup/action', defaultMessage: 'Action'});
  // A command without keywords never appears in the search, and one with keywords only while it is
  // offered for this editor.
  return allCommands()
    .filter(command => command.keywords && isOffered(command, editor))
    .map(command => {
      // The menu's wording wins over the general label. Either may be a function, which is asked
      // for the text that fits the editor's present state.
      const label = command.menuLabel ?? command.label;
      // Becomes the key in the recent list; searchId takes the place of id where a command has
      // one.
      const key = command.searchId ?? command.id;
      return {
        name: pageText(typeof label === 'function' ? label(editor) : label),
        type,
        words: command.keywords!.join(' '),
        recent: {kind: 'action', key},
        choose: () => command.run(editor)
      };
    });
}

function helpTopics({store}: Editor): Item[] {
  const type = pageText({id: 'middle-click-popup/doc', defaultMessage: 'Docs'});
  const {locale} = store.getState().locales;
  return topics.map(topic => {
    const {id, category, keywords = [], chinese} = topic;
    // In a Chinese locale the topic's base title, the entry for its category and its Chinese
    // keywords are searched as well. Other locales get by with the general keywords.
    const own = isChinese(locale) ? [topic.title, categories[category], ...(chinese?.keywords ?? [])] : [];
    // Topics share the kind "action" with commands in the recent list, and the prefix "docs:" in
    // the key keeps the two apart.
    return {
      name: textsOf(topic, locale).title,
      type,
      words: [...own, ...keywords, category, type, 'docs help guide'].join(' '),
      recent: {kind: 'action', key: `docs:${id}`},
      choose: () => store.dispatch(openHelpModal(id))
    };
  });
}
