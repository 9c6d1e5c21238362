/*
 * Shows the Tools menu with just those tools that can be opened at the moment. Each render builds
 * a table of grouped tools and gives a tool a `run` function only if its window is registered or
 * its global toggle exists. Entries without one are left out, a group left without entries
 * disappears, and without any runnable tool the whole menu does. The store holds whether the menu
 * is open, and choosing a tool either dispatches an action that opens a modal or calls the global
 * function.
 */
import {
  Blocks, Bug, FolderTree, GitBranch, Info, Library, ListTodo, Puzzle, Variable, Wrench, type LucideIcon
} from 'lucide-react';
import {defineMessages, FormattedMessage, type MessageDescriptor} from 'react-intl';
import {useAppDispatch, useAppSelector} from '../../reducers/app-state';
import {closeToolsMenu, openToolsMenu, toolsMenuOpen} from '../../reducers/menus';
import {
  openExtensionLibrary, openExtensionManagerModal, openGitModal, openProjectMetadataModal
} from '../../reducers/modals';
import {hasWindow} from '../editor/lazy-windows';
import {MenuEntry, MenuGroup, MenuOpener} from './menu-primitives';
import {useShortcutKey} from './use-shortcut-key';

const messages = defineMessages({
  git: {id: 'vn.menuBar.git', defaultMessage: 'Git'},
  metadata: {id: 'vn.menuBar.projectMetadata', defaultMessage: 'Project metadata'},
  debugger: {id: 'zp.menuBar.debugger', defaultMessage: 'Debugger'},
  variables: {id: 'zp.menuBar.variableManager', defaultMessage: 'Variable Manager'},
  assets: {id: 'zp.menuBar.projectAssets', defaultMessage: 'Project Assets Manager'},
  analyzer: {id: 'zp.menuBar.spa', defaultMessage: 'Simple Project Analyzer'},
  todo: {id: 'zp.menuBar.todo', defaultMessage: 'ToDo'},
  addExtension: {id: 'zp.menuBar.extensions.addImport', defaultMessage: 'Add Extension'},
  manageExtensions: {id: 'zp.menuBar.extensions.manage', defaultMessage: 'Manage Extensions'}
});

/**
 * `run` doubles as the availability flag: undefined means that the tool is not there and gets no
 * entry.
 */
interface Tool { text: MessageDescriptor; icon: LucideIcon; run: (() => void) | undefined; shortcut?: string }

/** Tool windows publish a global function that opens them, as long as they are there. */
const toggle = (...names: string[]): (() => void) | undefined =>
  names.map(name => (window as any)[name]).find(Boolean);

/**
 * The global toggles are looked up during the render and nothing here subscribes to them, so a
 * tool that is published later appears with the next render.
 */
export function ToolsMenu() {
  const dispatch = useAppDispatch();
  const open = useAppSelector(toolsMenuOpen);
  const key = useShortcutKey();
  // Each inner array becomes one `MenuGroup`. The first tool's message id serves as the group's
  // key, so no inner array may be empty. Where `toggle` gets several names, the first one that
  // exists wins: the variables entry tries `__vantelleVariableManagerToggle` before
  // `__oveltVariableManagerToggle`.
  const tools: Tool[][] = [[
    {text: messages.git, icon: GitBranch, run: hasWindow('gitModal') ? () => dispatch(openGitModal()) : undefined},
    {
      text: messages.metadata, icon: Info,
      run: hasWindow('projectMetadataModal') ? () => dispatch(openProjectMetadataModal()) : undefined
    }
  ], [
    {text: messages.debugger, icon: Bug, run: toggle('__oveltDebuggerToggle')},
    {
      text: messages.variables, icon: Variable,
      run: toggle('__vantelleVariableManagerToggle', '__oveltVariableManagerToggle')
    },
    {text: messages.assets, icon: FolderTree, run: toggle('__oveltProjectAssetsManagerToggle')}
  ], [
    {text: messages.analyzer, icon: Library, run: toggle('__oveltSPAToggle')},
    {text: messages.todo, icon: ListTodo, run: toggle('__oveltTodoToggle')}
  ], [
    {
      text: messages.addExtension, icon: Blocks, shortcut: key('extensionLibrary'),
      run: hasWindow('extensionLibrary') ? () => dispatch(openExtensionLibrary()) : undefined
    },
    {
      text: messages.manageExtensions, icon: Puzzle, shortcut: key('extensionManager'),
      run: hasWindow('extensionManagerModal') ? () => dispatch(openExtensionManagerModal()) : undefined
    }
  ]];
  // This has to stay below the hooks, which must run in the same order on every render.
  if (!tools.flat().some(tool => tool.run)) return null;
  return (
    <MenuOpener
      dataItem="tools"
      icon={Wrench}
      label={<FormattedMessage id="gui.menuBar.tools" defaultMessage="Tools" />}
      open={open}
      onOpen={() => dispatch(openToolsMenu())}
      onClose={() => dispatch(closeToolsMenu())}
    >
      {tools.map(group => (
        <MenuGroup key={group[0].text.id}>
          {group.map(({text, icon, run, shortcut}) => run && (
            <MenuEntry key={text.id} icon={icon} shortcut={shortcut} onClick={run}>
              <FormattedMessage {...text} />
            </MenuEntry>
          ))}
        </MenuGroup>
      ))}
    </MenuOpener>
  );
}
