/*
 * Moves a list monitor's items to and from text files. Exporting writes one item a line; importing
 * takes either the lines of a file or one column of a table, which the user picks in a prompt. An
 * import waits for the file, its text and perhaps the prompt, so it checks after the waits that
 * the component is still mounted before it writes. Whatever fails on the way is logged and shown
 * as one alert.
 */
import {useEffect, useRef} from 'react';
import {useIntl, type IntlShape} from 'react-intl';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {safeDownloadFileName} from '../../../common/file-names';
import {chooseFile} from '../../../ui/desktop/choose-file';
import {guiLog} from '../../../ui/desktop/gui-log';
import {showPrompt} from '../../dialogs/simple-dialogs';
import type {VM} from '../../../vm/virtual-machine';
import {useAppDispatch} from '../../reducers/app-state';
import {showAlert} from '../../reducers/alerts';
import {readCsv} from './csv';
import {itemText} from '../../../player/monitors/monitor-value';
import {
  getMonitorVariable,
  getMonitorVariableValue,
  setMonitorVariableValue
} from '../../../player/monitors/monitor-variable';

/**
 * Does nothing when the variable no longer exists. Items are joined by \r\n, which `readItems`
 * turns back into separate lines.
 */
export function exportList(vm: VM, targetId: string | null, id: string): void {
  const list = getMonitorVariable(vm, targetId, id);
  if (!list) return;
  const items: unknown[] = getMonitorVariableValue(vm, targetId, id);
  const text = items.map(itemText).join('\r\n');
  saveBlobAs(safeDownloadFileName(list.name, 'variable', 'txt'), new Blob([text], {type: 'text/plain;charset=utf-8'}));
}

/** Fills the list from a file that the user chooses. One import of a list runs at a time. */
export function useListImport(vm: VM, targetId: string | null, id: string): () => void {
  const dispatch = useAppDispatch();
  const intl = useIntl();
  // A ref changes at once, while state would change only with the next render, so a second call
  // right after the first already sees that an import is running.
  const isRunning = useRef(false);
  const isMounted = useRef(false);
  // Set in the effect and not just as an initial value, so that it is true again when React runs
  // cleanup and effect a second time, as Strict Mode does in development.
  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  const run = async (): Promise<void> => {
    const file = await chooseFile();
    const text = await file?.text();
    // Undefined means that no file was chosen. An empty file gives an empty string, which goes on
    // to `readItems`.
    if (text === undefined || !isMounted.current) return;
    const items = await readItems(text, intl);
    // Checked a second time because the column prompt may have stayed open for long.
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
        isRunning.current = false;
      });
  };
}

/** One item a line, or a column of a table. Null when the user does not choose one. */
async function readItems(text: string, intl: IntlShape): Promise<string[] | null> {
  const first = readCsv(text).next().value;
  if (!first) throw new Error('The file is empty');
  const numberOfColumns = first.length;
  // With a single column the raw lines are used, so quotes stay in the items as they are: "a\r\nb"
  // gives a and b.
  if (numberOfColumns === 1) return text.replaceAll('\r', '').split('\n');
  const answer = await showPrompt(
    intl.formatMessage({id: 'gui.monitors.importListColumnTitle', defaultMessage: 'Choose a list column'}),
    intl.formatMessage(
      {
        id: 'gui.monitors.importListColumnPrompt',
        defaultMessage: 'Which column should be used (1-{numberOfColumns})?'
      },
      {numberOfColumns}
    ),
    '1'
  );
  if (answer === null) return null;
  const column = Number(answer);
  // Also catches an empty answer, since Number('') is 0, and fractions such as 2.5.
  if (!Number.isInteger(column) || column < 1 || column > numberOfColumns) throw new Error(`No column ${answer}`);
  const items: string[] = [];
  // Rows too short for the column are skipped: for column 3, a row of two cells adds no item.
  for (const row of readCsv(text)) if (column <= row.length) items.push(row[column - 1]);
  return items;
}
