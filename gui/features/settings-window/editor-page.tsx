/*
 * Describes the editor's display options as titled sections of switches and hands them to
 * SectionPage. Each entry pairs its texts with a setting object that comes from the module owning
 * that option, so this page stores nothing itself. The debugger's options have no such objects,
 * only functions that take an id, and a small adapter gives them the form the other entries use.
 */
import {appearanceToggles} from '../../../ui/preferences/appearance-toggles';
import {vanillaPalette} from '../../../ui/themes/vanilla-palette';
import {
  getDebuggerSetting,
  setDebuggerSetting,
  subscribeDebuggerSettings,
  type DebuggerSetting
} from '../addons/debugger/settings';
import {hiddenArrows} from '../../base/workspace/scratch-blocks-loader';
import {SectionPage, type Section} from './section-page';

/**
 * Binds one debugger id to a get, set and subscribe trio. For 'stage_pause_button', get() asks for
 * that id and set(true) turns on that id alone, so whoever draws the switch needn't know about the
 * debugger.
 */
const debuggerSwitch = (id: DebuggerSetting) => ({
  // Asks the debugger on each call and keeps no copy, so a change made elsewhere is seen at the
  // next read.
  get: () => getDebuggerSetting(id),
  set: (isOn: boolean) => setDebuggerSetting(id, isOn),
  // The debugger's subscription takes no id, so the listener isn't tied to this one setting. After
  // a call, get() has to be asked for the present value. The result of subscribing is passed on to
  // the caller.
  subscribe: (listener: () => void) => subscribeDebuggerSettings(listener)
});

/**
 * Built once when the module loads, not inside the component. The objects made by debuggerSwitch
 * therefore keep their identity from render to render, along with their functions. Sections and
 * entries stand in the order in which they are handed over. To add an option, give it an entry
 * with a setting and two texts; message ids must stay unique, since translations are looked up by
 * them.
 */
const sections: Section[] = [
  {
    title: {id: 'vn.settings.stageHeader', defaultMessage: 'Stage'},
    entries: [
      {
        setting: debuggerSwitch('stage_pause_button'),
        label: {id: 'vn.settingsModal.showPauseButton', defaultMessage: 'Show Pause Button'},
        help: {
          id: 'vn.settingsModal.showPauseButtonHelp',
          defaultMessage:
            'Adds a pause/play button between the green flag and stop button that freezes the project in place. The project can also be paused with Alt+X (Option+X on macOS).'
        }
      },
      {
        setting: debuggerSwitch('stage_step_button'),
        label: {id: 'vn.settingsModal.showStepButton', defaultMessage: 'Show Frame Step Button'},
        help: {
          id: 'vn.settingsModal.showStepButtonHelp',
          defaultMessage:
            'While the project is paused, adds a button that advances it by exactly one frame so you can watch behavior change step by step.'
        }
      },
      {
        setting: appearanceToggles['square-stage-corners'],
        label: {id: 'vn.settingsModal.squareStageCorners', defaultMessage: 'Square Stage Corners'},
        help: {
          id: 'vn.settingsModal.squareStageCornersHelp',
          defaultMessage: 'Removes the rounded corners from the stage.'
        }
      }
    ]
  },
  {
    title: {id: 'vn.settings.blockPaletteHeader', defaultMessage: 'Block Palette'},
    entries: [
      {
        setting: appearanceToggles['hide-extension-button'],
        label: {id: 'vn.settingsModal.hideExtensionButton', defaultMessage: 'Hide Extension Button'},
        help: {
          id: 'vn.settingsModal.hideExtensionButtonHelp',
          defaultMessage: 'Hides the add extension button in the bottom-left of the block palette.'
        }
      },
      {
        setting: hiddenArrows,
        label: {id: 'vn.settingsModal.hideOperatorArrows', defaultMessage: 'Hide Extendable Operator Arrows'},
        help: {
          id: 'vn.settingsModal.hideOperatorArrowsHelp',
          defaultMessage:
            'Hides the arrows used to add or remove inputs on extendable operator blocks like +, and, or and join. You can still add or remove inputs by right-clicking the block.'
        }
      },
      {
        setting: appearanceToggles['unclip-palette'],
        label: {id: 'vn.settingsModal.unclipPalette', defaultMessage: 'Unclip Block Palette'},
        help: {
          id: 'vn.settingsModal.unclipPaletteHelp',
          defaultMessage:
            'While the block palette is hovered, blocks that are wider than the palette overflow past its edge instead of being cut off.'
        }
      },
      {
        setting: vanillaPalette,
        label: {id: 'vn.settingsModal.vanillaPalette', defaultMessage: 'Vanilla Compatible Blocks Only'},
        help: {
          id: 'vn.settingsModal.vanillaPaletteHelp',
          defaultMessage:
            'Hides blocks that vanilla Scratch cannot run, such as the return block, the switch/case blocks, extra Strings blocks and the whole Assets category. Extendable operators stay visible because they are saved in a vanilla compatible way.'
        }
      }
    ]
  },
  {
    title: {id: 'vn.settings.interface', defaultMessage: 'Interface'},
    entries: [
      {
        setting: appearanceToggles['hide-delete-button'],
        label: {id: 'vn.settingsModal.hideDeleteButton', defaultMessage: 'Hide Delete Button'},
        help: {
          id: 'vn.settingsModal.hideDeleteButtonHelp',
          defaultMessage: 'Hides the delete button on sprites, costumes, and sounds.'
        }
      },
      {
        setting: appearanceToggles['hide-backpack'],
        label: {id: 'vn.settingsModal.hideBackpack', defaultMessage: 'Hide Backpack'},
        help: {
          id: 'vn.settingsModal.hideBackpackHelp',
          defaultMessage: 'Hides the backpack bar at the bottom of the editor.'
        }
      }
    ]
  }
];

/** What the editor shows. */
export const EditorPage = () => <SectionPage sections={sections} />;
