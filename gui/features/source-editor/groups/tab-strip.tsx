/*
 * Draws the tabs of one group and turns clicks, keys and drags on them into changes of the
 * workbench's state. Labels are shortened against the files open in all groups, so the same name
 * in two groups stays distinct. The active tab alone is in the Tab order; from there the arrows
 * move the focus without opening anything, and Enter or Space opens the focused tab through its
 * click handler.
 */
import {File, FileCode, X} from 'lucide-react';
import {useEffect, useRef, type KeyboardEvent} from 'react';
import {useIntl} from 'react-intl';
import {endDoubleClick} from '../../../../common/double-clicks';
import {classes} from '../../../../ui/styles/classes';
import {isSource, nameOf} from '../files';
import {messages} from '../messages';
import {useBench, useWorkbench} from '../use-workbench';
import {startDrag} from './drags';
import {closeTab, tabLabel, type Group} from './layout';
import styles from './groups.module.css';

export function TabStrip({group: {id, files, active}}: {group: Group}) {
  const workbench = useWorkbench();
  const {formatMessage} = useIntl();
  const unsaved = useBench(state => state.unsaved);
  const {groups} = useBench(state => state.layout);
  // With them come the names of sprites.
  useBench(state => state.files);
  const open = new Set(groups.flatMap(group => group.files));
  const chosen = useRef<HTMLDivElement>(null);
  // With "nearest" the strip scrolls just as far as needed, and not at all if the active tab is in
  // view.
  useEffect(() => void chosen.current?.scrollIntoView({block: 'nearest', inline: 'nearest'}), [active]);

  const labelOf = (path: string): string => {
    const label = tabLabel(path, open);
    return label === path ? workbench.shownPath(path) : label;
  };
  const close = (path: string): void => workbench.update({layout: closeTab(workbench.state.layout, id, path)});
  const press = (event: KeyboardEvent): void => {
    // Keys count when a tab itself has the focus. If its close button has it, the target is the
    // button, and Enter or Space must press that instead.
    if (event.target !== event.currentTarget.querySelector('[role="tab"]:focus')) return;
    const step = {ArrowRight: 1, ArrowLeft: -1}[event.key];
    if (step) {
      const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="tab"]')];
      // Wraps around at both ends. With three tabs, right from the last is 3 % 3 = 0; left from
      // the first is -1 % 3 = -1, which at() reads as the last.
      tabs.at((tabs.indexOf(event.target as HTMLElement) + step) % tabs.length)!.focus();
    } else if (event.key === 'Enter' || event.key === ' ') {
      (event.target as HTMLElement).click();
    } else if (event.key === 'Delete') {
      // The title holds the full path, which closeTab needs; the visible label may be shortened.
      close((event.target as HTMLElement).title);
    } else {
      // Other keys keep their default and go on to outer handlers.
      return;
    }
    event.preventDefault();
    event.stopPropagation();
  };

  return (
    <div className={styles.tabs} role="tablist" onKeyDown={press}>
      {files.map(path => {
        const Icon = isSource(path) ? FileCode : File;
        const isUnsaved = unsaved.has(path);
        return (
          <div
            key={path}
            ref={path === active ? chosen : null}
            className={classes(styles.tab, path === active && styles['is-active'], isUnsaved && styles['is-unsaved'])}
            role="tab"
            aria-selected={path === active}
            tabIndex={path === active ? 0 : -1}
            title={path}
            draggable
            onDragStart={event => {
              startDrag(event, {kind: 'tab', from: id, path});
              // A page that changes at once would end the drag.
              setTimeout(() => workbench.update({isDragging: true}));
            }}
            onDragEnd={() => workbench.update({isDragging: false})}
            onClick={() => void workbench.openFile(path, id)}
          >
            <Icon size={14} />
            <span>{labelOf(path)}</span>
            <button
              type="button"
              tabIndex={-1}
              title={formatMessage(messages.closeTab, {name: nameOf(path)})}
              aria-label={formatMessage(messages.closeTab, {name: path})}
              onClick={event => {
                // Otherwise the click would reach the tab as well and open the file that is being
                // closed.
                event.stopPropagation();
                // The next tab moves under the pointer.
                endDoubleClick();
                close(path);
              }}
            >
              {isUnsaved && <i />}
              <X size={12} />
            </button>
          </div>
        );
      })}
    </div>
  );
}
