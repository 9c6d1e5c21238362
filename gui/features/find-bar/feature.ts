/*
 * Offers the commands for finding and for moving between views of the code. Finding prefers the
 * search field of the dialog that holds the focus, and otherwise expands the bar through its
 * registered controls. Both view commands share one history of the main workspace, so that one can
 * undo the step of the other.
 */
import {Search} from 'lucide-react';
import type {Command, Editor} from '../../base/commands/command';
import type {Feature} from '../../base/feature';
import {mainWorkspace} from '../../base/workspace/main-workspace';
import {NavigationHistory} from '../../base/workspace/navigation-history';
import {BLOCKS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {getFindBarControls} from './registry';

const views = new NavigationHistory(mainWorkspace);
const isCodeHidden = ({store}: Editor): boolean =>
  store.getState().scratchGui.editorTab.activeTabIndex !== BLOCKS_TAB_INDEX;

/** A window, which may cover the bar, is searched itself where it can be. */
const searchOfWindow = (): HTMLInputElement | null | undefined =>
  document.activeElement?.closest('[role="dialog"]')?.querySelector('input[type="search"]');

function find(): void {
  const field = searchOfWindow();
  // Reached without a focused dialog, and also when the dialog has no search field. Nothing
  // happens while no controls are registered.
  if (!field) return getFindBarControls()?.expand();
  field.focus();
  // Selects the old text, so that typing replaces it.
  field.select();
}

const commands: Command[] = [
  {
    id: 'find',
    key: 'Ctrl+F',
    whileTyping: true,
    icon: Search,
    label: {id: 'gui.findBar.find', defaultMessage: 'Find'},
    leavesKey: () => getFindBarControls() === null,
    run: find
  },
  {
    id: 'previousView',
    key: 'Ctrl+ArrowLeft',
    leavesKey: isCodeHidden,
    label: {id: 'gui.findBar.previousView', defaultMessage: 'Back to the previous view of the code'},
    run: () => views.goBack()
  },
  {
    id: 'nextView',
    key: 'Ctrl+ArrowRight',
    leavesKey: isCodeHidden,
    label: {id: 'gui.findBar.nextView', defaultMessage: 'Forward to the next view of the code'},
    run: () => views.goForward()
  }
];

export const findBar: Feature = {commands};
