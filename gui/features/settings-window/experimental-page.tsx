/*
 * Describes the experimental options as groups of switches and hands them to BoxedPage under one
 * title. Two kinds of entry are mixed here. Those with project read and write the runtime options
 * of the open project through the VM, while those with setting use an object from the module that
 * owns the preference.
 */
import {windowAnimations} from '../../../ui/windows/window-animations';
import {stageResize} from '../../base/reducers/editor/stage-size';
import {embedGit} from '../../opening-and-saving/embed-git';
import {lazyScripts} from '../../base/workspace/scratch-blocks-loader';
import {BoxedPage, type Entry} from './section-page';

/**
 * Each inner array is one box. The boxes have no titles of their own, so only the grouping shows
 * which options belong together.
 */
const boxes: Entry[][] = [
  [
    {
      label: {id: 'zp.settingsModal.realLayerIndexes', defaultMessage: 'Real Layer Indexes'},
      help: {
        id: 'zp.settingsModal.realLayerIndexesHelp',
        defaultMessage:
          'Changes layer indexes to change the position in the render order array without limiting the number of layers to the number of drawables.'
      },
      project: {
        // Compared with true, so an option that is missing counts as off.
        isOn: ({zp}) => zp.runtimeOptions.realLayerIndexes === true,
        // The parameter's name is also the key of the option: with true this passes
        // {realLayerIndexes: true}. Renaming it would set a different option.
        set: (vm, realLayerIndexes) => vm.setRuntimeOptions({realLayerIndexes})
      }
    },
    {
      label: {id: 'zp.settingsModal.caseSensitiveLists', defaultMessage: 'Case Sensitive Lists'},
      help: {
        id: 'zp.settingsModal.caseSensitiveListsHelp',
        defaultMessage:
          "Makes lists case sensitive. This means that 'a' and 'A' are different values. This is not recommended for most projects but can improve speed massively for list heavy projects."
      },
      project: {
        // As above, only a real true shows the switch as on.
        isOn: ({zp}) => zp.runtimeOptions.caseSensitiveLists === true,
        // Here too the shorthand makes the parameter's name the option's key, and no other option
        // is passed along.
        set: (vm, caseSensitiveLists) => vm.setRuntimeOptions({caseSensitiveLists})
      }
    }
  ],
  [
    {
      setting: stageResize,
      label: {id: 'vn.settingsModal.enableStageResize', defaultMessage: 'Enable Stage Resize'},
      help: {
        id: 'vn.settingsModal.enableStageResizeHelp',
        defaultMessage: 'Enables the stage resize feature, allowing you to drag to resize the stage panel.'
      }
    },
    {
      setting: windowAnimations,
      label: {id: 'vn.settingsModal.windowAnimation', defaultMessage: 'Window Animation'},
      help: {
        id: 'vn.settingsModal.windowAnimationHelp',
        defaultMessage: 'Enables fade and scale animations when opening or closing windows.'
      }
    }
  ],
  [
    {
      setting: lazyScripts,
      label: {id: 'vn.settingsModal.scriptLazyLoading', defaultMessage: 'Block Lazy Loading'},
      help: {
        id: 'vn.settingsModal.scriptLazyLoadingHelp',
        defaultMessage:
          'Only renders blocks on screen and in the area around it (the ring outside the screen is three times its area). Blocks beyond that stop being rendered to save performance, and render again when you scroll back.'
      }
    },
    {
      setting: embedGit,
      label: {id: 'vn.settingsModal.embedGitOnSave', defaultMessage: 'Embed Git Repository on Save'},
      help: {
        id: 'vn.settingsModal.embedGitOnSaveHelp',
        defaultMessage:
          'Packs the git repository (the plinken tree and .git) into the .sb3 when you save to your computer. Leave this off to save a plain project file: saving then streams straight to disk instead of buffering the whole archive, and opening the file back will not import a repository.'
      }
    }
  ]
];

/**
 * Kept outside the component, so each render passes the same object.
 */
const title = {id: 'vn.settings.experimental', defaultMessage: 'Experimental'};

export const ExperimentalPage = () => <BoxedPage title={title} boxes={boxes} />;
