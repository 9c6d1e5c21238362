/*
 * Holds smaller pieces of the menu bar, each of which reads what it needs from the store and
 * dispatches its own actions. The menus keep their open state in the store, so opening and closing
 * go through actions and come back as a prop. Two pieces draw nothing when there is nothing to
 * offer: the errors without an entry, the about item without a handler. The toast draws no
 * elements of its own and hands its message to the notification system instead.
 */
import {Code, Info, Monitor, Settings, Shield, Shuffle, TriangleAlert} from 'lucide-react';
import {useContext, useEffect} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import type {AboutEntry, EditorProps} from '../../base/editor-props';
import {addresses} from '../../../ui/desktop/brand';
import {CloseMenu, MenuEntry, MenuGroup, MenuLinkEntry} from '../../../ui/menus/menu-list';
import {useAppDispatch, useAppSelector} from '../../base/reducers/app-state';
import {
  aboutMenuOpen,
  closeAboutMenu,
  closeErrorsMenu,
  errorsMenuOpen,
  openAboutMenu,
  openErrorsMenu
} from '../../base/reducers/menus';
import {openSettingsModal} from '../../base/reducers/modals';
import {startRemixing} from '../../base/reducers/project-state';
import {hideToast} from '../../base/reducers/toast';
import {NotificationSystem, type NotificationType} from '../../../ui/notices/notification-system';
import {MenuOpener} from '../../base/menu-bar/menu-opener';
import barStyles from '../../base/menu-bar/menu-bar.module.css';
import styles from './settings-menu.module.css';

/**
 * Opens the settings window rather than a menu. The surrounding menu's close function comes from
 * context and is called before the window is asked for.
 */
export function SettingsMenuItem() {
  const dispatch = useAppDispatch();
  const close = useContext(CloseMenu);
  const label = useIntl().formatMessage({id: 'vn.menuBar.settings', defaultMessage: 'Settings'});
  const open = (): void => {
    close();
    dispatch(openSettingsModal());
  };
  return (
    <div className={barStyles['menu-bar-item']} data-vn-item="settings">
      <button type="button" className={barStyles.opener} title={label} aria-label={label} onClick={open}>
        <Settings size={16} />
        <span className={`${barStyles.label} ${styles['dropdown-label']}`}>{label}</span>
      </button>
    </div>
  );
}

export function RemixItem() {
  const dispatch = useAppDispatch();
  return (
    <div className={barStyles['menu-bar-item']} data-vn-item="remix">
      <button type="button" className={barStyles.opener} onClick={() => dispatch(startRemixing())}>
        <Shuffle size={16} />
        <FormattedMessage id="gui.menuBar.remix" defaultMessage="Remix" />
      </button>
    </div>
  );
}

/** Scripts that could not be compiled, or failed. Shows only when there are some. */
export function ErrorsMenu() {
  const dispatch = useAppDispatch();
  const errors = useAppSelector(state => state.scratchGui.zp.compileErrors);
  const open = useAppSelector(errorsMenuOpen);
  const title = useIntl().formatMessage({id: 'zp.menuBar.errors', defaultMessage: 'Script errors'});
  // This return has to stay below the hooks, since React needs the same hooks to run in each
  // render, with or without errors.
  if (errors.length === 0) return null;
  return (
    <MenuOpener
      dataItem="__errors"
      icon={TriangleAlert}
      title={title}
      open={open}
      onOpen={() => dispatch(openErrorsMenu())}
      onClose={() => dispatch(closeErrorsMenu())}
    >
      {addresses.feedback && (
        <MenuGroup>
          <MenuLinkEntry href={addresses.feedback}>
            <FormattedMessage id="zp.menuBar.reportError1" defaultMessage="Some scripts encountered errors." />
          </MenuLinkEntry>
          <MenuLinkEntry href={addresses.feedback}>
            <FormattedMessage id="zp.menuBar.reportError2" defaultMessage="This is a bug. Please report it." />
          </MenuLinkEntry>
        </MenuGroup>
      )}
      <MenuGroup>
        {errors.map(({id, sprite, error}) => (
          <MenuEntry key={id} wraps>
            <FormattedMessage
              id="zp.menuBar.compileError"
              defaultMessage="{sprite}: {error}"
              values={{sprite, error}}
            />
          </MenuEntry>
        ))}
      </MenuGroup>
    </MenuOpener>
  );
}

/**
 * The keys are the values that an entry's icon may have. A new kind of icon in the entries needs
 * its line here.
 */
const aboutIcons = {computer: Monitor, shield: Shield, info: Info, code: Code};

/**
 * What the page gives as onClickAbout decides the look: nothing gives no item, a function gives a
 * plain button, and an array gives a menu with one line per entry.
 */
export function AboutItem({onClickAbout}: Pick<EditorProps, 'onClickAbout'>) {
  const dispatch = useAppDispatch();
  const open = useAppSelector(aboutMenuOpen);
  const title = useIntl().formatMessage({id: 'vn.menuBar.about', defaultMessage: 'About'});
  if (!onClickAbout) return null;
  // Past this check the value is an array, which the map below relies on. Titles serve as keys
  // there, so two entries should not share one.
  if (!Array.isArray(onClickAbout)) {
    return (
      <div className={barStyles['menu-bar-item']} data-vn-item="about">
        <button type="button" className={barStyles.opener} title={title} aria-label={title} onClick={onClickAbout}>
          <Info size={16} />
        </button>
      </div>
    );
  }
  return (
    <MenuOpener
      dataItem="about"
      icon={Info}
      title={title}
      place="left"
      open={open}
      onOpen={() => dispatch(openAboutMenu())}
      onClose={() => dispatch(closeAboutMenu())}
    >
      <MenuGroup>
        {onClickAbout.map((entry: AboutEntry) => (
          <MenuEntry key={entry.title} icon={aboutIcons[entry.icon]} onClick={entry.onClick}>
            {entry.title}
          </MenuEntry>
        ))}
      </MenuGroup>
    </MenuOpener>
  );
}

/** The store's toast appears among the notices. */
export function Toast() {
  const {visible, message, type, seq} = useAppSelector(state => state.scratchGui.toast);
  const dispatch = useAppDispatch();
  useEffect(() => {
    // An empty message shows nothing, even if the store calls the toast visible.
    if (!visible || !message) return undefined;
    const id = NotificationSystem.show(message, type as NotificationType);
    // The store is told to hide the toast after the same time that the notification system uses by
    // default, so that the two do not drift apart.
    const timer = setTimeout(() => dispatch(hideToast()), NotificationSystem.defaultDuration);
    // Runs when one of the values below changes and when the component goes away. The old timer
    // must go first, or it would hide the toast that follows too early.
    return () => {
      clearTimeout(timer);
      NotificationSystem.dismiss(id);
    };
  }, [visible, message, type, seq, dispatch]);
  return null;
}
