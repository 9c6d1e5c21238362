/*
 * Lists the commands that concern windows: closing or maximizing the topmost one, and opening
 * particular tools. They reach their windows in three ways: through the window manager, by
 * dispatching an action to the store, or through a global function that the tool itself has
 * published. The last two entries take both their condition and their action from one helper, so
 * that they are offered only while that function exists.
 */
import {GitBranch, Info, Library, ListTodo} from 'lucide-react';
import {WindowManager} from '../../ui/windows/window-manager';
import {hasWindow} from '../components/editor/lazy-windows';
import {openGitModal, openProjectMetadataModal} from '../reducers/modals';
import type {Command} from './command';

/** Tool windows publish a global function that opens and closes them, as long as they are there. */
function byGlobal(name: string): Pick<Command, 'isOffered' | 'run'> {
  // Looked up anew at each call, since this list is built once and a tool may come or go later.
  const toggle = (): (() => void) | undefined => (window as any)[name];
  return {isOffered: () => toggle() !== undefined, run: () => toggle()?.()};
}

export const windowCommands: Command[] = [
  {
    id: 'closeWindow',
    key: 'Ctrl+Shift+K',
    category: 'windowManagement',
    action: ['callback', 'closeTopWindow'],
    label: {id: 'shortcut.closeWindow', defaultMessage: 'Close Window'},
    // Without a window on top, the key does nothing.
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
    isOffered: () => hasWindow('gitModal'),
    run: ({store}) => store.dispatch(openGitModal())
  },
  {
    id: 'projectMetadata',
    menu: ['tools', 1, 4],
    icon: Info,
    label: {id: 'vn.menuBar.projectMetadata', defaultMessage: 'Project metadata'},
    run: ({store}) => store.dispatch(openProjectMetadataModal())
  },
  {
    id: 'projectAnalyzer',
    menu: ['tools', 3, 1],
    icon: Library,
    ...byGlobal('__oveltSPAToggle'),
    label: {id: 'zp.menuBar.spa', defaultMessage: 'Simple Project Analyzer'}
  },
  {
    id: 'todo',
    menu: ['tools', 3, 2],
    icon: ListTodo,
    ...byGlobal('__oveltTodoToggle'),
    label: {id: 'zp.menuBar.todo', defaultMessage: 'ToDo'}
  }
];
