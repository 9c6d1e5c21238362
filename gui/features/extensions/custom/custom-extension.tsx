/*
 * Draws the window for loading custom extensions and runs the loading. Whichever source is chosen,
 * address, files or text, is first turned into a list of addresses, with data URLs for the latter
 * two. These are marked, then handed to addExtensions, which can ask back through mayReplace
 * before it replaces something. Loading may outlast the window, so the end of it checks whether
 * the window is still there.
 */
import {useEffect, useRef, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {readAsDataUrl} from '../../../../common/data-url';
import {Spinner} from '../../../../ui/controls/spinner';
import {guiLog} from '../../../../ui/desktop/gui-log';
import {showAlert, showConfirm, whileOpen} from '../../../base/dialogs/simple-dialogs';
import {useAppDispatch, useVm} from '../../../base/reducers/app-state';
import {closeModal} from '../../../base/reducers/modals';
import {addExtensions} from '../library/add-extension';
import {markExtensionCustom, markExtensionTrusted} from '../security/trust';
import {FileInput, SourceForm} from './source-form';
import styles from './source-form.module.css';

/**
 * Whatever is not picked out by name stays in types, here url, file and text. Those keys are the
 * possible sources and also the type of the state below, so a new message that is no source has to
 * be picked out here as well.
 */
const {
  title,
  unsandboxed: sandboxLabel,
  warning1,
  warning2,
  promptURL,
  promptFile,
  promptText,
  ...types
} = defineMessages({
  title: {id: 'zp.customExtensionModal.title', defaultMessage: 'Load Custom Extension'},
  url: {id: 'zp.customExtensionModal.url', defaultMessage: 'URL'},
  file: {id: 'zp.customExtensionModal.file', defaultMessage: 'Files'},
  text: {id: 'zp.customExtensionModal.text', defaultMessage: 'Text'},
  promptURL: {id: 'zp.customExtensionModal.promptURL', defaultMessage: "Enter the extension's URL:"},
  promptFile: {
    id: 'zp.customExtensionModal.promptFile',
    defaultMessage: 'Select or drop extension JavaScript files:'
  },
  promptText: {
    id: 'zp.customExtensionModal.promptText',
    defaultMessage: "Paste the extension's JavaScript source code:"
  },
  unsandboxed: {id: 'zp.customExtensionModal.unsandboxed', defaultMessage: 'Run without sandbox'},
  warning1: {
    id: 'zp.customExtensionModal.unsandboxedWarning1',
    defaultMessage:
      "Loading extensions without the sandbox is dangerous and should not be enabled if you don't " +
      "know what you're doing."
  },
  warning2: {
    id: 'zp.customExtensionModal.unsandboxedWarning2',
    defaultMessage:
      'Unsandboxed extensions can corrupt your project, delete your settings, phish for passwords, and ' +
      'other bad things. The {APP_NAME} developers are not responsible for any resulting issues.'
  }
});

const replacing = {
  title: {id: 'zp.customExtensionModal.replaceTitle', defaultMessage: 'Replace the extension?'},
  question: {
    id: 'zp.customExtensionModal.replaceQuestion',
    defaultMessage: '“{names}” is loaded already. Its blocks in the project stay, and get the new code.'
  },
  yes: {id: 'zp.customExtensionModal.replaceYes', defaultMessage: 'Replace'}
} satisfies Record<string, MessageDescriptor>;

const EXAMPLE = 'class Extension {\n  // ...\n}\nScratch.extensions.register(new Extension());';
const isAddress = (text: string): boolean =>
  URL.canParse(text) && ['https:', 'http:', 'data:'].includes(new URL(text).protocol);

/** Loads an extension from an address, from files or from pasted text. It closes when that has worked. */
export default function CustomExtension() {
  const vm = useVm();
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const [type, setType] = useState<keyof typeof types>('url');
  const [url, setUrl] = useState('');
  // Null means that nothing has been chosen yet, and keeps the Load button disabled.
  const [files, setFiles] = useState<File[] | null>(null);
  const [text, setText] = useState('');
  const [unsandboxed, setUnsandboxed] = useState(false);
  const [isLoading, setLoading] = useState(false);
  // A ref and not state: load goes on after the window is gone and must see the present value, not
  // the one from its own render.
  const isOpen = useRef(true);
  useEffect(() => {
    // Set again because React's strict mode runs the cleanup and then the effect once more in
    // development, which would leave it false.
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);

  const close = (): void => void dispatch(closeModal('customExtensionModal'));
  // Just the source that is shown counts, so a bad address does not block pasted text. Being false
  // during loading also keeps Enter and the button from starting a second run.
  const isValid = {url: isAddress(url), file: files !== null, text: text !== ''}[type] && !isLoading;

  // Trimming fits isAddress, since the URL parser ignores spaces around an address. Pasted code is
  // encoded because a bare "#" would end the data and "%" would start an escape: "a#b" becomes
  // "a%23b".
  const findAddresses = (): Promise<string[]> | string[] => {
    if (type === 'url') return [url.trim()];
    return type === 'file'
      ? Promise.all(files!.map(readAsDataUrl))
      : [`data:application/javascript,${encodeURIComponent(text)}`];
  };
  const load = async (): Promise<void> => {
    setLoading(true);
    // Stays true when no question is asked.
    let isWanted = true;
    // The answer goes two ways: back to addExtensions, and into isWanted for the decision about
    // closing.
    const mayReplace = async (names: readonly string[]): Promise<boolean> => {
      const question = formatMessage(replacing.question, {names: names.join(', ')});
      const yes = formatMessage(replacing.yes);
      isWanted = await showConfirm(formatMessage(replacing.title), question, {yes}, whileOpen(vm));
      return isWanted;
    };
    try {
      // One unreadable file rejects the whole list, so nothing has been marked or loaded by then.
      const addresses = await findAddresses();
      for (const address of addresses) {
        // Marks go by the address, so these must be the very strings that addExtensions gets
        // below, and they are set before it starts.
        markExtensionCustom(address);
        if (unsandboxed) markExtensionTrusted(address);
      }
      const isLoaded = await addExtensions(vm, addresses, {mayReplace});
      // After a refusal the window stays open with its input, so the user can choose something
      // else. Without the check of isOpen, a late finish could close a window that was opened anew
      // in the meantime.
      if (isLoaded && isWanted && isOpen.current) close();
    } catch (error) {
      guiLog.error(error);
      void showAlert(formatMessage(title), `Could not read extension as data URL: ${error}`);
    }
    // Reached after a failure too, as the catch does not throw again; otherwise the button would
    // stay disabled.
    setLoading(false);
  };

  return (
    <SourceForm
      id="customExtensionModal"
      title={title}
      types={types}
      type={type}
      onChangeType={setType}
      sandboxLabel={sandboxLabel}
      sandboxWarnings={[warning1, warning2]}
      unsandboxed={unsandboxed}
      onChangeUnsandboxed={setUnsandboxed}
      onDropFiles={dropped => {
        // Dropped files switch the source, so a drop works while the address or the text is shown.
        setType('file');
        setFiles(dropped);
      }}
      onClose={close}
      buttons={
        <button type="button" className="button button-primary" disabled={!isValid} onClick={load}>
          {isLoading && <Spinner small />}
          <FormattedMessage id="zp.customExtensionModal.load" defaultMessage="Load" />
        </button>
      }
    >
      {type === 'url' && (
        <label className={styles.source}>
          <FormattedMessage {...promptURL} />
          <input
            className="field"
            placeholder="https://extensions.example.org/..."
            value={url}
            onChange={event => setUrl(event.target.value)}
            onKeyDown={event => {
              // Enter follows the same condition as the button; other keys keep their usual
              // effect.
              if (event.key !== 'Enter' || !isValid) return;
              event.preventDefault();
              void load();
            }}
          />
        </label>
      )}
      {type === 'file' && (
        <div className={styles.source}>
          <FormattedMessage {...promptFile} />
          <FileInput accept=".js" multiple onChange={setFiles}>
            {files ? (
              <FormattedMessage
                id="zp.fileInput.selected"
                defaultMessage="Selected: {names}"
                values={{names: files.map(({name}) => name).join(', ')}}
              />
            ) : (
              <FormattedMessage id="zp.fileInput.none" defaultMessage="No files selected." />
            )}
          </FileInput>
        </div>
      )}
      {type === 'text' && (
        <label className={styles.source}>
          <FormattedMessage {...promptText} />
          <textarea
            className="field"
            spellCheck={false}
            placeholder={EXAMPLE}
            value={text}
            onChange={event => setText(event.target.value)}
          />
        </label>
      )}
    </SourceForm>
  );
}
