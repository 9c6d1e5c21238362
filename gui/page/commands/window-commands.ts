/*
 * Lists the commands that act on the windows inside the page and those that open the tools.
 * Closing and maximizing go to the window on top, the Git entry dispatches to the store, and the
 * other tools are switched through byToggle, which is given a name for each.
 */
import {GitBranch, Library, ListTodo} from 'lucide-react';
import {WindowManager} from '../../../ui/windows/window-manager';
import {openGitModal} from '../../base/reducers/modals';
import type {Command} from '../../base/commands/command';
import {byToggle} from '../../base/commands/tool-window';

export const windowCommands: Command[] = [
  {
    id: 'closeWindow',
    key: 'Ctrl+Shift+K',
    category: 'windowManagement',
    action: ['callback', 'closeTopWindow'],
    label: {id: 'shortcut.closeWindow', defaultMessage: 'Close Window'},
    // The top window is looked up when the command runs; with no window open, nothing happens.
    run: () => WindowManager.getTopWindow()?.close()
  },
  {
    id: 'toggleWindowFullScreen',
    key: 'Alt+W',
    category: 'windowManagement',
    action: ['callback', 'toggleWindowFullScreen'],
    label: {id: 'shortcut.toggleWindowFullScreen', defaultMessage: 'Toggle Window Fullscreen'},
    run: () => WindowManager.getTopWindow()?.toggleMaximize()
  },
  {
    id: 'git',
    menu: ['tools', 1, 1],
    icon: GitBranch,
    label: {id: 'vn.menuBar.git', defaultMessage: 'Git'},
    run: ({store}) => store.dispatch(openGitModal())
  },
  {
    id: 'projectAnalyzer',
    menu: ['tools', 3, 1],
    icon: Library,
    ...byToggle('__oveltSPAToggle'),
    label: {id: 'zp.menuBar.spa', defaultMessage: 'Simple Project Analyzer'}
  },
  {
    id: 'todo',
    menu: ['tools', 3, 2],
    icon: ListTodo,
    ...byToggle('__oveltTodoToggle'),
    label: {id: 'zp.menuBar.todo', defaultMessage: 'ToDo'}
  }
];
