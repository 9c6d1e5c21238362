import {ChevronDown, type LucideIcon} from 'lucide-react';
import {useContext, useRef, useSyncExternalStore, type KeyboardEvent, type ReactNode} from 'react';
import {useIntl, type MessageDescriptor} from 'react-intl';
import {useArrowKeys} from '../../../ui/hooks/use-arrow-keys';
import {usePressOutside} from '../../../ui/hooks/use-press-outside';
import {AnimatedMenuList, CloseMenu} from '../../../ui/menus/menu-list';
import {getMenuBarSetting, subscribeMenuBarSettings} from '../../../ui/preferences/menu-bar-settings';
import {classes} from '../../../ui/styles/classes';
import menuStyles from './menu-bar-menu.module.css';
import barStyles from './menu-bar.module.css';

interface MenuOpenerProps {
  /** The item's id for the order and visibility that the user chose. */
  dataItem: string;
  icon?: LucideIcon;
  /** In place of the icon. */
  picture?: ReactNode;
  /** Without a label the menu shows its icon alone, named by `title`. */
  label?: MessageDescriptor;
  title?: string;
  open: boolean;
  onOpen: () => void;
  onClose: () => void;
  /** Stays open whatever the user presses elsewhere. */
  disableClose?: boolean;
  place?: 'left' | 'right';
  children: ReactNode;
}

/** What had the focus when the user pressed a menu, which gets it back. Whoever comes by keys stays in the bar. */
let workplace: HTMLElement | null = null;

/** A menu of the bar: the item that opens it, and its entries. */
export function MenuOpener(props: MenuOpenerProps) {
  const {
    dataItem,
    icon: Icon,
    picture,
    label,
    title,
    open,
    onOpen,
    onClose,
    disableClose = false,
    place,
    children
  } = props;
  const item = useRef<HTMLDivElement>(null);
  const hasIconsOnly = useSyncExternalStore(
    subscribeMenuBarSettings,
    () => getMenuBarSetting('menu_labels') === 'icons'
  );
  const {formatMessage} = useIntl();
  const text = label && formatMessage(label);
  const moveWithin = useArrowKeys(item);
  const closeOuter = useContext(CloseMenu);

  usePressOutside(item, open && !disableClose, onClose);

  const close = (): void => {
    onClose();
    const goal = workplace?.isConnected ? workplace : item.current!.querySelector('button')!;
    if (goal === document.body) (document.activeElement as HTMLElement | null)?.blur();
    else goal.focus({preventScroll: true});
  };
  const closeAll = (): void => {
    close();
    closeOuter();
  };
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.key === 'Escape' && open) close();
    else if (event.key === 'ArrowDown' && !open) onOpen();
    else if (event.key === 'Tab' && open) onClose();
    else if (event.key === 'ArrowRight' || event.key === 'ArrowLeft') openNeighbour(item.current!, event.key, open);
    else {
      if (open) moveWithin(event);
      return;
    }
    if (event.key !== 'Tab') event.preventDefault();
    event.stopPropagation();
  };
  return (
    <div
      ref={item}
      className={classes(barStyles['menu-bar-item'], open && barStyles.active)}
      data-vn-item={dataItem}
      onKeyDown={onKeyDown}
    >
      <button
        type="button"
        className={barStyles.opener}
        aria-haspopup="menu"
        aria-expanded={open}
        title={title ?? (hasIconsOnly ? text : undefined)}
        aria-label={title ?? text}
        onPointerDown={() => {
          const place = document.activeElement as HTMLElement | null;
          if (!place?.closest('header :is([aria-haspopup], [role="menu"])')) workplace = place;
        }}
        onClick={({detail}) => {
          if (detail === 0) workplace = null;
          if (open) onClose();
          else onOpen();
        }}
      >
        {picture}
        {Icon && <Icon size={16} />}
        {label && <span className={barStyles.label}>{text}</span>}
        {label && <ChevronDown size={12} className={barStyles.caret} />}
      </button>
      <div className={menuStyles['menu-bar-menu']}>
        <CloseMenu value={closeAll}>
          <AnimatedMenuList open={open} place={place}>
            {children}
          </AnimatedMenuList>
        </CloseMenu>
      </div>
    </div>
  );
}

/** Left and right go through the menus of the bar, and take an open one along. */
function openNeighbour(item: HTMLElement, key: string, isOpen: boolean): void {
  const buttons = [
    ...item.closest('header')!.querySelectorAll<HTMLElement>('[data-vn-item] > [aria-haspopup="menu"]')
  ].filter(button => button.offsetWidth > 0);
  const at = buttons.indexOf(item.querySelector('button')!);
  const next = buttons.at((at + (key === 'ArrowRight' ? 1 : -1)) % buttons.length)!;
  next.focus();
  if (isOpen) next.click();
}
