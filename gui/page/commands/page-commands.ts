/*
 * Lists the commands that change what the page shows: search, settings, full screen and the
 * editor's tabs. Search and full screen take their behaviour from byOperation, while settings and
 * the tabs dispatch straight to the store. The three tab commands differ only in key, texts and
 * index, and get the rest from one helper.
 */
import {
  activateTab,
  BLOCKS_TAB_INDEX,
  COSTUMES_TAB_INDEX,
  SOUNDS_TAB_INDEX
} from '../../base/reducers/editor/editor-tab';
import {openSettingsModal} from '../../base/reducers/modals';
import type {Command} from '../../base/commands/command';
import {byOperation} from '../../base/commands/operations';

/**
 * Builds the shared part of a tab command from its index, which goes into the action, the element
 * id and the dispatch alike. For index 2 the command is offered only while an element with the id
 * 'editor-tab-2' is in the document, looked up again on each call.
 */
const tab = (index: number): Pick<Command, 'category' | 'action' | 'isOffered' | 'run'> => ({
  category: 'editorNavigation',
  action: ['redux', 'activateTab', index],
  // The strip of tabs knows which of them there are.
  isOffered: () => document.getElementById(`editor-tab-${index}`) !== null,
  run: ({store}) => store.dispatch(activateTab(index))
});

/** What the page shows. */
export const pageCommands: Command[] = [
  {
    id: 'spotlightSearch',
    key: 'Ctrl+K',
    category: 'editorNavigation',
    action: ['callback', 'openSpotlight'],
    ...byOperation('openSpotlight'),
    label: {id: 'shortcut.spotlightSearch', defaultMessage: 'Spotlight Search'}
  },
  {
    id: 'settings',
    key: 'Ctrl+,',
    category: 'view',
    action: ['redux', 'openSettingsModal'],
    label: {id: 'shortcut.settings', defaultMessage: 'Settings'},
    searchId: 'open-settings',
    keywords: ['preferences', 'options', 'theme', 'appearance', 'fps'],
    run: ({store}) => store.dispatch(openSettingsModal())
  },
  {
    id: 'fullScreen',
    key: 'F11',
    category: 'view',
    action: ['callback', 'setFullScreen'],
    ...byOperation('setFullScreen'),
    label: {id: 'shortcut.fullScreen', defaultMessage: 'Toggle Fullscreen'}
  },
  {
    id: 'blocksTab',
    key: 'Ctrl+1',
    ...tab(BLOCKS_TAB_INDEX),
    label: {id: 'shortcut.blocksTab', defaultMessage: 'Blocks Tab'},
    searchId: 'tab-code',
    keywords: ['tab', 'scripts', 'workspace', 'blocks']
  },
  {
    id: 'costumesTab',
    key: 'Ctrl+2',
    ...tab(COSTUMES_TAB_INDEX),
    label: {id: 'shortcut.costumesTab', defaultMessage: 'Costumes Tab'},
    searchId: 'tab-costumes',
    keywords: ['tab', 'paint', 'draw', 'images']
  },
  {
    id: 'soundsTab',
    key: 'Ctrl+3',
    ...tab(SOUNDS_TAB_INDEX),
    label: {id: 'shortcut.soundsTab', defaultMessage: 'Sounds Tab'},
    searchId: 'tab-sounds',
    keywords: ['tab', 'audio', 'record']
  }
];
