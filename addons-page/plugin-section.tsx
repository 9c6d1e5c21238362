/*
 * Lists the user's plugins as rows and adds new ones from a file or from an address. Both ways end
 * in `add`, which parses the source, hands it to `customPlugins` and then broadcasts the change.
 * The list itself is not held in state but read from `customPlugins` on each render. An error on
 * the way is told to the user and ends the run before the broadcast.
 */
import {FilePlus, Link} from 'lucide-react';
import {useRef} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {customPlugins} from '../gui/addons/custom-plugins';
import {parsePluginSource} from '../gui/addons/parse-plugin';
import {settingsStore as store} from '../gui/addons/settings-store';
import {guiLog} from '../ui/desktop/gui-log';
import {AddonRow} from './addon-row';
import styles from './addons.module.css';
import {ask, confirmed, tell} from './dialogs';
import type {Changes} from './use-store';

/**
 * Kept as descriptors rather than finished texts, since `formatMessage` exists only within the
 * component, where the language is known.
 */
const messages = {
  trust: {
    id: 'addonsPage.trustPlugin',
    defaultMessage:
      'A plugin can read and change your projects and everything else in the editor. Do you trust this one?'
  },
  imported: {id: 'addonsPage.pluginImported', defaultMessage: 'The plugin was added. Switch it on to use it.'},
  importFailed: {id: 'addonsPage.pluginImportFailed', defaultMessage: 'The plugin could not be added:'},
  urlPrompt: {id: 'addonsPage.pluginUrl', defaultMessage: 'Address of the plugin:'},
  urlFailed: {id: 'addonsPage.pluginUrlFailed', defaultMessage: 'The plugin could not be fetched:'},
  confirmDelete: {id: 'addonsPage.confirmDeletePlugin', defaultMessage: 'Delete this plugin and its settings?'}
};

/** What the user has added: small programs from a file or from an address. */
export function PluginSection({changes: {changed, broadcast}, showsIds}: {changes: Changes; showsIds: boolean}) {
  const {formatMessage} = useIntl();
  // Leads from the visible button to the hidden file input. Both are rendered together without a
  // condition, so the input is there by the time of a click.
  const chooser = useRef<HTMLInputElement>(null);
  const plugins = customPlugins.getAll();

  // `from` is the file name or the address, and is used for the log alone.
  const add = async (source: string, from: string): Promise<void> => {
    if (!confirmed(formatMessage(messages.trust))) return;
    try {
      // Parsing stands inside the `try` too, so an error from the parser and one from adding get
      // the same message.
      await customPlugins.add(parsePluginSource(source).manifest, source, true);
    } catch (error) {
      tell(`${formatMessage(messages.importFailed)} ${(error as Error).message}`);
      return;
    }
    // Reached only after the plugin has been added, as the `catch` above returns.
    broadcast();
    guiLog.info(`[Custom Plugins] 已导入自定义插件: ${from}`);
    tell(formatMessage(messages.imported));
  };
  const addFromAddress = async (): Promise<void> => {
    // A cancelled prompt gives `null`. Together with `trim`, the `?.` makes cancelling, an empty
    // answer and one of mere spaces the same case, which ends quietly.
    const address = (await ask(formatMessage(messages.urlPrompt)))?.trim();
    if (!address) return;
    // Declared outside the `try`, so that `add` can run after it and its troubles are not reported
    // as a failed fetch.
    let source: string;
    try {
      const response = await fetch(address);
      // `fetch` rejects when the network fails, but not for an answer such as 404. Without this
      // check the text of an error page would be taken for the plugin; with it, the user reads
      // `HTTP 404`.
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      source = await response.text();
    } catch (error) {
      tell(`${formatMessage(messages.urlFailed)} ${(error as Error).message}`);
      return;
    }
    await add(source, address);
  };
  // Switching off, and switching on what is trusted already, goes straight to the store.
  const turn = async (id: string, isOn: boolean): Promise<void> => {
    if (isOn && !customPlugins.isTrusted(id)) {
      if (!confirmed(formatMessage(messages.trust))) return;
      // Waited for, so that the mark is set before the plugin is switched on below.
      await customPlugins.setTrusted(id, true);
    }
    store.setAddonEnabled(id, isOn);
  };
  const remove = async (id: string): Promise<void> => {
    if (!confirmed(formatMessage(messages.confirmDelete))) return;
    // Switched off first, while the id still belongs to a plugin; the broadcast waits until the
    // removal is done.
    store.setAddonEnabled(id, false);
    await customPlugins.remove(id);
    broadcast();
  };

  return (
    <section>
      <h2 className="section">
        <FormattedMessage id="addonsPage.plugins" defaultMessage="Your plugins" />
      </h2>
      <p className={`hint ${styles.lead}`}>
        <FormattedMessage
          id="addonsPage.pluginsHint"
          defaultMessage="Small programs that you add yourself. They can read and change your projects, so add only those that you trust."
        />
      </p>
      {plugins.length === 0 && (
        <p className="hint">
          <FormattedMessage id="addonsPage.noPlugins" defaultMessage="No plugins yet." />
        </p>
      )}
      {plugins.map(({id, manifest}) => (
        <AddonRow
          key={id}
          id={id}
          manifest={manifest}
          isChanged={changed.has(id)}
          showsId={showsIds}
          onSwitch={isOn => void turn(id, isOn)}
          onDelete={() => void remove(id)}
        />
      ))}
      <div className={styles.buttons}>
        <button type="button" className="button" onClick={() => chooser.current!.click()}>
          <FilePlus size={16} />
          <FormattedMessage id="addonsPage.importPluginFile" defaultMessage="Import from a file" />
        </button>
        <button type="button" className="button" onClick={() => void addFromAddress()}>
          <Link size={16} />
          <FormattedMessage id="addonsPage.importPluginUrl" defaultMessage="Import from a URL" />
        </button>
      </div>
      <input
        ref={chooser}
        type="file"
        accept=".js,.mjs"
        hidden
        onChange={event => {
          const {files} = event.target;
          // The file is taken out of the list before the input is emptied below. Emptying clears
          // the list, but the `File` in hand can still be read. Without a file nothing is added.
          const file = files?.[0];
          if (file) void file.text().then(source => add(source, file.name));
          // The same file can be chosen again.
          event.target.value = '';
        }}
      />
    </section>
  );
}
