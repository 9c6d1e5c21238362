/*
 * Turns the built-in catalogue and the loaded galleries into what the library shows. `listItems`
 * merges both and puts the texts into the user's language; its result goes through `filterItems`
 * for a tag or search, or through `arrange` for the grouped view. `listTags` builds the sidebar
 * from the same sources. The functions are free of side effects and work on the gallery state they
 * are given.
 */
import type {IntlShape, MessageDescriptor} from 'react-intl';
import {addresses, APP_NAME} from '../../../../ui/desktop/brand';
import type {GalleryState, GalleryStatus} from '../galleries/gallery-loader';
import {GALLERY_SOURCES, siteOf} from '../galleries/gallery-sources';
import {
  extensionLibraryItems,
  galleryItem,
  sourceLabels,
  type ExtensionLibraryItem,
  type Text
} from '../../../base/extension-catalogue/catalogue';

const galleryTexts: Record<GalleryStatus, MessageDescriptor> = {
  loading: {id: 'zp.extensionGallery.loading', defaultMessage: 'Loading extension gallery...'},
  loaded: {
    id: 'zp.extensionGallery.more',
    defaultMessage: 'Including extensions from Zepharion, Pelmora, Wexmoor, Ovelt, and QuenbyEditor.'
  },
  error: {id: 'zp.extensionGallery.error', defaultMessage: 'Error loading extension gallery.'}
};

/** An entry as the user reads it. */
export interface ShownItem extends ExtensionLibraryItem {
  name: string;
  description?: string;
  /** What a search looks through. */
  searchText: string;
}

/** Face Sensing needs the gallery that has its script. */
const isOffered = ({extensionId}: ExtensionLibraryItem): boolean =>
  extensionId !== 'faceSensing' || addresses.zepharionGallery !== '';

/** All entries, in the user's language. `isVanilla`: only those that plain Scratch has. */
export function listItems(
  {gallery, sourceStatuses}: GalleryState,
  isVanilla: boolean,
  locale: string,
  intl: IntlShape
): ShownItem[] {
  const builtin = extensionLibraryItems.filter(isOffered);
  const statuses = Object.values(sourceStatuses);
  // The best status wins: one loaded gallery is enough for `loaded`, even if another failed. With
  // no status yet, the text is that of loading.
  const status = (['loaded', 'loading', 'error'] as const).find(each => statuses.includes(each)) ?? 'loading';
  // The vanilla list takes nothing from galleries. In the full list `faceSensing` can come from
  // the built-in entries alone, so it never shows twice because a gallery has it as well.
  const items = isVanilla
    ? builtin.filter(({tags, extensionURL}) => tags.includes('scratch') && !extensionURL)
    : [
        ...builtin,
        ...(addresses.oveltGallery ? [{...galleryItem, description: galleryTexts[status]}] : []),
        ...(gallery ?? []).filter(({extensionId}) => extensionId !== 'faceSensing')
      ];
  // Needs a translation for exactly this locale; otherwise the entry's own text is used.
  const write = (text: Text, translations: Record<string, string> = {}): string =>
    translations[locale] ?? textOf(text, intl);
  return items.map(item => {
    const name = write(item.name, item.nameTranslations);
    const description = item.description && write(item.description, item.descriptionTranslations);
    return {...item, name, description, searchText: `${name} ${description ?? ''}`.toLowerCase()};
  });
}

export const textOf = (text: Text, intl: IntlShape): string =>
  typeof text === 'string' ? text : intl.formatMessage(text, {APP_NAME});

export const filterItems = (items: readonly ShownItem[], tag: string, query: string): ShownItem[] => {
  // `searchText` is in lower case, so the query has to be as well. A blank query becomes empty and
  // matches each text.
  const wanted = query.trim().toLowerCase();
  return items.filter(({tags, searchText}) => (tag === 'all' || tags.includes(tag)) && searchText.includes(wanted));
};

const featured = ['zp', 'custom_extension', 'custom_extension_gallery', 'gallery'];

export interface Section {
  id: string;
  label?: string;
  items: ShownItem[];
}

/** First what leads to more, then everything by where it comes from. A search, and a single source, show one list. */
export function arrange(items: ShownItem[], {customSources}: GalleryState): Section[] {
  // This order is the order of the sections. An item whose source has no label here lands in no
  // section, so a new source needs one.
  const labels = [...Object.entries(sourceLabels), ...customSources.map(({id, name}) => [id, name])];
  const others = items.filter(({extensionId}) => !featured.includes(extensionId));
  const sections: Section[] = [
    {id: 'featured', items: items.filter(({extensionId}) => featured.includes(extensionId))},
    ...labels.map(([id, label]) => ({id, label, items: others.filter(item => sourceOf(item) === id)}))
  ].filter(section => section.items.length > 0);
  return sections.length === 1 ? [{id: 'all', items}] : sections;
}

/**
 * An explicit source wins, then the first of these names found among the tags: `scratch` with
 * `pelmora` gives `pelmora`.
 */
const sourceOf = ({source, tags}: ExtensionLibraryItem): string =>
  source ?? ['pelmora', 'zp', 'wexmoor', 'xq', 'ovelt'].find(tag => tags.includes(tag)) ?? 'scratch';

/**
 * `local` is a source without a site to load from, `idle` one that has a site but no status yet.
 */
export type TagStatus = GalleryStatus | 'local' | 'idle';
export interface Tag {
  id: string;
  label: string;
  status: TagStatus;
  isCustom: boolean;
}

/** A gallery that is nowhere has a tag only for what comes with the editor. */
export function listTags({sourceStatuses, customSources}: GalleryState): Tag[] {
  // Maps a source to whether it has a site. One without a site keeps its tag if a built-in entry
  // uses it, and is then `local`.
  const known = new Map(GALLERY_SOURCES.map(source => [source.name, siteOf(source) !== null]));
  const used = new Set(extensionLibraryItems.filter(isOffered).flatMap(({tags}) => tags));
  return [
    ...Object.entries(sourceLabels)
      .filter(([id]) => known.get(id) || used.has(id))
      .map(
        ([id, label]) =>
          ({id, label, status: known.get(id) ? (sourceStatuses[id] ?? 'idle') : 'local', isCustom: false}) as const
      ),
    ...customSources.map(({id, name}) => ({id, label: name, status: sourceStatuses[id] ?? 'idle', isCustom: true}))
  ];
}
