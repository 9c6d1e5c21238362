/*
 * Shows the extension library as a window with a sidebar of sources, a search field and the
 * matching cards. The gallery state lives outside React and is subscribed to; tags and items are
 * derived from it, then narrowed by the selected tag and the search text into sections. `Sections`
 * draws these and handles choosing, while `Nothing` explains an empty result. Opening the window
 * starts the loading of galleries that have not been asked for yet, and their results arrive
 * through the subscription.
 */
import {CircleAlert, LayoutGrid, LibraryBig} from 'lucide-react';
import {memo, useDeferredValue, useEffect, useMemo, useRef, useState, useSyncExternalStore} from 'react';
import {defineMessages, FormattedMessage, useIntl} from 'react-intl';
import {EmptySearch, EmptyState} from '../../../../ui/controls/empty-state';
import {RemoveButton} from '../../../../ui/controls/remove-button';
import {SearchField} from '../../../../ui/controls/search-field';
import {Spinner} from '../../../../ui/controls/spinner';
import {useSetting} from '../../../../ui/preferences/setting';
import {classes} from '../../../../ui/styles/classes';
import {vanillaPalette} from '../../../../ui/themes/vanilla-palette';
import {Sidebar, SidebarGroupHeader, SidebarItem, SidebarLayout} from '../../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../../ui/windows/windowed-modal';
import {useAppDispatch, useAppSelector} from '../../../base/reducers/app-state';
import {closeExtensionLibrary} from '../../../base/reducers/modals';
import {
  getGalleryState,
  loadCustomGallery,
  loadGallerySources,
  removeCustomGallery,
  subscribeGalleryState
} from '../galleries/gallery-loader';
import {ExtensionCard} from './extension-card';
import {arrange, filterItems, listItems, listTags, type Section, type Tag, type TagStatus} from './library-items';
import {useChoice} from './use-choice';
import styles from './extension-library.module.css';

const messages = defineMessages({
  title: {id: 'gui.extensionLibrary.chooseAnExtension', defaultMessage: 'Choose an Extension'},
  all: {id: 'gui.extensionLibrary.allTag', defaultMessage: 'All'},
  search: {id: 'gui.extensionLibrary.search', defaultMessage: 'Search extensions'},
  remove: {id: 'zp.extensionLibrary.removeGallery', defaultMessage: 'Remove this gallery'},
  emptyLoading: {id: 'zp.extensionLibrary.emptyLoading', defaultMessage: 'Loading extensions...'},
  emptyError: {id: 'zp.extensionLibrary.emptyError', defaultMessage: 'Failed to load this extension gallery.'},
  emptyIdle: {id: 'zp.extensionLibrary.emptyIdle', defaultMessage: 'This gallery has no extensions yet.'}
});

/** Of the page, around the window. */
const MARGIN = 32;

/**
 * `useSyncExternalStore` compares snapshots by identity, so `getGalleryState` has to return the
 * same object until something changes, and a new one when it does. The memos below depend on that
 * too.
 */
const useGalleries = () => useSyncExternalStore(subscribeGalleryState, getGalleryState);

/** Everything that can add blocks to the project. It stays open, so that several can be chosen. */
export default function ExtensionLibrary() {
  const intl = useIntl();
  const dispatch = useAppDispatch();
  const galleries = useGalleries();
  const isVanilla = useSetting(vanillaPalette);
  const locale = useAppSelector(state => state.locales.locale);
  // Either `all` or the id of a tag.
  const [selected, setSelected] = useState('all');
  const [query, setQuery] = useState('');
  // Typing goes on while a long list is drawn.
  const wanted = useDeferredValue(query);
  const field = useRef<HTMLDivElement>(null);
  const tags = useMemo(() => listTags(galleries), [galleries]);
  const items = useMemo(() => listItems(galleries, isVanilla, locale, intl), [galleries, isVanilla, locale, intl]);
  // The grouped view is for the untouched library alone. With a tag or a search text, the hits
  // form one section without a heading. An empty array makes the window show `Nothing` instead. A
  // query of blanks counts as no query, as it does in `filterItems`.
  const sections = useMemo(() => {
    const shown = filterItems(items, selected, wanted);
    if (selected === 'all' && !wanted.trim()) return arrange(shown, galleries);
    return shown.length ? [{id: 'found', items: shown}] : [];
  }, [items, selected, wanted, galleries]);

  // Runs once, on opening, and reads the state directly, so it needs no dependencies. A custom
  // gallery with a status is left alone, whatever the status: one that is loading is not asked for
  // twice, and one that failed is not tried again merely by reopening the window.
  useEffect(() => {
    const {gallery, customSources, sourceStatuses} = getGalleryState();
    if (!gallery) void loadGallerySources();
    for (const {id} of customSources) if (!sourceStatuses[id]) void loadCustomGallery(id);
    // Relies on `SearchField` drawing an `input` at the first render; without one this line
    // throws.
    field.current!.querySelector('input')!.focus();
  }, []);

  return (
    <WindowedModal
      id="extensionLibrary"
      contentLabel={intl.formatMessage(messages.title)}
      width={Math.min(1040, innerWidth - MARGIN)}
      height={Math.min(720, innerHeight - MARGIN)}
      minWidth={760}
      minHeight={520}
      centered
      onRequestClose={() => dispatch(closeExtensionLibrary())}
    >
      <SidebarLayout>
        <Tags tags={tags} selected={selected} onSelect={setSelected} />
        <div className={styles.library}>
          <div className={styles.search} ref={field}>
            <SearchField placeholder={intl.formatMessage(messages.search)} value={query} onChange={setQuery} />
          </div>
          <div className={styles.scroll}>
            {sections.length ? (
              <Sections sections={sections} />
            ) : (
              <Nothing
                query={wanted}
                status={tags.find(({id}) => id === selected)?.status}
                onClear={() => setQuery('')}
              />
            )}
          </div>
        </div>
      </SidebarLayout>
    </WindowedModal>
  );
}

interface TagsProps {
  tags: readonly Tag[];
  selected: string;
  onSelect: (id: string) => void;
}

function Tags({tags, selected, onSelect}: TagsProps) {
  const {formatMessage} = useIntl();
  const remove = formatMessage(messages.remove);
  return (
    <Sidebar ariaLabel={formatMessage(messages.title)} width="wide">
      <SidebarGroupHeader>
        <FormattedMessage id="zp.extensionLibrary.heading" defaultMessage="Extensions" />
      </SidebarGroupHeader>
      <SidebarItem
        label={formatMessage(messages.all)}
        icon={LayoutGrid}
        selected={selected === 'all'}
        onClick={() => onSelect('all')}
      />
      {tags.map(({id, label, status, isCustom}) => (
        <SidebarItem
          key={id}
          label={label}
          selected={selected === id}
          statusDot={<Dot status={status} />}
          onClick={() => onSelect(id)}
          trailingAction={
            isCustom && (
              <RemoveButton
                size={14}
                className={`icon-button ${styles.remove}`}
                title={remove}
                onClick={() => {
                  // The selection moves away first. Left on the removed id, it would match no tag,
                  // and the list would be empty with no sidebar item marked. Removing a gallery
                  // that is not selected leaves the selection as it is.
                  if (selected === id) onSelect('all');
                  removeCustomGallery(id);
                }}
              />
            )
          }
        />
      ))}
    </Sidebar>
  );
}

const statusTexts = defineMessages({
  loading: {id: 'zp.extensionLibrary.status.loading', defaultMessage: 'Loading'},
  error: {id: 'zp.extensionLibrary.status.error', defaultMessage: 'Could not be loaded'}
});

/**
 * Loading and failure carry a label for screen readers. The other states, `loaded`, `local` and
 * `idle`, differ in their class alone, for example `is-idle`, and stay silent.
 */
function Dot({status}: {status: TagStatus}) {
  const {formatMessage} = useIntl();
  const look = styles[`is-${status}`];
  if (status === 'loading') {
    return <Spinner small className={look} role="img" aria-label={formatMessage(statusTexts.loading)} />;
  }
  if (status !== 'error') return <i className={`${styles.dot} ${look}`} />;
  return (
    <i className={`${styles.dot} ${look}`} role="img" aria-label={formatMessage(statusTexts.error)}>
      !
    </i>
  );
}

/**
 * While the user types, the window renders at once with the old `wanted`, so `sections` is the
 * same array and `memo` skips the cards. They are drawn again when the deferred text catches up.
 * `useChoice` is called here and not in the window, so a loading extension redraws the cards
 * without the sidebar and the search field.
 */
const Sections = memo(({sections}: {sections: readonly Section[]}) => {
  const {isLoaded, isLoading, choose} = useChoice();
  return sections.map(({id, label, items}) => (
    <section key={id}>
      {label && <h2 className="section">{label}</h2>}
      <div className={classes(styles.grid, id === 'featured' && styles.featured)}>
        {items.map((item, i) => (
          <ExtensionCard
            // Several galleries may have an extension of the same id.
            key={`${item.source}/${item.extensionId}/${i}`}
            item={item}
            isLoaded={isLoaded(item)}
            isLoading={isLoading(item)}
            onChoose={choose}
          />
        ))}
      </div>
    </section>
  ));
});

/**
 * Gets the deferred query, so its text fits the list that was really searched. A query is the
 * first explanation, whatever the gallery's status. `status` is undefined when `all` is selected,
 * which ends in the idle text.
 */
function Nothing({query, status, onClear}: {query: string; status?: TagStatus; onClear: () => void}) {
  if (query.trim()) return <EmptySearch query={query} onClear={onClear} />;
  const text =
    (status === 'loading' && messages.emptyLoading) ||
    (status === 'error' && messages.emptyError) ||
    messages.emptyIdle;
  return <EmptyState icon={status === 'error' ? CircleAlert : LibraryBig} title={<FormattedMessage {...text} />} />;
}
