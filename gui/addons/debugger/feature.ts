/*
 * Adds the debugger to the tools menu and loads the code of its window on demand.
 */
import {Bug} from 'lucide-react';
import {toolWindow} from '../../commands/tool-window';
import type {Feature} from '../../features';
import {getDebuggerController} from './controller';
import {installThreadGlow} from './glow';

const WINDOW = 'debuggerModal';
const {run, start} = toolWindow(WINDOW, '__oveltDebuggerToggle', 'debugger');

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
    // Asking for the controller here creates it, so logs are collected and breakpoints work before
    // the window has ever been opened.
    installThreadGlow(getDebuggerController(editor.vm));
    return start(editor);
  }
};
