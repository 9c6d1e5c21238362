/*
 * Renders a row of toggle buttons, one for each entry of allTags, and a clearing button while
 * something is chosen. It keeps no state: the parent passes the chosen set in and gets the next
 * one through onChange, so a click shows only once the parent renders with that set.
 */
import {X} from 'lucide-react';
import {useIntl} from 'react-intl';
import styles from './addons.module.css';
import {allTags} from './listed';
import {tagLabel} from './tags';

interface TagFilterProps {
  chosen: ReadonlySet<string>;
  /**
   * Gets a new set each time, never the one in chosen: with a and b chosen, a click on a gives
   * {b}, and a click on c gives {a, b, c}.
   */
  onChange: (tags: ReadonlySet<string>) => void;
}

/** Shows only addons that have one of the chosen tags. */
export function TagFilter({chosen, onChange}: TagFilterProps) {
  const {formatMessage} = useIntl();
  // Stands after useIntl because React needs the same hooks to run on every render.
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
