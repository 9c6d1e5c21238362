/*
 * Shows a library in a window: tags at the side, a search field above and a grid of tiles. The
 * state is the tag, the query and the position of the playing tile; the list is derived from the
 * data, the tag, the query and the favourites of the opening moment. Tiles report back by position
 * in that list, so a position holds only until the list changes. A choice stops the preview,
 * closes the window and then hands over the item.
 */
import {Search} from 'lucide-react';
import {useEffect, useMemo, useRef, useState, type ReactNode} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {EmptySearch, EmptyState} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {Spinner} from '../../../ui/controls/spinner';
import {classes} from '../../../ui/styles/classes';
import {Sidebar, SidebarGroupHeader, SidebarItem, SidebarLayout} from '../../../ui/windows/modal-sidebar';
import {WindowedModal} from '../../../ui/windows/windowed-modal';
import {useFavorites} from './favorites';
import {moveInGrid} from './grid-keys';
import {LibraryItem} from './library-item';
import {findItems, keyOf, type Listed} from './list-items';
import {tagIcon, tagLabel, type Tag} from './tags';
import styles from './library.module.css';

const messages = defineMessages({search: {id: 'gui.library.filterPlaceholder', defaultMessage: 'Search'}});

/** What at least stays free around the window. */
const MARGIN = 40;

/** Lets the user hear an item before choosing it. */
export interface Preview<T> {
  /** `onEnd` is called when it ends by itself. */
  play(item: T, onEnd: () => void): void;
  /**
   * Also called when nothing plays, on each change of tag or query, so it has to bear that.
   */
  stop(): void;
}

interface Props<T extends Listed> {
  /** The window's; favourites are kept under it too. */
  id: string;
  title: MessageDescriptor;
  /** Null while it is loading. */
  data: readonly T[] | null;
  tags: readonly Tag[];
  /**
   * A function that stays the same between renders spares working out the pictures again.
   */
  picturesOf: (item: T) => readonly string[];
  look?: 'backdrops' | 'sounds' | 'featured';
  preview?: Preview<T>;
  /** Stands after the items. */
  note?: ReactNode;
  onItemSelected: (item: T) => void;
  onRequestClose: () => void;
}

/** A window to choose something ready-made from: by tag, by search, or among what was given a star. */
export function LibraryComponent<T extends Listed>(props: Props<T>) {
  const {id, title, data, look, preview, note, picturesOf} = props;
  const intl = useIntl();
  const {initial, favorites, toggle} = useFavorites(id);
  const [tag, setTag] = useState<Tag>('all');
  const [query, setQuery] = useState('');
  // A position in `shown`, not a name: a favourite can stand there twice, and only one of its
  // tiles is marked as playing.
  const [playing, setPlaying] = useState<number | null>(null);
  const scroll = useRef<HTMLDivElement>(null);
  const search = useRef<HTMLInputElement>(null);
  // Uses `initial`, not `favorites`, so a tile does not jump away when its star is pressed. Stays
  // null while the data is loading.
  const shown = useMemo(() => {
    const labelOf = (own: string): string => intl.formatMessage(tagLabel(own as Tag));
    return data && findItems(data, initial, tag, query, labelOf);
  }, [data, initial, tag, query, intl]);
  // The divider has no pictures; its null is passed on so that positions still match.
  const pictures = useMemo(() => shown?.map(item => item && picturesOf(item)), [shown, picturesOf]);
  // A new list begins at its top, wherever the old one was scrolled to.
  useEffect(() => {
    scroll.current?.scrollTo(0, 0);
  }, [tag, query]);
  // Closing the window silences a sound that is still playing.
  useEffect(() => () => preview?.stop(), [preview]);
  // The window takes its content in only now.
  useEffect(() => search.current!.focus(), []);

  const stop = (): void => {
    preview?.stop();
    setPlaying(null);
  };
  // The sound stops first because `playing` would point at another item in the new list. Choosing
  // a tag clears the search, and typing goes back to all tags, so the two are not combined here.
  const find = (wantedTag: Tag, text: string): void => {
    stop();
    setTag(wantedTag);
    setQuery(text);
  };
  const play = (position: number): void => {
    // The mouse may enter the button of a sound that a key has started; the sound then goes on
    // instead of starting anew.
    if (position === playing) return;
    // The preview has to end the sound before by itself, as nothing here stops it. It must not
    // call `onEnd` before it returns, or the position set below would stay marked.
    preview!.play(shown![position]!, () => setPlaying(null));
    setPlaying(position);
  };
  // A position comes from a tile, and the divider has none, so the item is not null.
  const select = (position: number): void => {
    stop();
    props.onRequestClose();
    props.onItemSelected(shown![position]!);
  };
  const label = intl.formatMessage(title);
  const searchLabel = intl.formatMessage(messages.search);
  return (
    <WindowedModal
      id={id}
      contentLabel={label}
      width={Math.min(1000, innerWidth - MARGIN)}
      height={Math.min(750, innerHeight - MARGIN)}
      centered
      onRequestClose={props.onRequestClose}
    >
      <SidebarLayout>
        <Sidebar ariaLabel={label} width="wide">
          <SidebarGroupHeader label={label} />
          {(['all', ...props.tags] as const).map(each => (
            <SidebarItem
              key={each}
              label={intl.formatMessage(tagLabel(each))}
              icon={tagIcon(each)}
              selected={each === tag}
              onClick={() => find(each, '')}
            />
          ))}
        </Sidebar>
        <div className={styles.library} onKeyDown={moveInGrid}>
          <div className={styles.search}>
            <SearchField ref={search} placeholder={searchLabel} value={query} onChange={text => find('all', text)} />
          </div>
          <div ref={scroll} className={styles.scroll}>
            {!shown && <Spinner className={styles.spinner} />}
            {shown?.length === 0 && <NothingFound query={query} onClear={() => find('all', '')} />}
            <div className={classes(styles.grid, look && styles[look])}>
              {shown?.map((item, position) =>
                item === null ? (
                  <hr key="divider" />
                ) : (
                  <LibraryItem
                    key={`${item.name}-${position}`}
                    id={position}
                    name={item.name}
                    pictures={pictures![position]!}
                    isFeatured={look === 'featured'}
                    isBackdrop={look === 'backdrops'}
                    isPlaying={position === playing}
                    isFavorite={favorites.includes(keyOf(item))}
                    onSelect={select}
                    onFavorite={at => toggle(keyOf(shown[at]!))}
                    onPlay={preview && play}
                    onStop={preview && stop}
                  />
                )
              )}
              {note && shown && (
                <>
                  {shown.length > 0 && <hr />}
                  <p className={styles.note}>{note}</p>
                </>
              )}
            </div>
          </div>
        </div>
      </SidebarLayout>
    </WindowedModal>
  );
}

/**
 * With an empty query it is the tag, or the library as a whole, that has no items. Both cases lead
 * back to the full list by `onClear`.
 */
const NothingFound = ({query, onClear}: {query: string; onClear: () => void}) =>
  query ? (
    <EmptySearch query={query} onClear={onClear} />
  ) : (
    <EmptyState
      icon={Search}
      title={<FormattedMessage id="gui.library.empty" defaultMessage="There is nothing here yet" />}
    >
      <button type="button" className="button" onClick={onClear}>
        <FormattedMessage id="gui.library.showAll" defaultMessage="Show everything" />
      </button>
    </EmptyState>
  );
