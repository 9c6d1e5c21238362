import {Download, Upload} from 'lucide-react';
import {useRef} from 'react';
import {FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {saveBlobAs} from '../../ui/desktop/save-blob-as';
import {readThemeFile, writeThemeFile} from '../../ui/themes/theme-files';
import type {TabProps} from './custom-themes-dialog';
import {messages as shared} from './messages';
import styles from './custom-themes.module.css';

const messages = {
  imported: {
    id: 'vn.customThemes.imported',
    defaultMessage:
      'Imported {imported}{skipped, plural, =0 {} other {, skipped #}}{errors, plural, =0 {} other {, # error(s)}}.'
  },
  exported: {id: 'vn.customThemes.exported', defaultMessage: 'Exported all themes.'},
  failed: {id: 'vn.customThemes.importFailed', defaultMessage: 'Failed to import themes: {error}'}
} satisfies Record<string, MessageDescriptor>;

export function ImportExportTab({themes, attempt, tell, finish}: TabProps) {
  const chooser = useRef<HTMLInputElement>(null);
  const {formatMessage} = useIntl();
  const read = (file: File | undefined): unknown =>
    file &&
    attempt(
      async () => {
        const {imported, skipped, errors} = await readThemeFile(await file.text());
        finish(formatMessage(messages.imported, {imported, skipped, errors: errors.length}));
        if (errors.length > 0)
          void attempt(
            () => {
              throw new Error(errors.join('\n'));
            },
            text => text
          );
      },
      error => formatMessage(messages.failed, {error})
    );
  const save = (): unknown =>
    attempt(
      async () => {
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
        <button type="button" className="button" onClick={() => chooser.current!.click()}>
          <FormattedMessage id="vn.customThemes.import.choose" defaultMessage="Choose file" />
        </button>
        <input
          ref={chooser}
          hidden
          type="file"
          accept=".json"
          onChange={event => {
            read(event.target.files?.[0]);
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
