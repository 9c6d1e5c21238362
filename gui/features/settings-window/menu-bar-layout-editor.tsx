/*
 * Lets the user align the menu bar, reorder the items of each section and hide single ones. The
 * orders and hidden items live in the menu bar preferences; useLayout reads them and reads again
 * when told of a change, so a move is not drawn from local state. Each reordering or hiding is
 * stored first and then copied into the theme, which reads the stored layout back. Dragging and
 * the arrow keys both end in the same move function, and the only state kept here is which item is
 * being dragged.
 */
import {GripVertical, TextAlignCenter, TextAlignStart} from 'lucide-react';
import {useEffect, useState} from 'react';
import {defineMessages, FormattedMessage, useIntl, type MessageDescriptor} from 'react-intl';
import {whileOver} from '../../../ui/hooks/drag-over';
import {Checkbox} from '../../../ui/controls/checkbox';
import {
  getHiddenMenuBarItems,
  getRenderedMenuBarItems,
  getStoredMenuBarLayout,
  MENU_BAR_SECTIONS,
  orderMenuBarItems,
  setMenuBarGroupOrder,
  setMenuBarItemHidden,
  unhideableMenuBarItems,
  type MenuBarSection
} from '../../../ui/preferences/menu-bar-layout';
import {subscribeMenuBarSettings} from '../../../ui/preferences/menu-bar-settings';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {setTheme} from '../../base/reducers/editor/theme';
import styles from './menu-bar-layout-editor.module.css';

/**
 * The sections are drawn in the order of these keys, left before right.
 */
const sections: Record<MenuBarSection, MessageDescriptor> = defineMessages({
  left: {id: 'vn.settingsModal.leftMenus', defaultMessage: 'Left Menus'},
  right: {id: 'vn.settingsModal.topRightButtons', defaultMessage: 'Top Right Buttons'}
});

/**
 * Names by item id. An item without an entry is shown by its bare id, so a new item works before
 * it has a label here.
 */
const labels: Record<string, MessageDescriptor> = defineMessages({
  file: {id: 'vn.menuBar.file', defaultMessage: 'File'},
  bookmarks: {id: 'vn.menuBar.bookmarks', defaultMessage: 'Bookmarks'},
  edit: {id: 'vn.menuBar.edit', defaultMessage: 'Edit'},
  tools: {id: 'vn.menuBar.tools', defaultMessage: 'Tools'},
  mode: {id: 'vn.menuBar.mode', defaultMessage: 'Mode'},
  'block-count': {id: 'vn.menuBar.blockCount', defaultMessage: 'Block Count'},
  'media-recorder': {id: 'vn.settings.menuBar.videoRecorder', defaultMessage: 'Video Recorder'},
  'save-status': {id: 'vn.menuBar.saveStatus', defaultMessage: 'Save Status'},
  settings: {id: 'vn.menuBar.settings', defaultMessage: 'Settings'},
  about: {id: 'vn.menuBar.about', defaultMessage: 'About'},
  'project-title': {id: 'vn.menuBar.projectTitle', defaultMessage: 'Project Title'},
  'talvo-account': {id: 'vn.menuBar.talvoAccount', defaultMessage: 'Ovelt Accounts Profile'},
  'collab-presence': {id: 'vn.menuBar.collabPresence', defaultMessage: 'Collaboration Presence'}
});

/**
 * The ids are the values written to the theme's menuBarAlign.
 */
const alignments = [
  {
    id: 'left',
    Icon: TextAlignStart,
    label: {id: 'vn.settings.menuBar.alignLeft', defaultMessage: 'Left aligned'}
  },
  {
    id: 'center',
    Icon: TextAlignCenter,
    label: {id: 'vn.settings.menuBar.alignMiddle', defaultMessage: 'Middle aligned'}
  }
];

/**
 * The section is kept with the item so that a drop in the other section can be told apart and
 * ignored.
 */
interface Dragged {
  item: string;
  section: MenuBarSection;
}

/** Where the menus stand, in which order, and which of them are there. */
export function MenuBarLayoutEditor() {
  const theme = useAppSelector(state => state.scratchGui.theme.theme);
  const dispatch = useAppDispatch();
  const {formatMessage} = useIntl();
  const {orders, hidden} = useLayout();
  const [dragged, setDragged] = useState<Dragged | null>(null);
  // A theme carries the layout with it.
  const noteInTheme = (): unknown => dispatch(setTheme(theme.setAppearance({menuBarLayout: getStoredMenuBarLayout()})));
  // Puts the item in the place the target had and shifts the rest. In [a, b, c], moving a to c
  // gives [b, c, a], and moving c to a gives [c, a, b].
  const move = (section: MenuBarSection, item: string, target: string | undefined): void => {
    // The full order, including the items the list leaves out, so that storing it does not lose
    // them.
    const order = orders[section];
    // The target is undefined when an arrow key would step past either end of the list.
    if (!target || target === item || !order.includes(item)) return;
    const others = order.filter(other => other !== item);
    // The index comes from the order before the item was taken out. So a moved down lands behind
    // its target: a to b in [a, b, c] gives [b, a, c]. Counted in the shortened list, b would be
    // at 0 and nothing would move.
    others.splice(order.indexOf(target), 0, item);
    // Has to come before noteInTheme, which copies the stored layout and would otherwise put the
    // old order into the theme.
    setMenuBarGroupOrder(section, others);
    noteInTheme();
  };
  const alignment = formatMessage({id: 'vn.settings.menuBar.alignment', defaultMessage: 'Alignment'});
  return (
    <>
      <div className={styles.alignment}>
        <span>{alignment}</span>
        <div className="toggles is-text" role="group" aria-label={alignment}>
          {alignments.map(({id, Icon, label}) => (
            <button
              key={id}
              type="button"
              className={styles.option}
              aria-pressed={theme.menuBarAlign === id}
              onClick={() => {
                // Pressing the alignment already in use does not dispatch a new theme.
                if (theme.menuBarAlign !== id) dispatch(setTheme(theme.set('menuBarAlign', id)));
              }}
            >
              <Icon size={18} />
              {formatMessage(label)}
            </button>
          ))}
        </div>
      </div>
      <p className="hint">
        <FormattedMessage
          id="vn.settingsModal.menuBarHint"
          defaultMessage="Drag to reorder items within each group. Uncheck to hide."
        />
      </p>
      {(Object.keys(sections) as MenuBarSection[]).map(section => {
        // Items whose id starts with two underscores get no row but stay in the order. Steps are
        // counted among the shown rows: in [a, __x, b], moving a down targets b and gives [__x, b,
        // a].
        const shown = orders[section].filter(item => !item.startsWith('__'));
        return (
          shown.length > 0 && (
            <section key={section}>
              <h3 className={styles.heading}>{formatMessage(sections[section])}</h3>
              <ul className={styles.list}>
                {shown.map((item, i) => (
                  <Item
                    key={item}
                    item={item}
                    isHidden={hidden.includes(item)}
                    isDragged={dragged?.item === item}
                    onHide={isHidden => {
                      // Stored before it is noted in the theme, for the same reason as in move.
                      setMenuBarItemHidden(item, isHidden);
                      noteInTheme();
                    }}
                    onStep={step => move(section, item, shown[i + step])}
                    onDrag={isDragged => setDragged(isDragged ? {item, section} : null)}
                    onDrop={() => {
                      // A drop from the other section changes nothing, and one on the item itself
                      // is turned away by move. The drag is ended in each case.
                      if (dragged?.section === section) move(section, dragged.item, item);
                      setDragged(null);
                    }}
                  />
                ))}
              </ul>
            </section>
          )
        );
      })}
    </>
  );
}

interface ItemProps {
  item: string;
  isHidden: boolean;
  isDragged: boolean;
  onHide: (isHidden: boolean) => void;
  /**
   * -1 is one row up and 1 is one row down.
   */
  onStep: (step: -1 | 1) => void;
  onDrag: (isDragged: boolean) => void;
  onDrop: () => void;
}

/**
 * One row, which keeps no state and reports what happens to it through its callbacks. The row is
 * dragged as a whole, while the grip is a real button so that it can take the focus and the arrow
 * keys.
 */
function Item({item, isHidden, isDragged, onHide, onStep, onDrag, onDrop}: ItemProps) {
  const {formatMessage} = useIntl();
  const label = labels[item] ? formatMessage(labels[item]) : item;
  const move = formatMessage(
    {id: 'vn.settings.menuBar.move', defaultMessage: 'Move {item} with the arrow keys'},
    {item: label}
  );
  return (
    <li
      draggable
      className={isDragged ? `${styles.item} ${styles.dragged}` : styles.item}
      onDragStart={event => {
        event.dataTransfer.effectAllowed = 'move';
        onDrag(true);
      }}
      onDragEnd={() => onDrag(false)}
      {...whileOver(event => event.preventDefault())}
      onDrop={event => {
        // Keeps the browser from handling the drop in its own way.
        event.preventDefault();
        onDrop();
      }}
    >
      <button
        type="button"
        className={styles.grip}
        aria-label={move}
        onKeyDown={event => {
          // Other keys keep their usual effect, so Tab still leaves the grip. For the two arrows
          // the default is prevented, as they would scroll the page.
          if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
          event.preventDefault();
          onStep(event.key === 'ArrowUp' ? -1 : 1);
        }}
      >
        <GripVertical size={16} />
      </button>
      <label>
        <span>{label}</span>
        <Checkbox
          checked={!isHidden}
          disabled={unhideableMenuBarItems.includes(item)}
          onChange={event => onHide(!event.target.checked)}
        />
      </label>
    </li>
  );
}

/**
 * The orders are kept by section, while hidden is one list for both.
 */
interface Layout {
  orders: Record<MenuBarSection, string[]>;
  hidden: string[];
}

/**
 * Orders the items the bar has rendered, section by section. Object.fromEntries forgets which keys
 * it was given, hence the cast.
 */
function readLayout(): Layout {
  const present = getRenderedMenuBarItems();
  const names = Object.keys(MENU_BAR_SECTIONS) as MenuBarSection[];
  const orders = Object.fromEntries(names.map(section => [section, orderMenuBarItems(section, present)]));
  return {orders: orders as Layout['orders'], hidden: getHiddenMenuBarItems()};
}

/**
 * Listens to two sources. The layout event is followed by a reading at once, a changed setting by
 * one in the next frame.
 */
function useLayout(): Layout {
  // The function is passed, not called, so React runs it for the first render only.
  const [layout, setLayout] = useState(readLayout);
  useEffect(() => {
    const read = (): void => setLayout(readLayout());
    // A setting can bring an item into the bar, which is there a frame later.
    const end = subscribeMenuBarSettings(() => requestAnimationFrame(read));
    window.addEventListener('vn-menu-bar-layout-changed', read);
    // removeEventListener needs the very function that was added, which is why read is a constant
    // of the effect.
    return () => {
      end();
      window.removeEventListener('vn-menu-bar-layout-changed', read);
    };
  }, []);
  return layout;
}
