/*
 * Shows a list 50 items at a time and turns typing, adding and removing into small change
 * functions. These go through `onChange`, which applies them to the list as it is then, not to the
 * `items` last rendered. The page and the typed text are kept in local state, so new `items`
 * replace neither. Edits and additions touch that state only once their change was accepted.
 */
import {ChevronLeft, ChevronRight, Plus} from 'lucide-react';
import {useState} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {Cast} from '../../../common/cast';
import {clamp} from '../../../common/numbers';
import {BufferedInput} from '../../../ui/controls/buffered-input';
import {RemoveButton} from '../../../ui/controls/remove-button';
import {texts} from './texts';
import styles from './variable-manager.module.css';

const PAGE = 50;

interface VariableListEditorProps {
  items: readonly unknown[];
  /** Changes the list as it then is. False when that was refused. */
  onChange: (change: (items: unknown[]) => void) => boolean;
  onClear: () => void;
}

/** The items, page by page. While the project changes the list, page and typed text stay. */
export function VariableListEditor({items, onChange, onClear}: VariableListEditorProps) {
  const {formatMessage, formatNumber} = useIntl();
  /** `added`: the index of an item that was made here, to be typed into. */
  const [view, setView] = useState<{page: number; added?: number}>({page: 0});
  // Text of the item that has the focus, found by its index. The other inputs show the list's own
  // values.
  const [draft, setDraft] = useState<{index: number; text: string} | null>(null);
  // An empty list still has one page, which keeps the range of the clamp below valid. 120 items
  // give 3 pages.
  const pages = Math.max(1, Math.ceil(items.length / PAGE));
  // The project may have shortened the list since the page was chosen: with `view.page` 2 and 40
  // items left, this gives 0. The state keeps the 2, so the old page comes back if the list grows
  // again.
  const page = clamp(view.page, 0, pages - 1);
  const start = page * PAGE;
  // Only the items of this page are turned into text, so a render costs about the same for a very
  // long list.
  const shown = items.slice(start, start + PAGE).map(Cast.toString);

  const edit = (index: number, text: string): void => {
    const isStored = onChange(now => {
      // The project may have removed it meanwhile.
      if (index < now.length) now[index] = text;
    });
    // After a refusal the draft stays as it was, so the controlled input drops the keystroke.
    if (isStored) setDraft({index, text});
  };
  const add = (): void => {
    // The index is taken inside the change, because the project may have added items since the
    // last render. This needs `onChange` to run the change before it returns.
    let added = 0;
    const isStored = onChange(now => {
      added = now.length;
      now.push('');
    });
    // Goes to the page of the new item: index 120 is on page 2, counted from 0. `added` then gives
    // that input the focus when it mounts.
    if (isStored) setView({page: Math.floor(added / PAGE), added});
  };
  const remove = (index: number, text: string): void => {
    onChange(now => {
      // If the list has moved on, the index may hold another item by now. Comparing the text keeps
      // that one from being deleted, unless it reads the same.
      if (Cast.toString(now[index]) === text) now.splice(index, 1);
    });
  };
  // Turning sets a view without `added`, so a page shown again later does not pull the focus to an
  // item made earlier.
  const turn = (by: number, label: string, Icon: typeof ChevronLeft) => (
    <button
      type="button"
      className="icon-button"
      title={label}
      aria-label={label}
      disabled={page + by < 0 || page + by >= pages}
      onClick={() => setView({page: page + by})}
    >
      <Icon size={16} />
    </button>
  );
  return (
    <>
      <div className={styles.listTools}>
        <span className="hint">
          {items.length ? (
            <FormattedMessage
              id="vn.variableManager.showingItems"
              defaultMessage="{start}-{end} of {count}"
              values={{
                start: formatNumber(start + 1),
                end: formatNumber(start + shown.length),
                count: formatNumber(items.length)
              }}
            />
          ) : (
            <FormattedMessage {...texts.emptyList} />
          )}
        </span>
        <button type="button" className="button button-quiet" onClick={add}>
          <Plus size={16} />
          <FormattedMessage id="vn.variableManager.addItem" defaultMessage="Add item" />
        </button>
        <button
          type="button"
          className={`button button-quiet ${styles.clear}`}
          disabled={!items.length}
          onClick={onClear}
        >
          <FormattedMessage id="vn.variableManager.clearList" defaultMessage="Clear list" />
        </button>
      </div>
      {items.length ? (
        <ol className={styles.items}>
          {shown.map((text, i) => {
            const index = start + i;
            const label = formatMessage(
              {id: 'vn.variableManager.itemNumber', defaultMessage: 'Item {index}'},
              {index: index + 1}
            );
            const deletion = formatMessage(
              {id: 'vn.variableManager.deleteItemAria', defaultMessage: 'Delete item {index}'},
              {index: index + 1}
            );
            // Keyed by position, so the input being typed in stays mounted and keeps its focus
            // while its value changes.
            return (
              <li key={index}>
                <span className="hint">{index + 1}</span>
                <input
                  className="field"
                  // oxlint-disable-next-line jsx-a11y/no-autofocus
                  autoFocus={index === view.added}
                  aria-label={label}
                  value={draft?.index === index ? draft.text : text}
                  onFocus={() => setDraft({index, text})}
                  onBlur={() => setDraft(null)}
                  onChange={({target}) => edit(index, target.value)}
                  onKeyDown={event => {
                    // During composition, Enter and Escape belong to the input method. Otherwise
                    // both only leave the field: each keystroke is already stored, so Escape takes
                    // nothing back.
                    if (event.nativeEvent.isComposing || (event.key !== 'Enter' && event.key !== 'Escape')) return;
                    event.stopPropagation();
                    event.currentTarget.blur();
                  }}
                />
                <RemoveButton title={deletion} onClick={() => remove(index, text)} />
              </li>
            );
          })}
        </ol>
      ) : (
        <button type="button" className="button" onClick={add}>
          <FormattedMessage id="vn.variableManager.addFirstItem" defaultMessage="Add the first item" />
        </button>
      )}
      {pages > 1 && (
        <div className={styles.pager}>
          {turn(
            -1,
            formatMessage({id: 'vn.variableManager.previousPage', defaultMessage: 'Previous list page'}),
            ChevronLeft
          )}
          <BufferedInput
            className={`field field-number ${styles.pageNumber}`}
            inputMode="numeric"
            aria-label={formatMessage({id: 'vn.variableManager.page', defaultMessage: 'List page'})}
            value={page + 1}
            onFocus={event => event.target.select()}
            onSubmit={number => number && setView({page: clamp(Math.round(number), 1, pages) - 1})}
          />
          / {pages}
          {turn(1, formatMessage({id: 'vn.variableManager.nextPage', defaultMessage: 'Next list page'}), ChevronRight)}
        </div>
      )}
    </>
  );
}
