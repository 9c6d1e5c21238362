/*
 * Describes the options for running the open project and hands them to SectionPage in four
 * sections. Most entries are a pair of functions: isOn reads the VM's present state, and set
 * writes the new one back, so nothing is stored here. The rows that need more than a switch come
 * ready-made from general-rows.
 */
import {CloudServer, Framerate, StageSize, StoreSettings} from './general-rows';
import {SectionPage, type Entry, type Section} from './section-page';

/**
 * The limit that comes back when infinite clones are switched off.
 */
const STANDARD_CLONES = 300;

/**
 * The order of the rows. The pen entry reaches the renderer through an optional chain, so
 * switching it does nothing while the VM has no renderer.
 */
const featured: Entry[] = [
  Framerate,
  {
    docs: 'interpolation',
    label: {id: 'zp.settingsModal.interpolation', defaultMessage: 'Interpolation'},
    help: {
      id: 'zp.settingsModal.interpolationHelp',
      defaultMessage:
        'Makes projects appear smoother by interpolating sprite motion. Interpolation should not be used on 3D projects, raytracers, pen projects, and laggy projects as interpolation will make them run slower without making them appear smoother.'
    },
    project: {isOn: ({zp}) => zp.interpolation, set: (vm, isOn) => vm.setInterpolation(isOn)}
  },
  {
    docs: 'high-quality-pen',
    label: {id: 'zp.settingsModal.highQualityPen', defaultMessage: 'High Quality Pen'},
    help: {
      id: 'zp.settingsModal.highQualityPenHelp',
      defaultMessage:
        'Allows pen projects to render at higher resolutions and disables some coordinate rounding in the editor. Not all projects benefit from this setting and it may impact performance.'
    },
    project: {isOn: ({zp}) => zp.highQualityPen, set: (vm, isOn) => vm.renderer?.setUseHighQualityRender(isOn)}
  },
  {
    docs: 'warp-timer',
    label: {id: 'zp.settingsModal.warpTimer', defaultMessage: 'Warp Timer'},
    help: {
      id: 'zp.settingsModal.warpTimerHelp',
      defaultMessage:
        "Makes scripts check if they are stuck in a long or infinite loop and run at a low framerate instead of getting stuck until the loop finishes. This fixes most crashes but has a significant performance impact, so it's only enabled by default in the editor."
    },
    project: {
      // A warpTimer that isn't set counts as off.
      isOn: ({zp}) => zp.compilerOptions.warpTimer === true,
      set: (vm, warpTimer) => vm.setCompilerOptions({warpTimer})
    }
  }
];

/**
 * Apart from the clones, these switches are phrased the opposite way to the options behind them,
 * so both isOn and set must negate. Negating in one place only would make a switch jump back after
 * a click.
 */
const limits: Entry[] = [
  {
    docs: 'infinite-clones',
    label: {id: 'zp.settingsModal.infiniteClones', defaultMessage: 'Infinite Clones'},
    help: {id: 'zp.settingsModal.infiniteClonesHelp', defaultMessage: "Disables Scratch's 300 clone limit."},
    project: {
      // Any finite limit reads as off. A project with maxClones 500 shows the switch off, and
      // turning it on and off again leaves 300.
      isOn: ({zp}) => zp.runtimeOptions.maxClones === Infinity,
      set: (vm, isOn) => vm.setRuntimeOptions({maxClones: isOn ? Infinity : STANDARD_CLONES})
    }
  },
  {
    docs: 'remove-fencing',
    label: {id: 'zp.settingsModal.removeFencing', defaultMessage: 'Remove Fencing'},
    help: {
      id: 'zp.settingsModal.removeFencingHelp',
      defaultMessage:
        'Allows sprites to move offscreen, become as large or as small as they want, and makes touching blocks work offscreen.'
    },
    project: {
      // On means that fencing is gone: fencing true shows the switch off.
      isOn: ({zp}) => !zp.runtimeOptions.fencing,
      // Switching on passes fencing false.
      set: (vm, isOn) => vm.setRuntimeOptions({fencing: !isOn})
    }
  },
  {
    docs: 'remove-limits',
    label: {id: 'zp.settingsModal.removeMiscLimits', defaultMessage: 'Remove Miscellaneous Limits'},
    help: {
      id: 'zp.settingsModal.removeMiscLimitsHelp',
      defaultMessage: 'Removes sound effect limits and pen size limits.'
    },
    project: {
      // The same reversal: limits in force show as off.
      isOn: ({zp}) => !zp.runtimeOptions.miscLimits,
      set: (vm, isOn) => vm.setRuntimeOptions({miscLimits: !isOn})
    }
  },
  {
    docs: 'disable-compiler',
    label: {id: 'zp.settingsModal.disableCompiler', defaultMessage: 'Disable Compiler'},
    help: {
      id: 'zp.settingsModal.disableCompilerHelp',
      defaultMessage:
        'Disables the {APP_NAME} compiler. You may want to enable this while editing projects so that scripts update immediately. Otherwise, you should never enable this.'
    },
    project: {
      // Reads as on while the compiler is not enabled.
      isOn: ({zp}) => !zp.compilerOptions.enabled,
      // Switching on passes enabled false, so scripts are no longer compiled.
      set: (vm, isOn) => vm.setCompilerOptions({enabled: !isOn})
    }
  }
];

/**
 * The order of the sections on the page. The last two take finished rows, and the stage size and
 * stored settings stand at the very end.
 */
const sections: Section[] = [
  {title: {id: 'zp.settingsModal.featured', defaultMessage: 'Featured'}, entries: featured},
  {title: {id: 'zp.settingsModal.removeLimits', defaultMessage: 'Remove Limits'}, entries: limits},
  {title: {id: 'zp.settingsModal.cloud', defaultMessage: 'Cloud Service'}, entries: [CloudServer]},
  {title: {id: 'zp.settingsModal.dangerZone', defaultMessage: 'Danger Zone'}, entries: [StageSize, StoreSettings]}
];

/** How the open project runs. */
export const GeneralPage = () => <SectionPage sections={sections} />;
