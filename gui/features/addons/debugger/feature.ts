/*
 * Adds the debugger to the editor: a menu command, a window that is loaded when it is asked for,
 * controls at the stage and the glow of running threads.
 */
import {Bug} from 'lucide-react';
import {toolWindow} from '../../../base/commands/tool-window';
import {furtherControls} from '../../../panes/stage/further-controls';
import type {Feature} from '../../../base/feature';
import {getDebuggerController} from './controller';
import {installThreadGlow} from './glow';
import {PauseStepControls} from './pause-step-controls';

const WINDOW = 'debuggerModal';
const {run, start} = toolWindow(WINDOW, '__oveltDebuggerToggle', 'debugger');

// This happens on import, before start is called with an editor.
furtherControls.push(PauseStepControls);

export const debuggerFeature: Feature = {
  commands: [
    {
      id: 'debugger',
      menu: ['tools', 2, 1],
      icon: Bug,
      label: {id: 'zp.menuBar.debugger', defaultMessage: 'Debugger'},
      run
    }
  ],
  windows: {[WINDOW]: () => import('./window/debugger-window')},
  start(editor) {
    installThreadGlow(getDebuggerController(editor.vm));
    return start(editor);
  }
};
