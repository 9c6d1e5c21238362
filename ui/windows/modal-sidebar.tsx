/*
 * Renders the parts of a navigation column and the layout that sets it beside a page. Nothing here
 * keeps state: the caller decides which item is selected, which group is collapsed and which side
 * a narrow window shows, and passes that in again after a click. Groups and items go inside
 * `Sidebar` as children.
 */
import {ChevronDown, type LucideIcon} from 'lucide-react';
import type {ReactNode} from 'react';
import {classes} from '../styles/classes';
import styles from './modal-sidebar.module.css';

interface Box {
  children?: ReactNode;
  className?: string;
}

/** Navigation beside a page. A narrow window shows only the one that `mobileView` names. */
export function SidebarLayout({children, className, mobileView}: Box & {mobileView?: 'list' | 'content'}) {
  // Without `mobileView` neither of the two narrow-window classes is added.
  return (
    <div
      className={classes(
        styles.layout,
        mobileView === 'list' && styles.mobileList,
        mobileView === 'content' && styles.mobileContent,
        className
      )}
    >
      {children}
    </div>
  );
}

interface SidebarProps extends Box {
  ariaLabel: string;
  header?: ReactNode;
  footer?: ReactNode;
  width?: 'default' | 'wide' | 'narrow';
}

/**
 * Header and footer stay outside the `nav`, so the labelled landmark holds only the children.
 */
export function Sidebar({ariaLabel, children, className, header, footer, width = 'default'}: SidebarProps) {
  return (
    <div
      className={classes(
        styles.sidebar,
        width === 'wide' && styles.sidebarWide,
        width === 'narrow' && styles.sidebarNarrow,
        className
      )}
    >
      {header}
      <nav className={styles.items} aria-label={ariaLabel}>
        {children}
      </nav>
      {footer}
    </div>
  );
}

export const SidebarGroup = ({children, className}: Box) => (
  <div className={classes(styles.group, className)}>{children}</div>
);

interface SidebarGroupHeaderProps {
  label?: ReactNode;
  children?: ReactNode;
  collapsible?: boolean;
  /**
   * Changes only the arrow and `aria-expanded`; the caller has to leave out the items of a
   * collapsed group.
   */
  collapsed?: boolean;
  onClick?: () => void;
}

export function SidebarGroupHeader({label, children, collapsible, collapsed, onClick}: SidebarGroupHeaderProps) {
  // A plain heading ignores `onClick` and `collapsed`. In both forms `label` wins over `children`,
  // which also step in for an empty label.
  if (!collapsible) return <h3 className={styles.groupHeader}>{label || children}</h3>;
  return (
    <button
      type="button"
      className={classes(styles.groupHeader, styles.groupHeaderButton)}
      aria-expanded={!collapsed}
      onClick={onClick}
    >
      <ChevronDown size={14} className={classes(styles.groupChevron, collapsed && styles.groupChevronCollapsed)} />
      {label || children}
    </button>
  );
}

interface SidebarItemProps {
  label: string;
  onClick: (event: React.MouseEvent<HTMLButtonElement>) => void;
  icon?: LucideIcon;
  iconSize?: number;
  selected?: boolean;
  /** Shown also when it is 0. */
  count?: number;
  /** Shown above 0. */
  badge?: number;
  statusDot?: ReactNode;
  title?: string;
  /**
   * Ends up on the button, so one `onClick` can serve many items and read it from
   * `event.currentTarget`.
   */
  value?: string;
  trailingAction?: ReactNode;
}

/** The page may have been chosen elsewhere. */
const bringIntoView = (item: HTMLElement | null): void => item?.scrollIntoView({block: 'nearest'});

/**
 * The ref function is the same at each render, so React calls it when an item appears selected or
 * becomes selected, not on other renders. A list the user has scrolled is therefore left where it
 * is. On deselection it gets null and does nothing.
 */
export function SidebarItem(props: SidebarItemProps) {
  // `count` has no default, so that a missing one can be told from 0.
  const {label, onClick, icon: Icon, iconSize = 18, selected, count, badge = 0, statusDot, trailingAction} = props;
  const item = (
    <button
      ref={selected ? bringIntoView : undefined}
      type="button"
      className={classes(styles.item, selected && styles.itemSelected, trailingAction && styles.itemWithTrailing)}
      aria-current={selected ? 'page' : undefined}
      title={props.title || label}
      value={props.value}
      onClick={onClick}
    >
      {Icon && <Icon size={iconSize} className={styles.icon} />}
      {statusDot && <span className={styles.statusDot}>{statusDot}</span>}
      <span className={styles.label}>{label}</span>
      {typeof count === 'number' && <span className={styles.count}>{count}</span>}
      {badge > 0 && <span className={styles.badge}>{badge}</span>}
    </button>
  );
  // The action sits beside the button, since a button may not contain another and a click on it
  // would also run `onClick`. Adding or removing the action changes the outer element, so React
  // builds the button anew.
  if (!trailingAction) return item;
  return (
    <div className={styles.itemWrap}>
      {item}
      <span className={styles.trailingAction}>{trailingAction}</span>
    </div>
  );
}

export const SidebarFooter = ({children, className}: Box) => (
  <div className={classes(styles.footer, className)}>{children}</div>
);

export const SidebarContent = ({children, className}: Box) => (
  <div className={classes(styles.content, className)}>{children}</div>
);
