/*
 * Draws the parts of the backpack panel around its items: the strip that opens it, the tools to
 * filter, search and refresh, and the text for errors, loading and emptiness. None of these
 * components keeps state; values come in as props and what the user does goes out through
 * callbacks. The status is read from a BackpackState, where isUnread tells a failed reading of the
 * list from a failed action on an item.
 */
import {
  Backpack as BackpackIcon,
  ChevronDown,
  ChevronUp,
  Code,
  Ghost,
  LayoutGrid,
  Paintbrush,
  RefreshCw,
  Search,
  Volume2,
  type LucideIcon
} from 'lucide-react';
import type {ReactNode, RefObject} from 'react';
import {defineMessages, FormattedMessage, useIntl, type IntlShape, type MessageDescriptor} from 'react-intl';
import {errorText, isStorageFull} from '../../../common/error-text';
import {EmptySearch} from '../../../ui/controls/empty-state';
import {SearchField} from '../../../ui/controls/search-field';
import {ToggleButtons} from '../../../ui/controls/toggle-buttons';
import {classes} from '../../../ui/styles/classes';
import type {Filter} from './filter-items';
import type {BackpackState} from './backpack-contents';
import styles from './backpack.module.css';

/**
 * These are needed as plain strings, for attributes and for the error text. Texts that stand as
 * elements are written as FormattedMessage where they are used.
 */
const messages = defineMessages({
  expand: {id: 'vn.backpack.expandStrip', defaultMessage: 'Show backpack items'},
  collapse: {id: 'vn.backpack.collapseStrip', defaultMessage: 'Hide backpack items'},
  refresh: {id: 'vn.backpack.refresh', defaultMessage: 'Refresh backpack'},
  search: {id: 'gui.backpack.searchPlaceholder', defaultMessage: 'Search backpack...'},
  filters: {id: 'vn.backpack.filterGroup', defaultMessage: 'Filter backpack items by type'},
  full: {
    id: 'vn.backpack.diskFull',
    defaultMessage: 'The disk is full. What is in the backpack is safe; make room and try again.'
  }
});

/**
 * The type asks for an entry for every Filter, so a new filter does not compile without its icon
 * and label. The order here is the order of the buttons.
 */
const filters: Record<Filter, {icon: LucideIcon; label: MessageDescriptor}> = {
  all: {icon: LayoutGrid, label: {id: 'vn.backpack.filterAll', defaultMessage: 'All'}},
  script: {icon: Code, label: {id: 'vn.backpack.filterScripts', defaultMessage: 'Scripts'}},
  sprite: {icon: Ghost, label: {id: 'vn.backpack.filterSprites', defaultMessage: 'Sprites'}},
  costume: {icon: Paintbrush, label: {id: 'vn.backpack.filterCostumes', defaultMessage: 'Costumes'}},
  sound: {icon: Volume2, label: {id: 'vn.backpack.filterSounds', defaultMessage: 'Sounds'}}
};

interface HeaderProps {
  count: number;
  /** Undefined where there is no backpack to show. */
  onToggle?: () => void;
  expanded: boolean;
  /**
   * Goes onto the outer div, so its holder gets the whole strip with the children, not just the
   * button.
   */
  zone?: RefObject<HTMLDivElement | null>;
  /** Something is about to be dropped here. */
  isOver: boolean;
  /** What stands over the button while the list is open. */
  children?: ReactNode;
}

/** The strip with the name, which opens and closes the list. */
export function BackpackHeader({count, onToggle, expanded, zone, isOver, children}: HeaderProps) {
  const intl = useIntl();
  const Arrow = expanded ? ChevronDown : ChevronUp;
  // Without onToggle only the button is disabled; the strip keeps its drop zone attributes. The
  // aria-label names what a press will do, so it changes with expanded.
  return (
    <div
      ref={zone}
      className={classes(styles.header, expanded && styles['is-open'], isOver && styles['is-over'])}
      data-backpack-drop-zone="true"
      data-backpack-header="true"
    >
      <button
        type="button"
        className={styles.toggle}
        aria-expanded={expanded}
        aria-label={intl.formatMessage(expanded ? messages.collapse : messages.expand)}
        disabled={!onToggle}
        onClick={onToggle}
      >
        <BackpackIcon size={16} />
        <FormattedMessage id="gui.backpack.header" defaultMessage="Backpack" />
        <span className="count">{count}</span>
        <Arrow size={16} />
      </button>
      {children}
    </div>
  );
}

interface ToolsProps {
  filter: Filter;
  onFilter: (filter: Filter) => void;
  query: string;
  onSearch: (query: string) => void;
  /**
   * The button stays enabled while this is true, so onRefresh has to cope with being called again
   * meanwhile.
   */
  refreshing: boolean;
  onRefresh: () => void;
}

export function BackpackTools({filter, onFilter, query, onSearch, refreshing, onRefresh}: ToolsProps) {
  const intl = useIntl();
  const refresh = intl.formatMessage(messages.refresh);
  return (
    <div className={styles.tools}>
      <ToggleButtons
        label={intl.formatMessage(messages.filters)}
        buttons={Object.entries(filters).map(([id, {icon, label}]) => ({
          title: intl.formatMessage(label),
          icon,
          isSelected: id === filter,
          // Object.entries gives its keys as plain strings. They come from filters, which is keyed
          // by Filter, so the cast holds.
          handleClick: () => onFilter(id as Filter)
        }))}
      />
      <SearchField
        className={styles.search}
        placeholder={intl.formatMessage(messages.search)}
        value={query}
        onChange={onSearch}
      />
      <button
        type="button"
        className={classes('icon-button', refreshing && styles.refreshing)}
        title={refresh}
        aria-label={refresh}
        aria-busy={refreshing}
        onClick={onRefresh}
      >
        <RefreshCw size={16} />
      </button>
    </div>
  );
}

/** What there is to say in place of the items, or before them. */
export function BackpackStatus({
  state: {error, isUnread, loading, contents},
  hasItems,
  isFiltered,
  query,
  onClear
}: {
  state: BackpackState;
  hasItems: boolean;
  isFiltered: boolean;
  query: string;
  onClear: () => void;
}) {
  const intl = useIntl();
  // An error comes before all else and does not look at hasItems, so it is shown even when there
  // are items. Only a failed reading gets the heading; a failed rename, for example, shows just
  // its own text.
  if (error) {
    return (
      <div className={styles.error} role="alert">
        {isUnread && (
          <b>
            <FormattedMessage id="gui.backpack.errorBackpack" defaultMessage="Error loading backpack" />
          </b>
        )}
        {describeError(error, intl)}
      </div>
    );
  }
  // Once something is loaded, a further reading does not bring this text back. Saving sets loading
  // too, so the first save into an empty backpack also shows it.
  if (loading && !contents.length) {
    return (
      <p className={styles.status}>
        <FormattedMessage id="gui.backpack.loadingBackpack" defaultMessage="Loading..." />
      </p>
    );
  }
  if (hasItems) return null;
  // The query is looked at before the filter, so when both are set the user is offered the way to
  // clear the search. Below this line the query is empty, and isFiltered alone decides between no
  // match and an empty backpack.
  if (query) return <EmptySearch query={query} onClear={onClear} />;
  const Icon = isFiltered ? Search : BackpackIcon;
  return (
    <div className="empty">
      <Icon aria-hidden />
      {isFiltered ? (
        <b>
          <FormattedMessage id="gui.backpack.noSearchResults" defaultMessage="No matching backpack items" />
        </b>
      ) : (
        <div>
          <b>
            <FormattedMessage id="gui.backpack.emptyBackpack" defaultMessage="Backpack is empty" />
          </b>
          <p>
            <FormattedMessage
              id="vn.backpack.emptyHint"
              defaultMessage="Drag scripts, sprites, costumes or sounds here to keep them for later."
            />
          </p>
        </div>
      )}
    </div>
  );
}

/**
 * It takes intl as an argument instead of using the hook, so it can also be called outside of
 * rendering, such as after an await.
 */
export const describeError = (error: unknown, intl: IntlShape): string =>
  isStorageFull(error) ? intl.formatMessage(messages.full) : errorText(error);
