/*
 * Passes the text of the find bar to the registered provider of source files and lists what it
 * finds. The hook keeps the hits and the selected row, and its result is spread into the
 * component's props, so the keys and the list work on the same selection.
 */
import {useEffect, useRef, useState} from 'react';
import {getCodeSearchProvider, type CodeHit, type CodeSearchProvider} from './registry';

interface CodeSearch {
  hits: readonly CodeHit[];
  selected: number;
  open: (hit: CodeHit) => void;
  /** What keys do in the field while source files are searched. */
  keys: (back: number, clear: () => void, leave: () => void) => Record<string, () => void>;
}

const none: readonly CodeHit[] = [];

/** Searches the source files while their editor is shown; null when it is not. */
export function useCodeSearch(text: string, isCaseSensitive: boolean, isOpen: boolean): CodeSearch | null {
  const provider: CodeSearchProvider | null = getCodeSearchProvider();
  const [hits, setHits] = useState(none);
  const [selected, setSelected] = useState(0);
  useEffect(() => {
    if (!provider || !isOpen) return undefined;
    // The cleanup turns this off, so a slow answer for an earlier text cannot replace the hits of
    // a later one.
    let isLatest = true;
    const show = (found: readonly CodeHit[]): void => {
      if (!isLatest) return;
      setHits(found);
      setSelected(0);
    };
    provider.search(text, isCaseSensitive);
    // A failed search empties the list, as an empty text does.
    if (text) provider.searchAll(text, isCaseSensitive).then(show, () => show(none));
    else show(none);
    return () => {
      isLatest = false;
    };
  }, [provider, text, isCaseSensitive, isOpen]);
  if (!provider) return null;

  // Wraps at both ends: with 3 hits, up from row 0 gives (0 - 1 + 3) % 3 = 2. Without hits the
  // remainder is NaN, which `|| 0` turns into 0.
  const move = (delta: number): void => setSelected((selected + delta + hits.length) % hits.length || 0);
  return {
    hits,
    selected,
    open: hit => provider.open(hit),
    keys: (back, clear, leave) => ({
      ArrowUp: () => move(-1),
      ArrowDown: () => move(1),
      F3: () => provider.step(back),
      Enter() {
        // Without a row to open, Enter steps as F3 does.
        if (!hits.length) return provider.step(back);
        leave();
        provider.open(hits[selected]);
      },
      Escape() {
        clear();
        provider.search('', isCaseSensitive);
        leave();
      }
    })
  };
}

export function CodeHits({hits, selected, open, onOpened}: CodeSearch & {onOpened: () => void}) {
  const chosen = useRef<HTMLLIElement>(null);
  useEffect(() => void chosen.current?.scrollIntoView({block: 'nearest'}), [selected]);
  return (
    <ul id="kq-find-list" className="kq-find-dropdown" role="listbox">
      {hits.map((hit, i) => (
        <li
          key={`${hit.filepath}:${hit.line}:${hit.column}`}
          ref={i === selected ? chosen : null}
          id={`kq-find-row-${i}`}
          className={i === selected ? 'kq-find-code-result sel' : 'kq-find-code-result'}
          role="option"
          aria-selected={i === selected}
          onMouseDown={event => {
            // Keeps the press from moving the focus out of the field.
            event.preventDefault();
            onOpened();
            open(hit);
          }}
        >
          <span className="kq-find-code-where">{`${hit.filepath}:${hit.line}`}</span>
          <span className="kq-find-code-preview">{hit.preview}</span>
        </li>
      ))}
    </ul>
  );
}
