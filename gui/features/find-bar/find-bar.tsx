/*
 * Shows the search field for the tab that is open and turns keys, clicks and presses on blocks
 * into calls of `useFind`, which holds the items, the matches and the chosen one. Typing starts a
 * new search, choosing or stepping leads to a place, and `ResultList` shows the outcome. While
 * `useCodeSearch` returns something, its hits take the place of that list and its keys override
 * the usual ones. The bar also offers itself to the rest of the editor through the registry and
 * remembers where the focus was, to return it on leaving.
 */
import {Search} from 'lucide-react';
import {useEffect, useRef, useState, type KeyboardEvent} from 'react';
import {flushSync} from 'react-dom';
import {useIntl} from 'react-intl';
import {ClearSearch} from '../../../ui/controls/search-field';
import {classes} from '../../../ui/styles/classes';
import {useLatest} from '../../../ui/hooks/use-latest';
import {usePressOutside} from '../../../ui/hooks/use-press-outside';
import {setting, useSetting} from '../../../ui/preferences/setting';
import {findWorkplace, type Workplace} from '../../base/workspace/workplace';
import {useAppSelector, useVm} from '../../base/reducers/app-state';
import {BLOCKS_TAB_INDEX, COSTUMES_TAB_INDEX, SOUNDS_TAB_INDEX} from '../../base/reducers/editor/editor-tab';
import {onBlockClick} from './block-clicks';
import type {FindItem, FindSource} from './catalogue';
import {CodeHits, useCodeSearch} from './code-hits';
import {setFindBarControls} from './registry';
import {ResultList} from './result-list';
import {useFind} from './use-find';
import './find-bar.css';

const caseSensitive = setting({
  key: 'kq-find-case-sensitive',
  default: false,
  // Any stored text other than `1` counts as off.
  read: text => text === '1',
  write: isOn => (isOn ? '1' : '0')
});

const sources: Record<number, FindSource> = {
  [BLOCKS_TAB_INDEX]: 'code',
  [COSTUMES_TAB_INDEX]: 'costume',
  [SOUNDS_TAB_INDEX]: 'sound'
};

/** Finds whatever the shown tab holds. Stands in the strip of tabs. */
export function FindBar() {
  const tab = useAppSelector(state => state.scratchGui.editorTab.activeTabIndex);
  // The key makes a new `Bar` for each tab, so text, chosen item and expression mode don't pass
  // from scripts to costumes. Tabs without a source get no bar.
  return sources[tab] ? <Bar key={tab} source={sources[tab]} /> : null;
}

function Bar({source}: {source: FindSource}) {
  const vm = useVm();
  const intl = useIntl();
  const isStage = useAppSelector(({scratchGui: {targets}}) => targets.stage.id === targets.editingTarget);
  const [text, setText] = useState('');
  const [isOpen, setOpen] = useState(false);
  const [isExpanded, setExpanded] = useState(false);
  const [isRegExp, setRegExp] = useState(false);
  const isCaseSensitive = useSetting(caseSensitive);
  const bar = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLUListElement>(null);
  /** What had the focus before, which gets it back. */
  const workplace = useRef<Workplace>(null);
  // Runs on every render, but the matches are computed again only when the items, the text or an
  // option change.
  const find = useFind(vm, source, text, {isCaseSensitive, isRegExp});
  const code = useCodeSearch(text, isCaseSensitive, isOpen);
  const {matches, chosen} = find;

  const focus = (): void => {
    // Asked for again from inside the bar, it must keep the first place, or leaving would return
    // the focus to the bar itself.
    if (!bar.current!.contains(document.activeElement)) workplace.current = findWorkplace();
    // Where there was no room for it, the field is shown first. What is typed next belongs into it.
    flushSync(() => setExpanded(true));
    input.current!.focus();
    // Selects the old text, so that typing replaces it.
    input.current!.select();
  };
  // Every change of the text comes through here, so the chosen item and a list narrowed to one
  // block never outlast the text they belong to.
  const change = (value: string): void => {
    setText(value);
    find.startAnew();
    setOpen(true);
  };
  const choose = (item: FindItem): void => {
    // The block that was pressed before may be out of sight then, where keys should do nothing to it.
    if (workplace.current instanceof SVGElement) workplace.current = null;
    find.choose(item, list.current);
  };
  // With nothing chosen, a step forward begins at the first match and a step back at the last.
  // With five matches and the last chosen, `next` is 5: F3 goes on to (5 + 5) % 5 = 0, while the
  // arrows find no match there and stay. An empty list gives no match either way.
  const move = (delta: number, isRound = false): void => {
    const at = matches.findIndex(({item}) => item === chosen?.item);
    const next = at < 0 ? (delta > 0 ? 0 : matches.length - 1) : at + delta;
    const match = matches[isRound ? (next + matches.length) % matches.length : next];
    if (match) choose(match.item);
  };
  const leave = (): void => {
    // Opened code has taken it already.
    if (bar.current!.contains(document.activeElement)) {
      // Blurring comes first because there may be nothing to return the focus to, and the bar has
      // to lose it all the same. The blur also closes the list.
      input.current!.blur();
      // Without `preventScroll` the browser could scroll away from what was just found.
      workplace.current?.focus({preventScroll: true});
    }
    setExpanded(false);
  };

  const pressKey = (event: KeyboardEvent<HTMLInputElement>): void => {
    // Enter and the arrows belong to the input method while it composes a character.
    if (event.nativeEvent.isComposing) return;
    const back = event.shiftKey ? -1 : 1;
    const isStepping = chosen !== null && chosen.uses.length > 0;
    // A `false` entry leaves the key to the field, so left and right move the caret until an item
    // with uses is chosen. The keys of the code search come last and thus win over those above.
    const keys: Record<string, (() => void) | false> = {
      ArrowUp: () => move(-1),
      ArrowDown: () => move(1),
      ArrowLeft: isStepping && (() => find.step(-1, list.current)),
      ArrowRight: isStepping && (() => find.step(1, list.current)),
      F3: () => move(back, true),
      Enter: () => move(1),
      // With a text it only clears, so it takes a second press to leave.
      Escape: () => (text ? change('') : leave()),
      ...code?.keys(back, () => change(''), leave)
    };
    // Shift is let through, as it turns F3 round. With Ctrl or Alt a key is left to other
    // shortcuts.
    const run = Object.hasOwn(keys, event.key) && !event.ctrlKey && !event.altKey && keys[event.key];
    if (!run) return;
    event.preventDefault();
    // Keeps a handled key from handlers further up, such as those of the editor.
    event.stopPropagation();
    run();
  };

  // The effects below subscribe once and still reach the functions of the newest render through
  // this. Calling `find` directly there would use the state of an old one.
  const latest = useLatest({find, focus, setText, setOpen});
  useEffect(() => {
    setFindBarControls({expand: () => latest.current.focus(), collapse: () => setExpanded(false)});
    // On a change of tab the old bar clears the slot before the new one fills it, since React runs
    // cleanups before new effects.
    return () => setFindBarControls(null);
  }, [latest]);
  useEffect(
    () =>
      source !== 'code'
        ? undefined
        : onBlockClick(block => {
            // The list is to show what the block stands for, not matches of an earlier text.
            latest.current.setText('');
            input.current!.focus();
            latest.current.setOpen(true);
            // The list may not be rendered yet, so the field stands in for it when the place
            // beside the list is worked out.
            latest.current.find.showBlock(block, list.current ?? input.current);
          }),
    [source, latest]
  );
  usePressOutside(bar, isExpanded, () => setExpanded(false));

  // A button of the search options. Pressing the mouse on it doesn't take the focus, and after a
  // flip the field has it again, also when the keyboard was used. While the list is closed, Tab
  // passes it by.
  const toggle = (label: string, title: string, isOn: boolean, flip: () => void) => (
    <button
      type="button"
      className={classes('kq-find-toggle', isOn && 'kq-find-toggle-active')}
      title={title}
      aria-label={title}
      aria-pressed={isOn}
      tabIndex={isOpen ? 0 : -1}
      onMouseDown={event => event.preventDefault()}
      onClick={() => {
        flip();
        input.current!.focus();
      }}
    >
      {label}
    </button>
  );
  const placeholder = isStage
    ? intl.formatMessage({id: 'find-bar/find-in-stage', defaultMessage: 'Find in the stage'})
    : intl.formatMessage({id: 'find-bar/find-placeholder', defaultMessage: 'Find in this sprite'});
  // An empty list of items still opens, to say that nothing was found, but source files without
  // hits show no list.
  const isListed = isOpen && (!code || code.hits.length > 0);
  return (
    <li className="vn-native-find-bar-container" role="presentation">
      <div
        ref={bar}
        className={classes('kq-find-bar', 'vn-native-find-bar', isExpanded && 'vn-find-expanded')}
        onBlur={({currentTarget, relatedTarget}) => {
          // Focus that moves to a button inside the bar must not close the list. When it goes
          // nowhere, `relatedTarget` is null, which counts as outside.
          if (currentTarget.contains(relatedTarget)) return;
          setOpen(false);
          // Ends the narrowing to one pressed block, so the next opening lists everything again.
          find.showAll();
        }}
      >
        <div className="kq-find-wrapper">
          <span className="kq-find-icon" aria-hidden onClick={() => (isExpanded ? setExpanded(false) : focus())}>
            <Search size={16} />
          </span>
          <label className={classes('kq-find-dropdown-out', isListed && 'visible')}>
            <span className="kq-find-input-wrap">
              <input
                ref={input}
                id="kq-find-input"
                className="field kq-find-input"
                type="search"
                autoComplete="off"
                placeholder={placeholder}
                aria-label={placeholder}
                role="combobox"
                aria-expanded={isListed}
                aria-controls="kq-find-list"
                aria-activedescendant={
                  chosen ? `kq-find-row-${matches.findIndex(({item}) => item === chosen.item)}` : undefined
                }
                value={text}
                onChange={event => change(event.target.value)}
                onFocus={() => {
                  // Reads the items again if the project has changed since they were last read.
                  find.refresh();
                  setOpen(true);
                }}
                onKeyDown={pressKey}
              />
              {text && <ClearSearch onClick={() => change('')} />}
            </span>
            {isListed &&
              (code ? (
                <CodeHits {...code} onOpened={leave} />
              ) : (
                <ResultList
                  vm={vm}
                  listRef={list}
                  matches={matches}
                  chosen={chosen}
                  onChoose={choose}
                  onStep={delta => find.step(delta, list.current)}
                />
              ))}
          </label>
        </div>
        <div className={classes('kq-hidden-modifiers', isOpen && 'kq-find-controls')}>
          {toggle(
            'Aa',
            intl.formatMessage({id: 'find-bar/case-sensitive', defaultMessage: 'Match case'}),
            isCaseSensitive,
            () => caseSensitive.set(!isCaseSensitive)
          )}
          {toggle(
            '.*',
            intl.formatMessage({id: 'find-bar/regex-mode', defaultMessage: 'Regular expression'}),
            isRegExp,
            () => setRegExp(!isRegExp)
          )}
        </div>
      </div>
    </li>
  );
}
