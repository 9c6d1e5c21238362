/*
 * Registers the project's text view with the application: a start hook for live reload and two
 * commands for the tools menu. Live reload and the terminal are imported when they are called for,
 * so a failed import is handled where it happens.
 */
import {FileCode, SquareTerminal} from 'lucide-react';
import {guiLog} from '../../../ui/desktop/gui-log';
import {tellNotLoaded} from '../../base/dialogs/not-loaded';
import {byOperation} from '../../base/commands/operations';
import {isTextShown} from '../../base/code-tab';
import type {Feature} from '../../base/feature';

/** The project as text. */
export const sourceEditor: Feature = {
  start({vm, store}) {
    // The parameter's presence is enough, whatever its value. Without it there is nothing to stop
    // later.
    if (!new URLSearchParams(location.search).has('plinken_live')) return () => {};
    let isGone = false;
    let end: (() => void) | undefined;
    import('./live-reload/live-reload')
      .then(({startPlinkenLiveReload}) => {
        if (!isGone) end = startPlinkenLiveReload(vm, store);
      })
      .catch(error => guiLog.error('Live reload could not begin:', error));
    // Stopping may come before the import is done. The flag then keeps live reload from starting;
    // if it already runs, it is ended.
    return () => {
      isGone = true;
      end?.();
    };
  },
  commands: [
    {
      id: 'terminal',
      menu: ['tools', 1, 2],
      icon: SquareTerminal,
      label: {id: 'vn.menuBar.terminal', defaultMessage: 'Terminal'},
      keywords: ['shell', 'bash', 'command line'],
      run: ({vm}) =>
        import('./terminal/terminal-window')
          .then(({openTerminalWindow}) => openTerminalWindow({vm}))
          .catch(tellNotLoaded)
    },
    {
      id: 'editAsText',
      menu: ['tools', 1, 5],
      icon: FileCode,
      // A function, because the wording depends on which view is shown when it is asked for.
      label: () =>
        isTextShown()
          ? {id: 'vn.plinken.backToBlocks', defaultMessage: 'Back to blocks'}
          : {id: 'vn.plinken.editAsText', defaultMessage: 'Edit as text'},
      keywords: ['plinken', 'source', 'code'],
      ...byOperation('togglePlinkenMode')
    }
  ]
};
