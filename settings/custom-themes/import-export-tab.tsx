/*
 * Moves themes between the library and JSON files. A chosen file goes from the hidden input
 * through read to readThemeFile, whose questions are put to the user with confirm and whose counts
 * become the status line of the library. Exporting writes all themes into one file and stays on
 * this tab. Both run inside attempt, so a failure becomes a message.
 */
import {Download, Upload} from 'lucide-react';
import {useRef, useState} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {Spinner} from '../../ui/controls/spinner';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {readThemeFile, writeThemeFile} from '../../ui/themes/theme-files';
import type {TabProps} from './custom-themes-dialog';
import {messages as shared} from './messages';
import styles from './custom-themes.module.css';

/**
 * Parts that count zero vanish: 3 imported, 1 skipped and no errors reads "Imported 3, skipped
 * 1.", while 2, 0 and 2 reads "Imported 2, 2 error(s)."
 */
const messages = {
  imported: {
    id: 'vn.customThemes.imported',
    defaultMessage:
      'Imported {imported}{skipped, plural, =0 {} other {, skipped #}}{errors, plural, =0 {} other {, # error(s)}}.'
  },
  exported: {id: 'vn.customThemes.exported', defaultMessage: 'Exported all themes.'},
  failed: {id: 'vn.customThemes.importFailed', defaultMessage: 'Failed to import themes: {error}'}
} satisfies Record<string, MessageDescriptor>;

export function ImportExportTab({themes, attempt, tell, warn, finish}: TabProps) {
  const [isReading, setIsReading] = useState(false);
  // The file input is hidden, and the visible button clicks it through this ref.
  const chooser = useRef<HTMLInputElement>(null);
  const {formatMessage} = useIntl();
  const read = async (file: File | undefined): Promise<void> => {
    // The list of files can be empty, and then there is nothing to read.
    if (!file) return;
    // Disables the button, so that no second file is chosen while this one is read.
    setIsReading(true);
    await attempt(
      async () => {
        const {imported, skipped, errors} = await readThemeFile(await file.text(), text => confirm(text));
        finish(formatMessage(messages.imported, {imported, skipped, errors: errors.length}));
        // Some themes can fail while others are imported, so the problems are listed one to a line
        // besides the counts. finish has already closed this tab, but the window belongs to the
        // dialog and still opens.
        if (errors.length > 0) warn(errors.join('\n'));
      },
      error => formatMessage(messages.failed, {error})
    );
    // Reached after a failure too, as attempt catches it; the button would otherwise stay
    // disabled.
    setIsReading(false);
  };
  const save = (): unknown =>
    attempt(
      async () => {
        // The first ten characters of the ISO text are year, month and day, counted in UTC.
        // saveBlobAs is called only once the content is ready.
        saveBlobAs(`ovelt-themes-${new Date().toISOString().slice(0, 10)}.json`, await writeThemeFile(themes));
        tell(formatMessage(messages.exported));
      },
      error => formatMessage(shared.exportFailed, {error})
    );
  return (
    <div className={styles.transfers}>
      <div className={styles.transfer}>
        <Upload size={20} />
        <p>
          <b>
            <FormattedMessage id="zp.customThemes.import" defaultMessage="Import" />
          </b>
          <span className="hint">
            <FormattedMessage id="vn.customThemes.import.hint" defaultMessage="Load themes from a Ovelt file." />
          </span>
        </p>
        <button type="button" className="button" disabled={isReading} onClick={() => chooser.current!.click()}>
          {isReading && <Spinner small />}
          <FormattedMessage id="vn.customThemes.import.choose" defaultMessage="Choose file" />
        </button>
        <input
          ref={chooser}
          hidden
          type="file"
          accept=".json"
          onChange={event => {
            // read takes the file before its first await, so clearing the input afterwards does
            // not take it away.
            void read(event.target.files?.[0]);
            // So that the same file can be chosen again.
            event.target.value = '';
          }}
        />
      </div>
      <div className={styles.transfer}>
        <Download size={20} />
        <p>
          <b>
            <FormattedMessage id="zp.customThemes.export" defaultMessage="Export all" />
          </b>
          <span className="hint">
            <FormattedMessage
              id="vn.customThemes.export.hint"
              defaultMessage="Download every theme in your library as one JSON file."
            />
          </span>
        </p>
        <button type="button" className="button" disabled={themes.length === 0} onClick={save}>
          <FormattedMessage id="vn.customThemes.export.button" defaultMessage="Export" />
        </button>
      </div>
    </div>
  );
}
