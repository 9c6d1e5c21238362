/*
 * Lets the user try out a gallery of extensions, from a web address or a local JSON file, before
 * it joins the library. Both sources end in one address, since a chosen file becomes a data URL,
 * so reading and adding need not know where it came from. Each try goes through one wrapper that
 * takes the status from loading to a count or an error, and the main button follows that status:
 * it offers to add once a load has succeeded and to load otherwise. A counter drops answers that a
 * later try or a change of the source kind has overtaken.
 */
import {CircleAlert, CircleCheck} from 'lucide-react';
import {useRef, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {readAsDataUrl} from '../../../../common/data-url';
import {Spinner} from '../../../../ui/controls/spinner';
import {useAppDispatch} from '../../../base/reducers/app-state';
import {closeModal} from '../../../base/reducers/modals';
import {fetchGalleryItems} from '../galleries/custom-gallery-reader';
import {addCustomGallery} from '../galleries/gallery-loader';
import {galleryError, galleryProblems} from '../galleries/parse-gallery-document';
import {entriesOf} from '../galleries/read-entry';
import {FileInput, SourceForm} from './source-form';
import styles from './source-form.module.css';

const messages = defineMessages({
  title: {id: 'zp.customExtensionGallery.title', defaultMessage: 'Load Custom Extension Gallery'},
  namePlaceholder: {id: 'zp.customExtensionGallery.namePlaceholder', defaultMessage: 'My Extensions'},
  urlPlaceholder: {
    id: 'zp.customExtensionGallery.urlPlaceholder',
    defaultMessage: 'https://gallery.example.org/extensions.json'
  },
  hint: {
    id: 'zp.customExtensionGallery.hint',
    defaultMessage:
      'Points to a JSON metadata file using the same format as the built-in galleries: an object ' +
      'containing an extensions array, or a plain array of extension objects. After loading, the gallery appears in ' +
      'the sidebar with its own status dot.'
  },
  unsandboxed: {
    id: 'zp.customExtensionGallery.unsandboxed',
    defaultMessage: 'Run extensions in this gallery without the sandbox'
  },
  unsandboxedWarning: {
    id: 'zp.customExtensionGallery.unsandboxedWarning',
    defaultMessage:
      "Loading extensions without the sandbox is dangerous and should not be enabled if you don't " +
      "know what you're doing. Official extensions are always loaded without the sandbox regardless of this option."
  }
});
/**
 * The keys are also the values of the type state, and SourceForm shows a toggle for each in this
 * order.
 */
const types = defineMessages({
  url: {id: 'zp.customExtensionGallery.typeUrl', defaultMessage: 'URL'},
  file: {id: 'zp.customExtensionGallery.typeFile', defaultMessage: 'File'}
});

/**
 * Count and message exist only in the kind that has them, so the kind must be checked first. In
 * the component's state, null means that nothing was tried yet or that a change of type cleared
 * the result.
 */
type Status = {kind: 'loading'} | {kind: 'loaded'; count: number} | {kind: 'error'; message: string};

/** Tries a gallery out, and adds it to the library. */
export default function CustomGallery() {
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const [type, setType] = useState<keyof typeof types>('url');
  const [name, setName] = useState('');
  const [url, setUrl] = useState('');
  // The url holds the whole content of the file as a data URL. Both values are set together, once
  // the file could be read.
  const [file, setFile] = useState({name: '', url: ''});
  const [status, setStatus] = useState<Status | null>(null);
  const [unsandboxed, setUnsandboxed] = useState(false);
  /** Of the load whose answer counts. */
  const turn = useRef(0);
  // The address to load and to add. Blanks around a typed address are cut off, so "  " gives an
  // empty string, which disables the main button.
  const source = type === 'url' ? url.trim() : file.url;
  const close = (): void => void dispatch(closeModal('customGalleryModal'));

  // Runs one try and shows how it ends. A rejection becomes an error status, so callers need not
  // handle it. With two tries under way, say turns 1 and 2, the answer to turn 1 finds the counter
  // at 2 and is dropped, even if it comes last.
  const attempt = async (work: () => Promise<Status>): Promise<void> => {
    const own = ++turn.current;
    setStatus({kind: 'loading'});
    // A thrown value without a message, such as a plain string, is shown as its own text.
    const result = await work().catch((error): Status => ({kind: 'error', message: error?.message || String(error)}));
    if (own === turn.current) setStatus(result);
  };
  // Keeps only the number of entries, because the library is given the address and not what was
  // read here. Failures are left to reject, for attempt to show.
  const read = async (address: string): Promise<Status> => ({
    kind: 'loaded',
    count: entriesOf(await fetchGalleryItems(address)).length
  });
  // Enter in the address field calls this too, where no disabled button stands in the way, hence
  // the check for an empty source.
  const load = (): unknown => source && attempt(() => read(source));
  const changeType = (next: typeof type): void => {
    // Raising the counter without starting a try makes a pending answer stale. Otherwise an
    // address that answers late would show its count under the file source.
    turn.current++;
    setType(next);
    setStatus(null);
  };
  // A chosen file is loaded at once, without a press of the Load button. Reading it is part of the
  // try, so the loading status covers that as well.
  const readFile = (chosen: File): Promise<void> =>
    attempt(async () => {
      // The original cause gives way to one of the gallery's own errors, which StatusLine can look
      // up to translate.
      const address = await readAsDataUrl(chosen).catch(() => {
        throw galleryError('unreadableFile');
      });
      setFile({name: chosen.name, url: address});
      // The address is passed on directly because source still has the value of the render that
      // made this function; setFile changes it only for a later render.
      return read(address);
    });
  // A name that is empty or consists of blanks becomes "Custom".
  const add = (): void => {
    close();
    addCustomGallery({name: name.trim() || 'Custom', url: source, unsandboxed});
  };

  return (
    <SourceForm
      id="customGalleryModal"
      title={messages.title}
      types={types}
      type={type}
      onChangeType={changeType}
      sandboxLabel={messages.unsandboxed}
      sandboxWarnings={[messages.unsandboxedWarning]}
      unsandboxed={unsandboxed}
      onChangeUnsandboxed={setUnsandboxed}
      onDropFiles={([dropped]) => {
        // The type must change first: changeType raises the counter, so calling it second would
        // discard the load that readFile has just begun. Of several dropped files, the first is
        // taken.
        changeType('file');
        void readFile(dropped);
      }}
      onClose={close}
      buttons={
        <>
          <button type="button" className="button" onClick={close}>
            <FormattedMessage id="zp.simpleDialog.cancel" defaultMessage="Cancel" />
          </button>
          {status?.kind === 'loaded' ? (
            <button type="button" className="button button-primary" disabled={!source} onClick={add}>
              <FormattedMessage id="zp.customExtensionGallery.add" defaultMessage="Add to Library" />
            </button>
          ) : (
            <button
              type="button"
              className="button button-primary"
              disabled={!source || status?.kind === 'loading'}
              onClick={load}
            >
              <FormattedMessage id="zp.customExtensionGallery.load" defaultMessage="Load" />
            </button>
          )}
        </>
      }
    >
      <label className={styles.source}>
        <FormattedMessage id="zp.customExtensionGallery.nameLabel" defaultMessage="Gallery Name" />
        <input
          className="field"
          placeholder={formatMessage(messages.namePlaceholder)}
          value={name}
          onChange={event => setName(event.target.value)}
        />
      </label>
      {type === 'url' ? (
        <label className={styles.source}>
          <FormattedMessage id="zp.customExtensionGallery.urlLabel" defaultMessage="Gallery URL" />
          <input
            className="field"
            placeholder={formatMessage(messages.urlPlaceholder)}
            value={url}
            onChange={event => setUrl(event.target.value)}
            onKeyDown={event => {
              if (event.key === 'Enter') load();
            }}
          />
        </label>
      ) : (
        <div className={styles.source}>
          <FormattedMessage id="zp.customExtensionGallery.filePrompt" defaultMessage="Select a local JSON file:" />
          <FileInput accept=".json,application/json" onChange={chosen => void (chosen && readFile(chosen[0]))}>
            {file.name ? (
              <FormattedMessage
                id="zp.customExtensionGallery.fileSelected"
                defaultMessage="Selected file: {fileName}"
                values={{fileName: file.name}}
              />
            ) : (
              <FormattedMessage id="zp.fileInput.none" defaultMessage="No files selected." />
            )}
          </FileInput>
        </div>
      )}
      <p className="hint">
        <FormattedMessage {...messages.hint} />
      </p>
      {status && <StatusLine status={status} />}
    </SourceForm>
  );
}

/**
 * Progress and success have the role status, which screen readers announce when they are idle,
 * while a failure is an alert and is announced at once.
 */
function StatusLine({status}: {status: Status}) {
  const {formatMessage} = useIntl();
  if (status.kind === 'loading') {
    return (
      <p className={styles.status} role="status">
        <Spinner small />
        <FormattedMessage id="zp.customExtensionGallery.loading" defaultMessage="Loading gallery..." />
      </p>
    );
  }
  if (status.kind === 'loaded') {
    return (
      <p className={`${styles.status} ${styles.loaded}`} role="status">
        <CircleCheck size={16} />
        <FormattedMessage
          id="zp.customExtensionGallery.loaded"
          defaultMessage="Found {count} extensions"
          values={{count: status.count}}
        />
      </p>
    );
  }
  // An error brings only its text, so the matching descriptor is found by its default message and
  // then translated. Texts without a match, such as those of network errors, are shown as they
  // came. A known problem must therefore arrive here with its default message unchanged.
  const known = Object.values(galleryProblems).find(({defaultMessage}) => defaultMessage === status.message);
  return (
    <p className={`${styles.status} ${styles.error}`} role="alert">
      <CircleAlert size={16} />
      <FormattedMessage
        id="zp.customExtensionGallery.error"
        defaultMessage="Failed to load gallery: {message}"
        values={{message: known ? formatMessage(known) : status.message}}
      />
    </p>
  );
}
