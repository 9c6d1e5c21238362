/*
 * Lists the project's fonts with their size, export and deletion, and leads to the two forms that
 * add one. One screen state swaps the list for a form, and both forms return through the same
 * callback. The font manager owns the data: the list listens for its changes and reads the fonts
 * afresh on each render, so additions and deletions made elsewhere show up as well.
 */
import {Download, FileType, MonitorCog, Trash2, Type, type LucideIcon} from 'lucide-react';
import {useState, useSyncExternalStore, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptyState} from '../../../ui/controls/empty-state';
import {IconButton} from '../../../ui/controls/icon-button';
import {saveBlobAs} from '../../../ui/desktop/save-blob-as';
import {useVm} from '../../base/reducers/app-state';
import {confirmDeletion} from '../../base/dialogs/simple-dialogs';
import {formatLoadSize} from '../../../common/size-text';
import {AddFontFromFile, FONT_FORMATS} from './font-from-file';
import {inFont} from './interface-font';
import {AddSystemFont} from './system-fonts';
import styles from './fonts.module.css';

const messages = defineMessages({
  delete: {id: 'zp.fonts.delete', defaultMessage: 'Delete'},
  export: {id: 'zp.fonts.export', defaultMessage: 'Export'}
});
const confirmation: MessageDescriptor = {
  id: 'zp.fonts.deleteConfirm',
  defaultMessage: 'Are you sure you want to delete "{font}"? Any vector costumes will use the fallback font instead.'
};

/** The fonts that the project carries, for the texts of its costumes. */
export function ProjectFonts() {
  // A form takes the place of the list and is unmounted on return, so its inputs start empty the
  // next time.
  const [screen, setScreen] = useState<'list' | 'system' | 'file'>('list');
  const close = (): void => setScreen('list');
  if (screen === 'system') return <AddSystemFont onClose={close} />;
  if (screen === 'file') return <AddFontFromFile onClose={close} />;
  return (
    <>
      <BigButton
        icon={MonitorCog}
        onClick={() => setScreen('system')}
        title={<FormattedMessage id="zp.fonts.system1" defaultMessage="Add a system font" />}
        hint={
          <FormattedMessage
            id="zp.fonts.system2"
            defaultMessage="May work in Scratch, but will not appear correctly for everyone."
          />
        }
      />
      <BigButton
        icon={FileType}
        onClick={() => setScreen('file')}
        title={<FormattedMessage id="zp.fonts.custom1" defaultMessage="Add font from a file" />}
        hint={
          <FormattedMessage
            id="zp.fonts.custom2"
            defaultMessage="Usually will not work in Scratch. Supported formats: {formats}."
            values={{formats: FONT_FORMATS.map(format => `.${format}`).join(', ')}}
          />
        }
      />
      <FontList />
    </>
  );
}

/**
 * Renamed to Icon because JSX takes a tag in small letters for an HTML element.
 */
const BigButton = ({
  icon: Icon,
  title,
  hint,
  onClick
}: {
  icon: LucideIcon;
  title: ReactNode;
  hint: ReactNode;
  onClick: () => void;
}) => (
  <button type="button" className={styles.big} onClick={onClick}>
    <Icon size={20} />
    <span>
      <b>{title}</b>
      <small>{hint}</small>
    </span>
  </button>
);

/**
 * Mounted only on the list screen, so it listens just as long as the list is visible. What a form
 * adds is read when the list comes back.
 */
function FontList() {
  const {fontManager} = useVm().runtime;
  const {formatMessage} = useIntl();
  // Serves only to render the list again; its result is not used. React compares snapshots by
  // identity, so the families are joined into a string such as 'Font,font2', which stays equal
  // while they do. The mapped array itself would be new on each call and count as a change every
  // time.
  useSyncExternalStore(
    listener => {
      fontManager.on('change', listener);
      return () => fontManager.off('change', listener);
    },
    () => fontManager.fonts.map(({family}) => family).join()
  );
  // Expected in the same order as fontManager.fonts, because remove uses the index of a row to
  // find the font there.
  const fonts = fontManager.getFonts();
  if (fonts.length === 0) {
    return (
      <EmptyState icon={Type} title={<FormattedMessage id="zp.fonts.none" defaultMessage="No fonts added yet." />} />
    );
  }
  return (
    <>
      <p className={styles.heading}>
        <FormattedMessage id="zp.fonts.list" defaultMessage="Installed fonts:" />
      </p>
      {fonts.map(({name, family, data, format}, index) => {
        const remove = async (): Promise<void> => {
          // The font itself is remembered, since its index can shift while the question is open.
          // With A, B and C listed and B to be deleted, losing A in the meantime moves B from 1 to
          // 0; the lookup after the answer finds 0, where the old index would hit C.
          const font = fontManager.fonts[index];
          const question = formatMessage(confirmation, {font: name});
          // Gives the dialog a way to ask whether the font still exists, as it may be deleted
          // elsewhere before the answer.
          const isThere = (): boolean => fontManager.fonts.includes(font);
          const isSure = await confirmDeletion(formatMessage(messages.delete), question, isThere);
          if (isSure) fontManager.deleteFont(fontManager.fonts.indexOf(font));
        };
        // Only a font with data, one from a file, has a size and can be exported. Without data the
        // row says that it is a system font and has no export button.
        return (
          <div key={name} className={styles.font}>
            <span className={styles.wide}>
              <b style={inFont(family)} title={family}>
                {name}
              </b>
              <small>
                {data ? (
                  formatLoadSize(data.length)
                ) : (
                  <FormattedMessage id="zp.fonts.system" defaultMessage="System font" />
                )}
              </small>
            </span>
            {data && (
              <IconButton
                icon={Download}
                title={formatMessage(messages.export)}
                onClick={() => saveBlobAs(`${name}.${format}`, new Blob([data as Uint8Array<ArrayBuffer>]))}
              />
            )}
            <IconButton icon={Trash2} title={formatMessage(messages.delete)} onClick={() => void remove()} />
          </div>
        );
      })}
    </>
  );
}
