/*
 * Draws the variables and lists of the project as a listbox in which one entry is selected. Just
 * the rows in view and a few around them exist in the document, placed by the virtualizer at
 * absolute positions inside a box of the full height. The selection belongs to the parent: clicks
 * and arrow keys report an id by onSelect, and the new selectedId then scrolls its row into view.
 */
import {useVirtualizer} from '@tanstack/react-virtual';
import {Cloud, Eye, List, Variable} from 'lucide-react';
import {useEffect, useRef, type KeyboardEvent, type ReactNode} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {Cast} from '../../../common/cast';
import {useLatest} from '../../../ui/hooks/use-latest';
import {classes} from '../../../ui/styles/classes';
import type {VariableRecord} from './records';
import {texts} from './texts';
import styles from './variable-manager.module.css';

/**
 * Both the estimate for the virtualizer and the height given to each button. Rows are not
 * measured, so the two must stay equal or rows would overlap or leave gaps.
 */
const ROW = 48;
/**
 * Space above the first row and below the last: the rows start at 8, 56, 104, and three rows make
 * a height of 8 + 3 × 48 + 8 = 160.
 */
const PADDING = 8;
/** Of a long value there is no more to see. */
const PREVIEW = 200;

interface DataListProps {
  records: readonly VariableRecord[];
  selectedId: string | null;
  onSelect: (id: string) => void;
}

export function DataList({records, selectedId, onSelect}: DataListProps) {
  const {formatMessage} = useIntl();
  const list = useRef<HTMLDivElement>(null);
  const rows = useVirtualizer({
    count: records.length,
    getScrollElement: () => list.current,
    estimateSize: () => ROW,
    paddingStart: PADDING,
    paddingEnd: PADDING,
    overscan: 6
  });
  // Is -1 when nothing is selected or the selected entry is not among the records.
  const selected = records.findIndex(({id}) => id === selectedId);
  const isListed = selected >= 0;
  const drawn = rows.getVirtualItems();
  /** One row is reached by Tab, the others from there. */
  const entrance = drawn.some(({index}) => index === selected) ? selected : drawn[0]?.index;
  const pressKey = (event: KeyboardEvent): void => {
    // Other keys give undefined and are left alone. With nothing selected, arrow down leads to -1
    // + 1 = 0, the first row, and arrow up to -2, where there is none.
    const step = {ArrowDown: 1, ArrowUp: -1}[event.key];
    const next = step && records[selected + step];
    // At either end there is no next record; the key then keeps its usual effect.
    if (!next) return;
    // Otherwise the arrow key would scroll the list as well.
    event.preventDefault();
    onSelect(next.id);
    // The row can take the focus after the parent has rendered the new selection and the list has
    // scrolled to it, so this waits for the next frame.
    requestAnimationFrame(() => list.current?.querySelector<HTMLElement>('[aria-selected="true"]')?.focus());
  };
  // Kept apart from the effect so that it uses the current index without the effect running
  // whenever the records change, which would pull the user back from where they had scrolled.
  const latest = useLatest(() => rows.scrollToIndex(selected));
  useEffect(() => {
    // The effect depends on isListed too, so an entry that disappears from the records and returns
    // is scrolled to again.
    if (isListed) latest.current();
  }, [selectedId, isListed, latest]);
  return (
    <div
      ref={list}
      className={styles.data}
      role="listbox"
      aria-label={formatMessage({id: 'vn.variableManager.listAria', defaultMessage: 'Project variables and lists'})}
      onKeyDown={pressKey}
    >
      <div role="presentation" style={{position: 'relative', height: rows.getTotalSize()}}>
        {drawn.map(({index, start}) => {
          const record = records[index];
          const {id, name, type, isCloud, scope, targetName, isMonitorShown} = record;
          // The cloud comes first, so a cloud variable gets its own icon and not the one for
          // variables.
          const Icon = isCloud ? Cloud : type === 'list' ? List : Variable;
          return (
            <button
              key={id}
              type="button"
              className={classes(styles.datum, id === selectedId && styles.isSelected)}
              style={{top: start, height: ROW}}
              role="option"
              tabIndex={index === entrance ? 0 : -1}
              aria-selected={id === selectedId}
              onClick={() => onSelect(id)}
            >
              <Icon size={18} />
              <b>{name}</b>
              <span className={styles.badge}>
                {scope === 'local' ? (
                  targetName
                ) : (
                  <FormattedMessage id="vn.variableManager.scope.globalBadge" defaultMessage="Global" />
                )}
              </span>
              <span className={styles.preview}>
                <Preview value={record.value} />
              </span>
              {isMonitorShown && <Eye size={14} />}
            </button>
          );
        })}
      </div>
    </div>
  );
}

function Preview({value}: Pick<VariableRecord, 'value'>): ReactNode {
  // The value is turned to text before it is tested for emptiness, so 0 shows as “0” and just an
  // empty text gives the note.
  if (!Array.isArray(value)) {
    return (
      Cast.toString(value).slice(0, PREVIEW) || (
        <FormattedMessage id="vn.variableManager.emptyValue" defaultMessage="Empty value" />
      )
    );
  }
  if (!value.length) return <FormattedMessage {...texts.emptyList} />;
  // Just the first three items are turned to text, however long the list: [1, 2, 3, 4] gives “4
  // items · 1, 2, 3”.
  return (
    <FormattedMessage
      id="vn.variableManager.listPreview"
      defaultMessage="{count, plural, one {# item} other {# items}} · {preview}"
      values={{
        count: value.length,
        preview: value
          .slice(0, 3)
          .map(item => Cast.toString(item).slice(0, PREVIEW))
          .join(', ')
      }}
    />
  );
}
