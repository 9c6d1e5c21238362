/*
 * Defines the debugger's switches and makes one live setting out of each definition. Everything
 * else goes through that one record: single reads and writes, work that runs only while a switch
 * is on, and a listener for all of them together. The ids are the link between definitions,
 * settings and change events, and the type of valid ids is derived from them.
 */
import type {MessageDescriptor} from 'react-intl';
import type {Stop} from '../../../../common/event-emitter';
import {switchSetting, type Setting} from '../../../../ui/preferences/setting';

/**
 * The definitions are checked against this with satisfies, which keeps their exact keys. A plain
 * type annotation with string keys would widen DebuggerSetting to any string.
 */
interface Definition {
  default: boolean;
  label: MessageDescriptor;
  help: MessageDescriptor;
}

/** The debugger's switches, in the order in which the settings show them. */
export const debuggerSettingDefinitions = {
  stage_pause_button: {
    default: true,
    label: {id: 'vn.debugger.stagePauseButton', defaultMessage: 'Show Pause Button in Stage Controls'},
    help: {
      id: 'vn.debugger.stagePauseButtonHelp',
      defaultMessage:
        'Add a pause/play button between the green flag and stop buttons that can freeze the project. You can also use Alt+X (Option+X on macOS) to pause the project.'
    }
  },
  stage_step_button: {
    default: true,
    label: {id: 'vn.debugger.stageStepButton', defaultMessage: 'Show Frame Step Button When Paused'},
    help: {
      id: 'vn.debugger.stageStepButtonHelp',
      defaultMessage:
        'When the project is paused, add a button to advance exactly one frame so you can observe behavior changes step by step.'
    }
  },
  thread_glow: {
    default: true,
    label: {id: 'vn.debugger.threadGlow', defaultMessage: 'Highlight running blocks'},
    help: {
      id: 'vn.debugger.threadGlowHelp',
      defaultMessage:
        'Draws a colored glow around the blocks that are currently being executed so you can follow which scripts are running.'
    }
  },
  log_clear_greenflag: {
    default: false,
    label: {id: 'vn.debugger.logClearGreenflag', defaultMessage: 'Clear logs on green flag'},
    help: {
      id: 'vn.debugger.logClearGreenflagHelp',
      defaultMessage: 'Empties the debugger log every time the green flag is clicked.'
    }
  },
  log_greenflag: {
    default: false,
    label: {id: 'vn.debugger.logGreenflag', defaultMessage: 'Log green flag clicks'},
    help: {
      id: 'vn.debugger.logGreenflagHelp',
      defaultMessage: 'Adds a debugger log entry each time the green flag is clicked.'
    }
  },
  log_clone_create: {
    default: false,
    label: {id: 'vn.debugger.logCloneCreate', defaultMessage: 'Log clone creation'},
    help: {
      id: 'vn.debugger.logCloneCreateHelp',
      defaultMessage: 'Adds a debugger log entry each time a sprite creates a clone.'
    }
  },
  log_failed_clone_creation: {
    default: true,
    label: {id: 'vn.debugger.logFailedCloneCreation', defaultMessage: 'Log when the clone limit is exceeded'},
    help: {
      id: 'vn.debugger.logFailedCloneCreationHelp',
      defaultMessage: 'Adds a debugger warning when a clone cannot be created because the 300 clone limit is reached.'
    }
  },
  log_broadcasts: {
    default: false,
    label: {id: 'vn.debugger.logBroadcasts', defaultMessage: 'Log broadcasts'},
    help: {
      id: 'vn.debugger.logBroadcastsHelp',
      defaultMessage: 'Adds a debugger log entry each time a broadcast is received.'
    }
  },
  fancy_graphs: {
    default: false,
    label: {id: 'vn.debugger.fancyGraphs', defaultMessage: 'Animated graphs (may affect performance)'},
    help: {
      id: 'vn.debugger.fancyGraphsHelp',
      defaultMessage:
        'Smoothly animates the performance and memory graphs. Turning this off can improve performance on slower devices.'
    }
  }
} satisfies Record<string, Definition>;

export type DebuggerSetting = keyof typeof debuggerSettingDefinitions;

/**
 * The id becomes part of the setting's name, as in "vn:debugger:thread_glow", so renaming an id
 * also changes the name passed to switchSetting. Object.fromEntries forgets the exact keys, and
 * the cast brings them back.
 */
export const debuggerSettings = Object.fromEntries(
  Object.entries(debuggerSettingDefinitions).map(([id, definition]) => [
    id,
    switchSetting(`vn:debugger:${id}`, definition.default)
  ])
) as Record<DebuggerSetting, Setting<boolean>>;

export const getDebuggerSetting = (id: DebuggerSetting): boolean => debuggerSettings[id].get();
export const setDebuggerSetting = (id: DebuggerSetting, value: boolean): unknown => debuggerSettings[id].set(value);

/** Does something while the setting is on: nothing else may cost a running project time. */
export function whileOn(id: DebuggerSetting, start: () => Stop): void {
  // Both are called without their object from here on, so a setting's get and subscribe must not
  // rely on this.
  const {get, subscribe} = debuggerSettings[id];
  let end: Stop | null = null;
  // Ends the running work before it starts any, so two never run side by side even when a change
  // is reported while the setting is already on. While it is off, end is null, and a further
  // report of off does nothing.
  const update = (): void => {
    end?.();
    end = get() ? start() : null;
  };
  // Subscribing alone would miss a setting that is on from the beginning, so the present value is
  // applied first. The caller gets nothing back to end this with: each call keeps watching.
  update();
  subscribe(update);
}

/** The event tells which one has changed: `settingId` and `value`. */
export function subscribeDebuggerSettings(listener: (event: Event) => void): () => void {
  // Turning on log_broadcasts, for example, gives a fresh change event with settingId
  // "log_broadcasts" and value true. Present values are not announced, only what subscribe
  // reports.
  const ends = Object.entries(debuggerSettings).map(([settingId, one]) =>
    one.subscribe(value => listener(Object.assign(new Event('change'), {settingId, value})))
  );
  // One call ends the subscriptions to all the settings.
  return () => {
    for (const end of ends) end();
  };
}
