/*
 * Gives plugins their rows and the section that lists and adds them. `PluginRow` wraps `AddonRow`
 * with the questions that a plugin needs, so it works the same in the section and among search
 * results. New plugins come from a file or an address and meet in `add`, which asks for trust,
 * parses, stores, broadcasts and reports, in this order. Each question is awaited, and a refusal
 * ends the action before anything has changed.
 */
import {FilePlus, Link} from 'lucide-react';
import {FormattedMessage, useIntl} from 'react-intl';
import {errorText} from '../common/error-text';
import {customPlugins} from '../gui/base/addon-settings/custom-plugins';
import {parsePluginSource} from '../gui/base/addon-settings/parse-plugin';
import {settingsStore as store} from '../gui/base/addon-settings/settings-store';
import {chooseFile} from '../ui/desktop/choose-file';
import {guiLog} from '../ui/desktop/gui-log';
import {AddonRow} from './addon-row';
import styles from './addons.module.css';
import {ask, confirmed, tell} from './dialogs';
import type {Listed} from './listed';
import type {Changes} from './use-store';

/**
 * `{name}` is the manifest's name when a row asks. When a plugin is being added it is the file
 * name or the address, as the source has not been parsed by then.
 */
const messages = {
  trust: {
    id: 'addonsPage.trustPlugin',
    defaultMessage:
      'A plugin can read and change your projects and everything else in the editor. Do you trust “{name}”?'
  },
  imported: {id: 'addonsPage.pluginImported', defaultMessage: 'The plugin was added to your list.'},
  importFailed: {id: 'addonsPage.pluginImportFailed', defaultMessage: 'The plugin could not be added:'},
  urlPrompt: {id: 'addonsPage.pluginUrl', defaultMessage: 'Address of the plugin:'},
  urlFailed: {id: 'addonsPage.pluginUrlFailed', defaultMessage: 'The plugin could not be fetched:'},
  confirmDelete: {id: 'addonsPage.confirmDeletePlugin', defaultMessage: 'Delete “{name}” and its settings?'}
};

interface PluginsProps {
  changes: Changes;
  showsIds: boolean;
}

export function PluginRow({id, manifest, changes: {changed, broadcast}, showsIds}: Listed & PluginsProps) {
  const {formatMessage} = useIntl();
  const {name} = manifest;
  // Trust is asked for only when a plugin that lacks it is switched on. After a refusal the store
  // is untouched, so the switch stays off.
  const turn = async (isOn: boolean): Promise<void> => {
    if (isOn && !customPlugins.isTrusted(id)) {
      if (!(await confirmed(formatMessage(messages.trust, {name})))) return;
      // Comes before the store is told, so the plugin is never switched on here without the mark.
      await customPlugins.setTrusted(id, true);
    }
    store.setAddonEnabled(id, isOn);
  };
  const remove = async (): Promise<void> => {
    // `true` tells the dialog that something will be lost.
    if (!(await confirmed(formatMessage(messages.confirmDelete, {name}), true))) return;
    // The order matters: the plugin goes off while it still exists, then it is removed, and only
    // then do others hear of it.
    store.setAddonEnabled(id, false);
    await customPlugins.remove(id);
    broadcast();
  };
  return (
    <AddonRow
      id={id}
      manifest={manifest}
      isChanged={changed.has(id)}
      showsId={showsIds}
      onSwitch={isOn => void turn(isOn)}
      onDelete={() => void remove()}
    />
  );
}

/** What the user has added: small programs from a file or from an address. */
export function PluginSection({changes, showsIds}: PluginsProps) {
  const {formatMessage} = useIntl();
  // Not kept in state, so after an addition or a removal the new list appears with the next
  // render.
  const plugins = customPlugins.getAll();

  // The source is parsed only after the user has agreed; `name` serves the question and the log,
  // while the stored manifest comes from the source itself.
  const add = async (source: string, name: string): Promise<void> => {
    if (!(await confirmed(formatMessage(messages.trust, {name})))) return;
    try {
      // A parser that throws leaves nothing stored, since its result is needed before
      // `customPlugins.add` can be called.
      await customPlugins.add(parsePluginSource(source).manifest, source, true);
    } catch (error) {
      await tell(`${formatMessage(messages.importFailed)} ${errorText(error)}`);
      // Leaves before the broadcast and the message of success.
      return;
    }
    changes.broadcast();
    guiLog.info(`[Custom Plugins] 已导入自定义插件: ${name}`);
    await tell(formatMessage(messages.imported));
  };
  const addFromFile = async (): Promise<void> => {
    const file = await chooseFile('.js,.mjs');
    // A closed file dialog ends here without a word.
    if (file) await add(await file.text(), file.name);
  };
  const addFromAddress = async (): Promise<void> => {
    // `ask` gives `null` on cancel, which `?.` passes on; a blank answer is trimmed to nothing.
    // Both stop at the next line.
    const address = (await ask(formatMessage(messages.urlPrompt)))?.trim();
    if (!address) return;
    // Lives outside the `try` because `add` reports its own errors; within it, they could be
    // mistaken for those of the download.
    let source: string;
    try {
      const response = await fetch(address);
      // An answer with an error status still resolves, so it is turned into an error by hand. A
      // status of 500, for example, ends as `HTTP 500` behind the message.
      if (!response.ok) throw new Error(`HTTP ${response.status}`);
      source = await response.text();
    } catch (error) {
      await tell(`${formatMessage(messages.urlFailed)} ${errorText(error)}`);
      return;
    }
    await add(source, address);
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
      {plugins.map(plugin => (
        <PluginRow key={plugin.id} {...plugin} changes={changes} showsIds={showsIds} />
      ))}
      <div className={styles.buttons}>
        <button type="button" className="button" onClick={() => void addFromFile()}>
          <FilePlus size={16} />
          <FormattedMessage id="addonsPage.importPluginFile" defaultMessage="Import from a file" />
        </button>
        <button type="button" className="button" onClick={() => void addFromAddress()}>
          <Link size={16} />
          <FormattedMessage id="addonsPage.importPluginUrl" defaultMessage="Import from a URL" />
        </button>
      </div>
    </section>
  );
}
