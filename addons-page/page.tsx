import {ChevronDown, ChevronRight, Download, ExternalLink, RefreshCw, SearchX, Upload, X} from 'lucide-react';
import {useEffect, useMemo, useRef, useState, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {addonManifests} from '../gui/addons/addon-manifests';
import {addonText} from '../gui/addons/addon-texts';
import {settingsStore as store, type ExportedSettings} from '../gui/addons/settings-store';
import {EmptyState} from '../ui/controls/empty-state';
import {SearchField} from '../ui/controls/search-field';
import {addresses} from '../ui/desktop/brand';
import {buildInfo} from '../ui/desktop/build-info';
import {chooseFile} from '../ui/desktop/choose-file';
import {guiLog} from '../ui/desktop/gui-log';
import {detectTheme} from '../ui/themes/detect-theme';
import {AddonRow} from './addon-row';
import styles from './addons.module.css';
import {confirmed, tell} from './dialogs';
import {PluginSection} from './plugin-section';
import {AddonSearch, textsToFind} from './search';
import {tagLabel} from './tags';
import {useAddonStore} from './use-store';

/** The editor's own settings offer the same looks. */
const hidden = new Set([
  'remove-curved-stage-border',
  'hide-delete-button',
  'remove-extension-button',
  'zp-remove-backpack',
  'tab-styles',
  'window-theme'
]);
const offered = [...addonManifests].filter(([id]) => !hidden.has(id));
const listed = offered.filter(([, manifest]) => !manifest.unsupported);
const unsupported = offered.filter(([, manifest]) => manifest.unsupported);
const allTags = [...new Set(listed.flatMap(([, {tags}]) => tags))].sort();
const MOST_RESULTS = 20;

type Listed = (typeof listed)[number];
const isDangerous = ([, {tags, noCompiler}]: Listed): boolean =>
  !tags.includes('new') && (tags.includes('danger') || noCompiler === true);
const groups = [
  {
    message: {id: 'addonsPage.groupNew', defaultMessage: 'New ({number})'},
    has: ([, {tags}]: Listed) => tags.includes('new')
  },
  {
    message: {id: 'addonsPage.groupOthers', defaultMessage: 'Others ({number})'},
    has: (addon: Listed) => !addon[1].tags.includes('new') && !isDangerous(addon)
  },
  {
    message: {id: 'addonsPage.groupDanger', defaultMessage: 'Dangerous ({number})'},
    has: isDangerous,
    startsClosed: true
  }
];

export function AddonSettingsPage({onExportSettings}: {onExportSettings: (settings: ExportedSettings) => void}) {
  const {formatMessage} = useIntl();
  const changes = useAddonStore();
  const locale = document.documentElement.lang;
  const nameOf = (id: string): string => addonText(locale, id, '@name') ?? addonManifests.get(id)!.name;
  const [search, setSearch] = useState(() => {
    const asked = decodeURIComponent(location.hash.slice(1));
    return addonManifests.has(asked) ? nameOf(asked) : asked;
  });
  const [showsIds, setShowsIds] = useState(false);
  const [tags, setTags] = useState<ReadonlySet<string>>(new Set());
  const top = useRef<HTMLElement>(null);
  useSearchKeys(top);

  const shown = useMemo(
    () => listed.filter(([, manifest]) => !tags.size || manifest.tags.some(tag => tags.has(tag))),
    [tags]
  );
  const index = useMemo(
    () =>
      new AddonSearch(
        shown.map(([id, manifest]) =>
          textsToFind(
            id,
            manifest,
            locale,
            manifest.tags.map(tag => tagLabel(formatMessage, tag))
          )
        )
      ),
    [shown, locale, formatMessage]
  );

  const changeSearch = (text: string): void => {
    setSearch(text);
    if (location.hash) history.replaceState(null, '', location.pathname + location.search);
  };
  const turn = ([id, manifest]: Listed, isOn: boolean): void => {
    const question = formatMessage({
      id: 'addonsPage.enableDangerous',
      defaultMessage: 'This addon can make projects or the editor behave in unexpected ways. Switch it on?'
    });
    if (isOn && manifest.tags.includes('danger') && !confirmed(question)) return;
    store.setAddonEnabled(id, isOn);
  };
  const resetAll = (): void => {
    if (
      !confirmed(
        formatMessage({
          id: 'addonsPage.confirmResetAll',
          defaultMessage: 'Reset all addons and plugins to their defaults?'
        })
      )
    )
      return;
    store.resetAllAddons();
    changes.broadcast();
    changeSearch('');
  };
  const importSettings = async (): Promise<void> => {
    const file = await chooseFile('.json');
    if (!file) return;
    try {
      store.import(JSON.parse(await file.text()));
      changeSearch('');
    } catch (error) {
      guiLog.error(error);
      tell(
        `${formatMessage({id: 'addonsPage.importFailed', defaultMessage: 'The settings could not be read whole:'})} ${String(error)}`
      );
    }
  };
  const row = (addon: Listed): ReactNode => (
    <AddonRow
      key={addon[0]}
      id={addon[0]}
      manifest={addon[1]}
      isChanged={changes.changed.has(addon[0])}
      showsId={showsIds}
      onSwitch={isOn => turn(addon, isOn)}
    />
  );
  const results = search.trim()
    ? index
        .search(search)
        .slice(0, MOST_RESULTS)
        .map(result => shown[result.index])
    : null;

  return (
    <div className={styles.page}>
      <header ref={top} className={styles.top}>
        <div className={styles.topLine}>
          <SearchField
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
        {results === null && <PluginSection changes={changes} showsIds={showsIds} />}
        <TagFilter chosen={tags} onChange={setTags} />
        {results?.map(row)}
        {results?.length === 0 && (
          <EmptyState
            icon={SearchX}
            title={
              <FormattedMessage
                id="addonsPage.nothingFound"
                defaultMessage="Nothing found for “{search}”"
                values={{search}}
              />
            }
            hint={
              <FormattedMessage
                id="addonsPage.tryAgain"
                defaultMessage="Try another word, or clear the search to see all addons."
              />
            }
          >
            <button type="button" className="button" onClick={() => changeSearch('')}>
              <FormattedMessage id="addonsPage.clearSearch" defaultMessage="Clear search" />
            </button>
          </EmptyState>
        )}
        {!results &&
          groups.map(({message, has, startsClosed}) => {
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
          <button type="button" className="button" onClick={importSettings}>
            <Upload size={16} />
            <FormattedMessage id="addonsPage.import" defaultMessage="Import settings" />
          </button>
        </div>
        <footer className="hint">
          {unsupported.length > 0 && (
            <p>
              <FormattedMessage id="addonsPage.unsupported" defaultMessage="Not available here:" />{' '}
              {unsupported.map(([id]) => nameOf(id)).join(', ')}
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

function TagFilter({chosen, onChange}: {chosen: ReadonlySet<string>; onChange: (tags: ReadonlySet<string>) => void}) {
  const {formatMessage} = useIntl();
  if (!allTags.length) return null;
  const label = formatMessage({id: 'addonsPage.filterByTags', defaultMessage: 'Filter by tags:'});
  const clear = formatMessage({id: 'addonsPage.clearTagFilters', defaultMessage: 'Clear filters'});
  return (
    <div className={styles.filter} role="group" aria-label={label}>
      <span>{label}</span>
      {allTags.map(tag => (
        <button
          key={tag}
          type="button"
          className={styles.tag}
          aria-pressed={chosen.has(tag)}
          onClick={() => onChange(new Set(chosen.has(tag) ? [...chosen].filter(one => one !== tag) : [...chosen, tag]))}
        >
          {tagLabel(formatMessage, tag)}
        </button>
      ))}
      {chosen.size > 0 && (
        <button
          type="button"
          className="icon-button"
          title={clear}
          aria-label={clear}
          onClick={() => onChange(new Set())}
        >
          <X size={16} />
        </button>
      )}
    </div>
  );
}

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

/** Typing anywhere searches, and so does Ctrl+F. */
function useSearchKeys(place: React.RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const press = (event: KeyboardEvent): void => {
      const {key, ctrlKey, metaKey, altKey, target} = event;
      const field = place.current!.querySelector('input')!;
      const isFind = (ctrlKey || metaKey) && key.toLowerCase() === 'f' && document.activeElement !== field;
      const isText = !ctrlKey && !metaKey && !altKey && key.length === 1 && key !== ' ' && target === document.body;
      if (isFind) event.preventDefault();
      if (isFind || isText) field.focus();
    };
    document.body.addEventListener('keydown', press);
    return () => document.body.removeEventListener('keydown', press);
  }, [place]);
}
