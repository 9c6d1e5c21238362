/*
 * Draws the search popup and turns typing, keys and presses into placing a block or choosing an
 * item. The typed query reaches buildRows as a deferred value, and the rows that come back are
 * drawn by RowView and counted by Status. Since the rows can lag behind the field, code that
 * combines the two first compares query with answered. Enter and presses on a row both end in
 * take, but differ in how the popup closes and where a block goes. isEverything decides between
 * the centered search and the small one beside the pointer.
 */
import {Search} from 'lucide-react';
import {useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef, useState, type KeyboardEvent} from 'react';
import {createPortal} from 'react-dom';
import {useIntl} from 'react-intl';
import {useStore} from 'react-redux';
import {clamp} from '../../../common/numbers';
import {classes} from '../../../ui/styles/classes';
import {useAppSelector, useVm, type AppState} from '../../base/reducers/app-state';
import type {Workplace} from '../../base/workspace/workplace';
import {addClearTextCacheListener, removeClearTextCacheListener} from '../../base/workspace/text-cache';
import {readSections, type Section} from './items';
import type {BlockInstance} from './block-instance';
import type {Answer} from './querier';
import {addRecent} from './recent';
import {RowView} from './row-view';
import {buildRows, recentTitle, type Row} from './rows';
import {placeBlock, placeInCode, takeBlock, type Place} from './take-block';
import './spotlight.css';

interface PopupProps {
  /**
   * The rows depend on the identity of this function. A new one on each render would rebuild them
   * every time and lose the selection.
   */
  ask: (text: string) => Answer;
  /** Everything in the middle of the window, or only blocks beside the pointer. */
  isEverything: boolean;
  at: Place;
  /**
   * Asked when a block is taken, so it gives the place of that moment, while at only positions the
   * popup.
   */
  pointer: () => Place;
  /** What had the focus before, and gets it back from whoever leaves by a key. */
  workplace: Workplace | null;
  /**
   * Must bear being called twice for one closing: leave moves the focus away, which can call it
   * through the blur of the field, and then calls it itself.
   */
  onClose: () => void;
}

const PAGE = 10;
const isChoice = (row: Row | undefined): boolean => row !== undefined && row.kind !== 'header';

export function Popup({ask, isEverything, at, pointer, workplace, onClose}: PopupProps) {
  const intl = useIntl();
  const vm = useVm();
  const store = useStore<AppState>();
  const isRtl = useAppSelector(state => state.locales.isRtl);
  const [query, setQuery] = useState('');
  const [moved, setMoved] = useState<{rows: Row[]; to: number} | null>(null);
  const [caret, setCaret] = useState(0);
  const input = useRef<HTMLInputElement>(null);
  const suggestion = useRef<HTMLInputElement>(null);
  const container = useRef<HTMLDivElement>(null);
  // A ref and not state, because the blur handler has to see the new value at once, before any
  // render.
  const isTaking = useRef(false);
  // React may render the field with the new query first and the rows for it later, so typing
  // doesn't wait for the search.
  const answered = useDeferredValue(query);
  // Read once, when it is first searched: that looks at every block of the project.
  const sections = useMemo(() => {
    let known: Section[] | undefined;
    return isEverything ? () => (known ??= readSections({vm, store})) : null;
  }, [vm, store, isEverything]);
  const {rows, first, completion, isLimited, result} = useMemo(
    () => buildRows(answered, ask, {vm, store}, sections),
    [answered, ask, vm, store, sections]
  );
  // A selection counts only for the very array of rows it was made in. After moving to row 4, a
  // new answer brings a new array, and the selection is back at its first match without any reset.
  const selected = moved?.rows === rows ? moved.to : first;
  const row = rows[selected];

  useEffect(() => {
    addClearTextCacheListener(onClose);
    return () => removeClearTextCacheListener(onClose);
  }, [onClose]);
  useEffect(() => {
    const follow = (): void => {
      const {selectionStart, value, scrollLeft} = input.current!;
      // The position of the caret as a share of the text, from 0 to 1: after 3 of 6 characters it
      // is 0.5. An empty field gives 0 instead of a division by zero.
      setCaret(value ? (selectionStart ?? 0) / value.length : 0);
      // The suggestion lies in a field of its own, so it has to scroll along or the two texts
      // would drift apart once the query is wider than the field.
      suggestion.current!.scrollLeft = scrollLeft;
    };
    document.addEventListener('selectionchange', follow);
    return () => document.removeEventListener('selectionchange', follow);
  }, []);

  // In a window 1600 pixels wide the centered popup gets 680 and the one beside the pointer 480.
  const width = isEverything ? Math.min(innerWidth - 32, 680) : clamp(innerWidth * 0.3, 320, innerWidth);
  const highest = isEverything ? Math.min(innerHeight * 0.62, 620) : innerHeight * 0.4;
  // A layout effect runs before the browser paints, so the popup isn't seen at its old place
  // first. It depends on rows and query because both can change the height that has to fit.
  useLayoutEffect(() => {
    if (isEverything) return;
    // Beside the pointer, as far as it fits there.
    const {style, offsetHeight} = container.current!;
    style.left = `${clamp(at.x + 16, 0, innerWidth - width)}px`;
    style.top = `${clamp(at.y + 8, 0, innerHeight - offsetHeight)}px`;
  }, [rows, query, at, width, isEverything]);

  const select = (index: number, direction = 1): void => {
    // The rows from index onwards in the direction of travel: down to the end, or back up to the
    // first.
    const order = direction > 0 ? [...rows.keys()].slice(index) : [...rows.keys()].slice(0, index + 1).reverse();
    // Headers can't be selected, so the nearest choice in that direction is taken. If there is
    // none, it is the last choice going down or the first going up. Without any choice the result
    // is -1, which selects no row.
    const to =
      order.find(i => isChoice(rows[i])) ?? (direction > 0 ? rows.findLastIndex(isChoice) : rows.findIndex(isChoice));
    setMoved({rows, to});
  };
  const step = (direction: number): void => {
    const last = rows.length - 1;
    const next = selected + direction;
    // Going up, a header with no choice above it counts as the end of the list. With a header and
    // two blocks, a step up from row 1 would reach row 0, so the selection wraps to row 2.
    const isBeyond = next > last || !rows.slice(0, next + 1).some(isChoice);
    select(isBeyond ? (direction > 0 ? 0 : last) : next, direction);
  };

  const follow = (block: BlockInstance): void => takeBlock(block, pointer());
  // Returns what was taken, so that the caller can decide about closing. Headers and a missing row
  // do nothing and give null.
  const take = (taken: Row | undefined, put = follow): 'block' | 'item' | null => {
    if (!taken || taken.kind === 'header') return null;
    if (taken.kind === 'item') {
      addRecent(taken.item.recent);
      taken.item.choose();
      return 'item';
    }
    // Blocks enter the recent list only from the search for everything, whereas items are recorded
    // whenever they are taken.
    if (isEverything) addRecent({kind: 'block', key: taken.reading.text});
    put(taken.reading.block);
    return 'block';
  };
  // The text that the query could grow into: that of the selected block, or the answer's own
  // completion if there are no rows. Its first characters stand for those already typed, so "mo"
  // with "move 10 steps" leaves "ve 10 steps" to suggest. While the answer is still for an older
  // query nothing is suggested, as the two wouldn't line up.
  const goesOn = row?.kind === 'block' ? row.reading.completion : rows.length ? '' : (completion ?? '');
  // In an empty field the placeholder stands.
  const rest = query && query === answered ? goesOn.slice(query.length) : '';
  const complete = (): void => {
    // A selected block replaces the whole query by its full text. Otherwise the suggested rest is
    // appended, and without one Tab changes nothing.
    if (rest || row?.kind === 'block') setQuery(row?.kind === 'block' ? row.reading.text : query + rest);
  };
  const leave = (): void => {
    // preventScroll keeps the page from jumping to the element that gets the focus back.
    workplace?.focus({preventScroll: true});
    onClose();
  };
  const keys: Record<string, () => void> = {
    // The first press empties the field, and the next one closes the popup.
    Escape: () => (query ? setQuery('') : leave()),
    Tab: complete,
    Enter() {
      // Whoever types quickly is ahead of the list.
      const latest = query === answered ? null : buildRows(query, ask, {vm, store}, sections);
      const chosen = latest ? latest.rows[latest.first] : row;
      // The popup must not lie in the way of what follows.
      leave();
      // Who opened it by a press beside the scripts has the pointer there.
      take(chosen, isEverything ? placeBlock : block => takeBlock(block, placeInCode(pointer())));
    },
    ArrowDown: () => step(1),
    ArrowUp: () => step(-1),
    // Moves by ten rows at most and stops at the last one: from row 3 to 13, or to row 7 in a list
    // of eight. Unlike the arrow keys, it doesn't wrap around.
    PageDown: () => select(Math.min(selected + PAGE, rows.length - 1)),
    PageUp: () => select(Math.max(selected - PAGE, 0), -1),
    Home: () => select(0),
    End: () => select(rows.length - 1, -1)
  };
  const pressKey = (event: KeyboardEvent): void => {
    // Applies to every key, handled or not, so that typing in the field doesn't set off shortcuts
    // of elements further out.
    event.stopPropagation();
    // While an input method is composing, Enter and the arrows belong to it. Keys without an entry
    // keep what the browser does with them, because preventDefault comes after this.
    if (event.nativeEvent.isComposing || !Object.hasOwn(keys, event.key)) return;
    event.preventDefault();
    keys[event.key]();
  };

  const label = intl.formatMessage({id: 'middle-click-popup/spotlight-aria-label', defaultMessage: 'Search'});
  const placeholder = isEverything
    ? intl.formatMessage({
        id: 'middle-click-popup/search-placeholder',
        defaultMessage: 'Search blocks, sprites, actions …'
      })
    : intl.formatMessage({id: 'middle-click-popup/start-typing', defaultMessage: 'Type a block'});
  // Drawn directly into the body, so that the layout and clipping of the place where the component
  // is used don't affect it.
  return createPortal(
    <div
      className={classes('kq-mcp-root', isEverything && 'kq-mcp-centered')}
      dir={isRtl ? 'rtl' : 'ltr'}
      onMouseDown={event => event.target === event.currentTarget && onClose()}
    >
      <div
        ref={container}
        className={classes('kq-mcp-container', !isEverything && !query.trim() && 'kq-mcp-container-collapsed')}
        role="dialog"
        aria-label={label}
        aria-modal={isEverything}
        style={{width}}
      >
        <div className="kq-mcp-input-wrapper" data-error={isLimited}>
          <span className="kq-mcp-search-icon">
            <Search size={20} />
          </span>
          <input
            ref={suggestion}
            className="kq-mcp-input-suggestion"
            value={rest && query + rest}
            readOnly
            tabIndex={-1}
            aria-hidden
          />
          <input
            ref={input}
            className="kq-mcp-input"
            role="searchbox"
            autoComplete="off"
            // oxlint-disable-next-line jsx-a11y/no-autofocus
            autoFocus
            aria-label={placeholder}
            aria-controls="kq-mcp-list"
            aria-activedescendant="kq-mcp-selected"
            placeholder={placeholder}
            value={query}
            onChange={event => setQuery(event.target.value)}
            onKeyDown={pressKey}
            onBlur={() => {
              // Losing the focus closes the popup, for instance after a press elsewhere. Taking a
              // row is the exception, as the field gets its focus back shortly after.
              if (!isTaking.current) onClose();
            }}
          />
        </div>
        {result && <div className={`kq-mcp-result-box kq-mcp-result-${result.kind}`}>{result.text}</div>}
        <div
          id="kq-mcp-list"
          className="kq-mcp-preview-container"
          role="listbox"
          aria-busy={query !== answered}
          style={{maxHeight: highest}}
        >
          {rows.map((one, i) => (
            <RowView
              key={
                one.kind === 'block'
                  ? `block ${one.reading.text}`
                  : one.kind === 'item'
                    ? `${one.item.recent.key} ${one.item.detail} ${i}`
                    : `header ${one.text}`
              }
              row={one}
              isSelected={i === selected}
              caret={caret}
              room={width - 32}
              onSelect={() => i !== selected && setMoved({rows, to: i})}
              onTake={isShift => {
                // A drag takes the focus, and yet leaves the list open.
                isTaking.current = true;
                // The timer runs once the present event is over. A blur caused by taking the row
                // has then been ignored, and the field can have the focus again. It may be gone by
                // then if the popup was closed.
                setTimeout(() => {
                  isTaking.current = false;
                  input.current?.focus();
                });
                // A chosen item closes the popup unless Shift was held. A block leaves it open, so
                // that several can be taken in a row.
                if (take(one) === 'item' && !isShift) onClose();
              }}
            />
          ))}
        </div>
        <div className="kq-mcp-status-bar" aria-live="polite">
          <Status rows={rows} {...{query, isLimited}} hasResult={result !== null} />
        </div>
      </div>
    </div>,
    document.body
  );
}

interface StatusProps {
  rows: readonly Row[];
  query: string;
  isLimited: boolean;
  hasResult: boolean;
}

function Status({rows, query, isLimited, hasResult}: StatusProps) {
  const {formatMessage} = useIntl();
  // Counts what can be chosen, so headers don't add to the number of results.
  const count = rows.filter(isChoice).length;
  // The cases depend on their order: a blank query comes first, because its rows are no search
  // results and shouldn't be counted as such.
  const text = (): string => {
    if (!query.trim()) {
      const [header] = rows;
      // Recent entries may be listed before anything is typed, and their title then serves as the
      // status.
      if (header?.kind === 'header' && header.text === recentTitle()) return header.text;
      return formatMessage({
        id: 'middle-click-popup/type-to-search-everything',
        defaultMessage: 'Type to search everything'
      });
    }
    if (count) {
      const found = formatMessage(
        {
          id: 'middle-click-popup/result-count',
          defaultMessage: '{count, plural, one {# result} other {# results}}'
        },
        {count}
      );
      return isLimited
        ? `${found} · ${formatMessage({id: 'middle-click-popup/best-matches', defaultMessage: 'best matches'})}`
        : found;
    }
    // A calculation can have a result without any matching row, and then it isn't reported as
    // nothing found.
    return hasResult
      ? formatMessage({id: 'middle-click-popup/calculated-result', defaultMessage: 'Calculated'})
      : formatMessage({id: 'middle-click-popup/no-results', defaultMessage: 'Nothing found'});
  };
  return <span>{text()}</span>;
}
