/*
 * Opens the terminal in a window and remembers it in `open`, so that a second call only brings it
 * to the front. The empty window shows first, and its content is rendered once the working tree is
 * ready. Lines that change files are then applied to the project through `Content`.
 */
import {useSyncExternalStore} from 'react';
import {createRoot} from 'react-dom/client';
import {pageText} from '../../../../ui/locales/page-text';
import {WindowManager} from '../../../../ui/windows/window-manager';
import type {VM} from '../../../../vm/virtual-machine';
import {pageStore} from '../../../base/page-store';
import {openText} from '../../../base/open-text';
import {workingTree as tree} from '../../version-control/git-operations';
import {PlinkenTerminal} from './terminal';
import styles from './terminal.module.css';

type Window = ReturnType<typeof WindowManager.createWindow>;

let open: Window | null = null;

/** One for the page. Each line that changes the project's files makes them the running project. */
export async function openTerminalWindow({vm}: {vm: VM}): Promise<void> {
  if (open) {
    open.show().bringToFront();
    return;
  }
  const container = document.createElement('div');
  container.className = styles.window;
  const root = createRoot(container);
  const created = WindowManager.createWindow({
    id: 'vn-plinken-terminal-window',
    className: 'vn-plinken-terminal-window',
    title: pageText({id: 'vn.menuBar.terminal', defaultMessage: 'Terminal'}),
    width: 640,
    height: 430,
    minWidth: 360,
    minHeight: 200,
    onClose() {
      open = null;
      root.unmount();
    }
  });
  // Set before the first `await`: a second call meanwhile finds this window and does not create
  // another with the same id.
  open = created;
  created.setContent(container).center().show();
  // While a merge is pending, the tree is left as it stands.
  if (!(await tree.getPendingMerge())) await tree.preparePlinkenWorkspace(vm);
  // The window may have been closed during the waiting, and another one opened. Its root is
  // unmounted then, and React throws when such a root is rendered.
  if (open === created) root.render(<Content vm={vm} />);
}

function Content({vm}: {vm: VM}) {
  const store = pageStore()!;
  const themeId = useSyncExternalStore(store.subscribe, () => store.getState().scratchGui.theme.theme.id);
  // The source editor has to know that it is no other project.
  const apply = (): Promise<void> => openText()?.refreshAndApply() ?? tree.applyPlinkenWorkspace(vm);
  return <PlinkenTerminal vm={vm} themeId={themeId} onWorktreeChanged={apply} />;
}
