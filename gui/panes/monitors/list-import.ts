/*
 * Gives a list monitor the handler that imports its items from a file. A click starts a chain of
 * waits: the user chooses a file, its items are read, perhaps after a question about the column,
 * and the list's variable is set. Two refs guard the chain, one against a second start and one
 * against writing after the monitor has gone.
 */
import {useEffect, useRef} from 'react';
import {chooseFile} from '../../../ui/desktop/choose-file';
import {guiLog} from '../../../ui/desktop/gui-log';
import {pageText} from '../../../ui/locales/page-text';
import {showPrompt} from '../../base/dialogs/simple-dialogs';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {showAlert} from '../../base/reducers/alerts';
import {readListItems} from '../../../player/monitors/list-files';
import {setMonitorVariableValue} from '../../../player/monitors/monitor-variable';

/** Fills the list from a file that the user chooses. One import of a list runs at a time. */
export function useListImport(vm: VM, targetId: string | null, id: string): () => void {
  const dispatch = useAppDispatch();
  const locale = useAppSelector(state => state.locales.locale);
  // A ref changes at once, so a second click before the next render is turned away too.
  const isRunning = useRef(false);
  const isMounted = useRef(false);
  useEffect(() => {
    // Set here and not just as the initial value, because React's strict mode runs the cleanup and
    // then the effect again on the same refs.
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  const run = async (): Promise<void> => {
    const file = await chooseFile();
    if (!file || !isMounted.current) return;
    const items = await readListItems(file, locale, askForColumn);
    // Asked again, since the monitor may have gone while the file was read. Without items the list
    // stays as it is.
    if (items && isMounted.current) setMonitorVariableValue(vm, targetId, id, items);
  };
  return () => {
    if (isRunning.current) return;
    isRunning.current = true;
    run()
      .catch(error => {
        guiLog.warn('A list could not be imported:', error);
        dispatch(showAlert('listImportError'));
      })
      .finally(() => {
        // Runs after success, failure and a cancelled choice alike; otherwise the list could not
        // be imported again.
        isRunning.current = false;
      });
  };
}

/** Which column of a table with several ones. */
export const askForColumn = (numberOfColumns: number): Promise<string | null> =>
  showPrompt(
    pageText({id: 'gui.monitors.importListColumnTitle', defaultMessage: 'Choose a list column'}),
    pageText(
      {
        id: 'gui.monitors.importListColumnPrompt',
        defaultMessage: 'Which column should be used (1-{numberOfColumns})?'
      },
      {numberOfColumns}
    ),
    '1'
  );
