/*
 * Builds the whole settings page: search field, tag filter, the user's plugins, the groups of
 * addons, and the buttons for reset, export and import. Tags narrow the addons first; a search
 * text then replaces plugins and groups by one ranked list, and without one the groups come back.
 * Values of addons live in the shared store, and only what concerns the view, such as search, tags
 * and shown ids, is state here. The search can also come from the hash of the address, both at the
 * start and while the page is open.
 */
import {ChevronDown, ChevronRight, Download, ExternalLink, RefreshCw, Upload} from 'lucide-react';
import {useEffect, useRef, useState, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {errorText} from '../common/error-text';
import {addonManifests} from '../gui/base/addon-settings/addon-manifests';
import {customPlugins} from '../gui/base/addon-settings/custom-plugins';
import {settingsStore as store, type ExportedSettings} from '../gui/base/addon-settings/settings-store';
import {EmptySearch} from '../ui/controls/empty-state';
import {SearchField} from '../ui/controls/search-field';
import {addresses} from '../ui/desktop/brand';
import {buildInfo} from '../ui/desktop/build-info';
import {chooseFile} from '../ui/desktop/choose-file';
import {guiLog} from '../ui/desktop/gui-log';
import {detectTheme} from '../ui/themes/detect-theme';
import {AddonRow} from './addon-row';
import styles from './addons.module.css';
import {confirmed, tell} from './dialogs';
import {groups, hasTag, listed, unsupported, type Listed} from './listed';
import {PluginRow, PluginSection} from './plugins';
import {findAddons} from './search';
import {TagFilter} from './tag-filter';
import {tagLabel} from './tags';
import {manifestText} from './texts';
import {useSearchKeys} from './use-search-keys';
import {useAddonStore} from './use-store';

/**
 * The manifest's own name goes along as the English text for the lookup.
 */
const nameOf = ({id, manifest}: Listed): string => manifestText(id, '@name', manifest.name);

/** The address may name an addon. */
function readSearch(): string {
  // Drops the `#`. A known id becomes the addon's name, so that the field reads as if it had been
  // typed; anything else is searched for as it stands, and no hash gives an empty search.
  const asked = location.hash.slice(1);
  const manifest = addonManifests.get(asked);
  return manifest ? nameOf({id: asked, manifest}) : asked;
}

export function AddonSettingsPage({onExportSettings}: {onExportSettings: (settings: ExportedSettings) => void}) {
  const {formatMessage} = useIntl();
  const changes = useAddonStore();
  // Handed over as a function, so React calls it for the first render only. Later changes of the
  // hash come through the listener below.
  const [search, setSearch] = useState(readSearch);
  // Flipped by the version button in the footer.
  const [showsIds, setShowsIds] = useState(false);
  const [tags, setTags] = useState<ReadonlySet<string>>(new Set());
  // The field takes the focus at the start only if the address brought no search with it.
  const searchField = useRef<HTMLInputElement>(null);
  useSearchKeys(searchField);
  useEffect(() => {
    // The editor asks an open page for another addon.
    const follow = (): void => {
      // An emptied hash is ignored, so that it does not wipe out what the user has typed.
      if (location.hash) setSearch(readSearch());
    };
    // Needs to be set up just once: `follow` reads the address afresh and otherwise uses only the
    // state setter, which React keeps the same.
    window.addEventListener('hashchange', follow);
    return () => window.removeEventListener('hashchange', follow);
  }, []);

  // Takes every change made on the page itself and drops the hash, which no longer fits the text.
  // If it stayed, asking for the same addon again would not change the address, and no
  // `hashchange` would come. `replaceState` fires no such event and adds no step to the history.
  const changeSearch = (text: string): void => {
    setSearch(text);
    if (location.hash) history.replaceState(null, '', location.pathname + location.search);
  };
  // Asks only when an addon tagged `danger` is switched on. Switching off never asks, nor does an
  // addon that stands in the dangerous group just for `noCompiler`. A refusal returns before the
  // store is touched.
  const turn = async ({id, manifest}: Listed, isOn: boolean): Promise<void> => {
    const question = formatMessage({
      id: 'addonsPage.enableDangerous',
      defaultMessage: 'This addon can make projects or the editor behave in unexpected ways. Switch it on?'
    });
    if (isOn && manifest.tags.includes('danger') && !(await confirmed(question))) return;
    store.setAddonEnabled(id, isOn);
  };
  // Covers plugins as well as addons. The search is cleared last, so that the full page shows the
  // result.
  const resetAll = async (): Promise<void> => {
    const question = formatMessage({
      id: 'addonsPage.confirmResetAll',
      defaultMessage: 'Reset all addons and plugins to their defaults?'
    });
    if (!(await confirmed(question))) return;
    store.resetAllAddons();
    changes.broadcast();
    changeSearch('');
  };
  const importSettings = async (): Promise<void> => {
    const file = await chooseFile('.json');
    // No file was chosen, which is no error.
    if (!file) return;
    try {
      // Reading, parsing and importing share one `try`, so broken JSON and an error from the store
      // end in the same message. The search is cleared only on success; after a failure the user
      // still sees the same list.
      store.import(JSON.parse(await file.text()));
      changeSearch('');
    } catch (error) {
      guiLog.error(error);
      const failed = {id: 'addonsPage.importFailed', defaultMessage: 'The settings could not be read whole:'};
      await tell(`${formatMessage(failed)} ${errorText(error)}`);
    }
  };

  // Search results mix addons and plugins, so the kind is decided for each id. `PluginRow` brings
  // its own questions about trust and deletion, while an addon goes through `turn` above.
  const row = (addon: Listed): ReactNode =>
    customPlugins.isCustom(addon.id) ? (
      <PluginRow key={addon.id} {...addon} changes={changes} showsIds={showsIds} />
    ) : (
      <AddonRow
        key={addon.id}
        {...addon}
        isChanged={changes.changed.has(addon.id)}
        showsId={showsIds}
        onSwitch={isOn => turn(addon, isOn)}
      />
    );
  // Filtered by tag before anything else, so the groups and the search work on the same addons.
  const shown = listed.filter(addon => hasTag(addon, tags));
  // `null` means that there is no search and the groups show; an empty list means that nothing was
  // found and `EmptySearch` shows. A text of spaces counts as no search. Plugins join the
  // candidates here because their own section is hidden while results show.
  const results = search.trim()
    ? findAddons(search, [...shown, ...customPlugins.getAll().filter(plugin => hasTag(plugin, tags))], tag =>
        tagLabel(formatMessage, tag)
      )
    : null;

  return (
    <div className={styles.page}>
      <header className={styles.top}>
        <div className={styles.topLine}>
          <SearchField
            ref={searchField}
            className={styles.search}
            value={search}
            onChange={changeSearch}
            placeholder={formatMessage({id: 'addonsPage.search', defaultMessage: 'Search addons'})}
            spellCheck={false}
            autoFocus={!search}
          />
          {addresses.feedback && (
            <a className="button button-quiet" href={addresses.feedback} target="_blank" rel="noreferrer">
              <span>
                <FormattedMessage id="addonsPage.feedback" defaultMessage="Send feedback" />
              </span>
              <ExternalLink size={16} />
            </a>
          )}
        </div>
        {changes.needsReload && <ReloadNotice reload={changes.reloadEditors} />}
      </header>
      <main>
        {!results && <PluginSection changes={changes} showsIds={showsIds} />}
        <TagFilter chosen={tags} onChange={setTags} />
        {results?.map(row)}
        {results?.length === 0 && <EmptySearch query={search} onClear={() => changeSearch('')} />}
        {!results &&
          groups.map(({message, has, startsClosed}) => {
            // Counted after the tag filter, so the number in the title matches the rows below it.
            // A group without members is left out along with its title.
            const members = shown.filter(has);
            return (
              members.length > 0 && (
                <Group
                  key={message.id}
                  title={formatMessage(message, {number: members.length})}
                  startsClosed={startsClosed}
                >
                  {members.map(row)}
                </Group>
              )
            );
          })}
        <div className={`${styles.buttons} ${styles.end}`}>
          <button type="button" className="button" onClick={resetAll}>
            <FormattedMessage id="addonsPage.resetAll" defaultMessage="Reset all to default" />
          </button>
          <span />
          <button
            type="button"
            className="button"
            onClick={() => onExportSettings(store.export({theme: detectTheme()}))}
          >
            <Download size={16} />
            <FormattedMessage id="addonsPage.export" defaultMessage="Export settings" />
          </button>
          <button type="button" className="button" onClick={() => void importSettings()}>
            <Upload size={16} />
            <FormattedMessage id="addonsPage.import" defaultMessage="Import settings" />
          </button>
        </div>
        <footer className="hint">
          {unsupported.length > 0 && (
            <p>
              <FormattedMessage id="addonsPage.unsupported" defaultMessage="Not available here:" />{' '}
              {unsupported.map(nameOf).join(', ')}
            </p>
          )}
          <button type="button" onClick={() => setShowsIds(!showsIds)}>
            {showsIds ? (
              <FormattedMessage
                id="addonsPage.debugMode"
                defaultMessage="You have enabled debug mode. (Addons version {version})"
                values={{version: buildInfo.commit}}
              />
            ) : (
              <FormattedMessage
                id="addonsPage.version"
                defaultMessage="Addons version {version}"
                values={{version: buildInfo.commit}}
              />
            )}
          </button>
        </footer>
      </main>
    </div>
  );
}

/**
 * Without `reload` the notice still tells what is needed but offers no button.
 */
const ReloadNotice = ({reload}: {reload?: () => void}) => (
  <div className={styles.reload} role="status">
    <RefreshCw size={16} />
    <p>
      <FormattedMessage id="addonsPage.dirty" defaultMessage="Reload the editor to apply your changes." />
    </p>
    {reload && (
      <button type="button" className="button button-primary" onClick={reload}>
        <FormattedMessage id="addonsPage.reload" defaultMessage="Reload now" />
      </button>
    )}
  </div>
);

/**
 * A closed group does not render its children at all, so its rows are built anew on opening.
 * `startsClosed` counts only when the group first appears. Since a search takes the groups off the
 * page, they return afterwards in their starting state, not as the user left them.
 */
function Group({title, startsClosed = false, children}: {title: string; startsClosed?: boolean; children: ReactNode}) {
  const [isOpen, setIsOpen] = useState(!startsClosed);
  const Icon = isOpen ? ChevronDown : ChevronRight;
  return (
    <section>
      <h2 className="section">
        <button type="button" className={styles.groupToggle} aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
          <Icon size={16} />
          {title}
        </button>
      </h2>
      {isOpen && children}
    </section>
  );
}
