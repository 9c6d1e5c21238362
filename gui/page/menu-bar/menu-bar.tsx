/*
 * Puts together the bar at the top of the editor: menus, title, features' items and account items,
 * each shown as the props allow. useNarrowBar watches the bar's width and, when it is narrow, a
 * More button folds the group of menus in and out. That group stays mounted either way and only
 * its classes change, so its menus keep their state. The fold function is handed down through
 * CloseMenu, which lets the menus inside close the unfolded group.
 */
import {File, Menu, Pencil, Wrench} from 'lucide-react';
import {useCallback, useEffect, useRef, useState, useSyncExternalStore} from 'react';
import {defineMessages, useIntl} from 'react-intl';
import type {EditorProps} from '../../base/editor-props';
import {usePressOutside} from '../../../ui/hooks/use-press-outside';
import {classes} from '../../../ui/styles/classes';
import {CloseMenu} from '../../../ui/menus/menu-list';
import {applyMenuBarLayoutStyles} from '../../../ui/preferences/menu-bar-layout';
import {getMenuBarSetting, subscribeMenuBarSettings} from '../../../ui/preferences/menu-bar-settings';
import {features} from '../features';
import {useAppSelector} from '../../base/reducers/app-state';
import {BookmarksMenu} from '../../features/bookmarks/bookmarks-menu';
import {BlockCountItem} from '../../features/project-statistics/block-count';
import {AuthorLine} from './author-line';
import {CommandMenu} from './command-menu';
import {Logo} from './logo';
import {ModeMenu} from './mode-menu';
import {ProjectTitleField} from './project-title-field';
import {ShareItem} from './share-item';
import {AboutItem, ErrorsMenu, RemixItem, SettingsMenuItem, Toast} from './small-items';
import {ProjectViewCounter} from './view-counter';
import styles from '../../base/menu-bar/menu-bar.module.css';

/** A narrower bar folds its menus away. */
const NARROW = 900;

const messages = defineMessages({
  file: {id: 'gui.menuBar.file', defaultMessage: 'File'},
  edit: {id: 'gui.menuBar.edit', defaultMessage: 'Edit'},
  tools: {id: 'gui.menuBar.tools', defaultMessage: 'Tools'}
});

export function MenuBar(props: EditorProps) {
  // Files, theme and language are allowed unless a prop says false. canEditTitle has no default,
  // so leaving it out shows the author line instead of the title field. One of theme and language
  // is enough for the settings item.
  const {canManageFiles = true, canEditTitle, canChangeTheme = true, canChangeLanguage = true, isTotallyNormal} = props;
  const bar = useRef<HTMLElement>(null);
  const align = useAppSelector(state => state.scratchGui.theme.theme.menuBarAlign);
  // The setting lives outside React, and its value is used as the name of a style class, as is the
  // alignment from the theme.
  const labels = useSyncExternalStore(subscribeMenuBarSettings, () => getMenuBarSetting('menu_labels'));
  const {isNarrow, isUnfolded, more, setIsUnfolded, fold} = useNarrowBar(bar);
  const moreText = useIntl().formatMessage({id: 'zp.menuBar.moreMenu', defaultMessage: 'More'});
  // Runs once after mounting. The function is passed as the effect itself, so anything it returns
  // is taken as the cleanup.
  useEffect(applyMenuBarLayoutStyles, []);
  return (
    <header ref={bar} className={classes(styles['menu-bar'], styles[align], styles[labels], isNarrow && styles.narrow)}>
      <div className={styles['main-menu']}>
        <span className={styles.home} data-vn-item="__home">
          <Logo />
        </span>
        {isNarrow && (
          <div className={classes(styles['menu-bar-item'], isUnfolded && styles.active)}>
            <button
              ref={more}
              type="button"
              className={styles.opener}
              title={moreText}
              aria-label={moreText}
              aria-expanded={isUnfolded}
              onClick={() => setIsUnfolded(!isUnfolded)}
            >
              <Menu size={20} />
            </button>
          </div>
        )}
        <div className={classes(styles['file-group'], isUnfolded && styles.unfolded)}>
          <CloseMenu value={fold}>
            <ErrorsMenu />
            {canManageFiles && <CommandMenu menu="file" icon={File} label={messages.file} />}
            <CommandMenu menu="edit" icon={Pencil} label={messages.edit} />
            {isTotallyNormal && <ModeMenu />}
            <CommandMenu menu="tools" icon={Wrench} label={messages.tools} />
            <BookmarksMenu />
            {(canChangeTheme || canChangeLanguage) && <SettingsMenuItem />}
          </CloseMenu>
        </div>
        <span className={styles.divider} data-vn-item="__divider" />
        {canEditTitle ? <ProjectTitleField /> : <AuthorLine />}
        <ProjectViewCounter />
        {features.map(({BarItem}, i) => BarItem && <BarItem key={i} />)}
        <BlockCountItem />
        <ShareItem {...props} />
        {props.canRemix && <RemixItem />}
      </div>
      <div className={styles['account-group']} data-vn-item="__account-group">
        <AboutItem onClickAbout={props.onClickAbout} />
        {features.map(({AccountItem}, i) => AccountItem && <AccountItem key={i} />)}
      </div>
      <Toast />
    </header>
  );
}

/**
 * Keeps two states apart: whether the bar is narrow, which its size decides, and whether the menus
 * are unfolded, which the user decides. Unfolding means something only in a narrow bar.
 */
function useNarrowBar(bar: React.RefObject<HTMLElement | null>) {
  const [isNarrow, setIsNarrow] = useState(false);
  const [isUnfolded, setIsUnfolded] = useState(false);
  const more = useRef<HTMLButtonElement>(null);
  // Puts the focus back on the More button, as the element that had it may be folded away. In a
  // wide bar there is no such button, hence the optional call. useCallback keeps the function the
  // same, so the key listener below is not renewed at each render.
  const fold = useCallback(() => {
    setIsUnfolded(false);
    more.current?.focus();
  }, []);
  useEffect(() => {
    const observer = new ResizeObserver(([{contentRect}]) => {
      // The observed box has eight pixels of padding on each side.
      setIsNarrow(contentRect.width + 16 < NARROW);
      // A bar that has become wide forgets the unfolding, or its menus would stand open when it
      // next gets narrow. A content width of 884 gives 884 + 16 = 900 and is wide; 883 is still
      // narrow.
      if (contentRect.width + 16 >= NARROW) setIsUnfolded(false);
    });
    // An observer also reports once when it starts, which corrects the initial guess that the bar
    // is wide.
    observer.observe(bar.current!);
    return () => observer.disconnect();
  }, [bar]);
  // Unlike fold this leaves the focus alone, because the press has chosen its own place. The More
  // button lies inside the bar, so pressing it is left to its own click handler.
  usePressOutside(bar, isUnfolded, () => setIsUnfolded(false));
  useEffect(() => {
    // The listener exists only while the menus are unfolded, so at other times Escape passes
    // through untouched.
    if (!isUnfolded) return undefined;
    const listen = (event: KeyboardEvent): void => {
      if (event.key !== 'Escape') return;
      // Keeps this Escape from listeners further up, on the document or the window, so that one
      // press does not close something else too.
      event.stopPropagation();
      fold();
    };
    // Whoever uses the mouse may have the focus nowhere.
    document.body.addEventListener('keydown', listen);
    return () => document.body.removeEventListener('keydown', listen);
  }, [isUnfolded, fold]);
  return {isNarrow, isUnfolded, more, setIsUnfolded, fold};
}
