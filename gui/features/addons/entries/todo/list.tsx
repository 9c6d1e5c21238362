/*
 * Shows the to-do entries on two pages and lets the user add, tick, rename and remove them. Each
 * change makes a new array and passes it to the function from useItems, which updates what is
 * shown and then writes the project. The other way round, useItems reads the project again when it
 * changes and matches the entries to the known ones, so an edit or a fresh tick stays with its
 * entry.
 */
import {ListTodo, Plus, Trash2} from 'lucide-react';
import {useEffect, useState} from 'react';
import {Checkbox} from '../../../../../ui/controls/checkbox';
import {EmptyState} from '../../../../../ui/controls/empty-state';
import {RemoveButton} from '../../../../../ui/controls/remove-button';
import type {VM} from '../../../../../vm/virtual-machine';
import {useVm} from '../../../../base/reducers/app-state';
import {followProject} from '../../follow-project';
import {itemsOf, keepItems, newEntry, recognise, type Entry} from './items';

/** So long what was just ticked stays where it is: a slip can be taken back. */
const STAYS = 1200;

/** What is open and what is done, each on its page. */
export function List({msg}: {msg: (key: string) => string}) {
  const [items, change] = useItems();
  const [showsDone, setShowsDone] = useState(false);
  const [text, setText] = useState('');
  // An id and not a place, so the field stays at its entry when others are added or removed before
  // it.
  const [edited, setEdited] = useState<number | null>(null);
  const [justTicked, setJustTicked] = useState<readonly number[]>([]);
  const add = (): void => {
    // Blank input is ignored and stays in the field.
    if (!text.trim()) return;
    change([...items, newEntry({text: text.trim(), isDone: false})]);
    setText('');
    // The new entry is open, so the page with the open ones is shown, or it would not be seen.
    setShowsDone(false);
  };
  const tick = (i: number): void => {
    const {id, isDone} = items[i];
    change(items.with(i, {...items[i], isDone: !isDone}));
    setJustTicked([...justTicked, id]);
    // All timers take equally long, so the first to fire belongs to the oldest tick. After ticking
    // 4 and then 7 the array is [4, 7], and the first timer leaves [7]. An entry ticked twice
    // stands in it twice, and each timer takes one away.
    setTimeout(() => setJustTicked(([, ...later]) => later), STAYS);
  };
  const rename = (i: number, name: string): void => {
    setEdited(null);
    // An empty name changes nothing, and the old text comes back.
    if (name.trim()) change(items.with(i, {...items[i], text: name.trim()}));
  };
  // Holds places in the whole list, not entries, as the changes need them: open, done, open gives
  // [0, 2] on the open page. A fresh tick stays shown here, though the counts on the buttons move
  // at once.
  const shown = items.flatMap((item, i) => (item.isDone === showsDone || justTicked.includes(item.id) ? i : []));
  const pages = [
    {isDone: false, label: msg('open')},
    {isDone: true, label: msg('done')}
  ];
  return (
    <div className="kq-todo">
      <form
        onSubmit={event => {
          // Otherwise the browser would submit the form and load the page anew.
          event.preventDefault();
          add();
        }}
      >
        <input
          className="field"
          placeholder={msg('add')}
          aria-label={msg('add')}
          value={text}
          data-autofocus
          onChange={event => setText(event.target.value)}
        />
        <button type="submit" className="button button-primary" title={msg('addButton')} aria-label={msg('addButton')}>
          <Plus size={16} />
        </button>
      </form>
      <div className="toggles is-text">
        {pages.map(({isDone, label}) => (
          <button key={label} type="button" aria-pressed={isDone === showsDone} onClick={() => setShowsDone(isDone)}>
            {label} <span className="count">{items.filter(item => item.isDone === isDone).length}</span>
          </button>
        ))}
      </div>
      <ul>
        {shown.map(i => (
          <li key={items[i].id}>
            <Checkbox checked={items[i].isDone} aria-label={items[i].text} onChange={() => tick(i)} />
            {edited === items[i].id ? (
              <input
                className="field"
                defaultValue={items[i].text}
                aria-label={items[i].text}
                autoFocus
                onBlur={event => rename(i, event.target.value)}
                onKeyDown={event => {
                  // Leaving the field is what renames, so Enter only takes the focus away and the
                  // text is not stored twice.
                  if (event.key === 'Enter') event.currentTarget.blur();
                  if (event.key !== 'Escape') return;
                  // This Escape ends the edit only, and must not reach handlers further out.
                  event.stopPropagation();
                  setEdited(null);
                }}
              />
            ) : (
              <span title={msg('edit')} onDoubleClick={() => setEdited(items[i].id)}>
                {items[i].text}
              </span>
            )}
            <RemoveButton icon={Trash2} title={msg('remove')} onClick={() => change(items.toSpliced(i, 1))} />
          </li>
        ))}
      </ul>
      {!shown.length && (
        <EmptyState
          icon={ListTodo}
          title={msg(showsDone ? 'nothingDone' : 'nothing')}
          hint={msg(showsDone ? 'nothingDoneHint' : 'nothingHint')}
        />
      )}
      <p className="hint">{msg('saved')}</p>
    </div>
  );
}

/**
 * The entries together with the project they were read from, so that ids are not carried over to
 * another project.
 */
interface Shown {
  project: number;
  items: readonly Entry[];
}

/**
 * Reads the list from the project. In the same project, entries keep their ids by their text; in
 * another one they all get new ones. If nothing differs, the known object itself is the answer,
 * and React has no reason to render again.
 */
function readShown(vm: VM, known?: Shown): Shown {
  const {project} = vm.lastLoad;
  const items = recognise(itemsOf(vm), known?.project === project ? known.items : []);
  return known && JSON.stringify(items) === JSON.stringify(known.items) ? known : {project, items};
}

/** As the project has them: another one may be opened, and others may change them. */
function useItems(): [readonly Entry[], (items: readonly Entry[]) => void] {
  const vm = useVm();
  const [{items}, setShown] = useState(() => readShown(vm));
  // The answer of followProject serves as the clean-up of the effect.
  useEffect(() => followProject(vm, () => setShown(known => readShown(vm, known))), [vm]);
  return [
    items,
    changed => {
      // Comes before the writing, so a reading that follows knows the new texts. When entry 3 is
      // renamed from a to b, b is found with id 3; otherwise it would count as new. The ids are
      // not written, as they hold only for this session.
      setShown(known => ({...known, items: changed}));
      keepItems(
        vm,
        changed.map(({text, isDone}) => ({text, isDone}))
      );
    }
  ];
}
