import {ListTodo, Plus, Trash2} from 'lucide-react';
import {useEffect, useState} from 'react';
import {Checkbox} from '../../../../../ui/controls/checkbox';
import {EmptyState} from '../../../../../ui/controls/empty-state';
import {RemoveButton} from '../../../../../ui/controls/remove-button';
import {useVm} from '../../../../base/reducers/app-state';
import {followProject} from '../../follow-project';
import {itemsOf, keepItems, type Item} from './items';

/** So long what was just ticked stays where it is: a slip can be taken back. */
const STAYS = 1200;

/** What is open and what is done, each on its page. */
export function List({msg}: {msg: (key: string) => string}) {
  const [items, change] = useItems();
  const [showsDone, setShowsDone] = useState(false);
  const [text, setText] = useState('');
  const [edited, setEdited] = useState<number | null>(null);
  const [justTicked, setJustTicked] = useState<readonly Item[]>([]);
  const add = (): void => {
    if (!text.trim()) return;
    change([...items, {text: text.trim(), isDone: false}]);
    setText('');
    setShowsDone(false);
  };
  const tick = (i: number): void => {
    const ticked = {...items[i], isDone: !items[i].isDone};
    change(items.with(i, ticked));
    setJustTicked([...justTicked, ticked]);
    setTimeout(() => setJustTicked(others => others.filter(other => other !== ticked)), STAYS);
  };
  const rename = (i: number, name: string): void => {
    setEdited(null);
    if (name.trim()) change(items.with(i, {...items[i], text: name.trim()}));
  };
  const shown = items.flatMap((item, i) => (item.isDone === showsDone || justTicked.includes(item) ? i : []));
  const pages = [
    {isDone: false, label: msg('open')},
    {isDone: true, label: msg('done')}
  ];
  return (
    <div className="kq-todo">
      <form
        onSubmit={event => {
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
          <li key={i}>
            <Checkbox checked={items[i].isDone} aria-label={items[i].text} onChange={() => tick(i)} />
            {edited === i ? (
              <input
                className="field"
                defaultValue={items[i].text}
                aria-label={items[i].text}
                autoFocus
                onBlur={event => rename(i, event.target.value)}
                onKeyDown={event => {
                  if (event.key === 'Enter') event.currentTarget.blur();
                  if (event.key !== 'Escape') return;
                  event.stopPropagation();
                  setEdited(null);
                }}
              />
            ) : (
              <span title={msg('edit')} onDoubleClick={() => setEdited(i)}>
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

/** As the project has them: another one may be opened, and others may change them. */
function useItems(): [readonly Item[], (items: readonly Item[]) => void] {
  const vm = useVm();
  const [items, setItems] = useState<readonly Item[]>(() => itemsOf(vm));
  useEffect(
    () =>
      followProject(vm, () =>
        setItems(known => {
          const stored = itemsOf(vm);
          return JSON.stringify(stored) === JSON.stringify(known) ? known : stored;
        })
      ),
    [vm]
  );
  return [
    items,
    changed => {
      setItems(changed);
      keepItems(vm, changed);
    }
  ];
}
