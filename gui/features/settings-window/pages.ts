/*
 * Lists the groups and pages of the settings window as data, each page with its id, title, icon
 * and component. Some pages are imported directly and load with this module; the others go through
 * lazyPage, and their code is fetched by a dynamic import. The language, theme, wallpaper and font
 * pages share one such module, although language stands in another group. The pages are created
 * when this module is evaluated, so their component identities stay the same for as long as it is
 * loaded.
 */
import {
  Bug,
  Droplets,
  FlaskConical,
  GitBranch,
  Hourglass,
  Keyboard,
  Languages,
  Monitor,
  Palette,
  PanelTop,
  Pencil,
  SlidersHorizontal,
  Sparkles,
  Type,
  Variable,
  Wallpaper,
  type LucideIcon
} from 'lucide-react';
import {createElement, type ComponentType} from 'react';
import type {MessageDescriptor} from 'react-intl';
import {lazyComponent} from '../../../ui/controls/lazy-component';
import {Spinner} from '../../../ui/controls/spinner';
import {DesktopPage} from './desktop-page';
import {EditorPage} from './editor-page';
import {ExperimentalPage} from './experimental-page';
import {GeneralPage} from './general-page';
import {MenuBarPage} from './menu-bar-page';
import styles from './settings.module.css';

/**
 * What is needed to list a page and to draw it. Title and icon are here and not in the page's own
 * module, so a lazy page can be listed before its code is loaded.
 */
interface SettingsPage {
  /**
   * Distinct among the pages. A group may have the same id as one of its pages, as general and
   * desktop do, so the two kinds must not be looked up in one map.
   */
  id: string;
  title: MessageDescriptor;
  icon: LucideIcon;
  /**
   * Takes no required props: a page gets its data from the store or the preferences by itself.
   */
  Page: ComponentType;
}

/**
 * A heading with its pages, in the order they are written.
 */
interface SettingsGroup {
  id: string;
  title: MessageDescriptor;
  /**
   * A function, so that the question is put when it is called and not when this module loads. Only
   * the desktop group sets it.
   */
  isOffered?: () => boolean;
  pages: readonly SettingsPage[];
}

/**
 * Wraps a loader whose module has the page as its default export, and gives lazyComponent a
 * spinner to go with it. Call it at module level only: called while rendering, it would make a new
 * component each time, and React would drop the page's state. A page that is a named export has to
 * be put under default first, as appearance does.
 */
const lazyPage = (load: () => Promise<{default: ComponentType}>): ComponentType =>
  lazyComponent(load, createElement(Spinner, {className: styles.loading}));

/** These load together, so that moving among them loads nothing more. */
const appearance = (name: 'LanguagePage' | 'ThemePage' | 'WallpaperPage' | 'FontsPage') =>
  lazyPage(async () => ({default: (await import('./appearance-pages'))[name]}));

/** The sidebar of the settings. A feature's page is an entry here, its code its own. */
export const settingsGroups: readonly SettingsGroup[] = [
  {
    id: 'general',
    title: {id: 'vn.settings.groupGeneral', defaultMessage: 'General'},
    pages: [
      {
        id: 'general',
        icon: SlidersHorizontal,
        Page: GeneralPage,
        title: {id: 'vn.settings.general', defaultMessage: 'General'}
      },
      {
        id: 'language',
        icon: Languages,
        Page: appearance('LanguagePage'),
        title: {id: 'gui.menuBar.language', defaultMessage: 'Language'}
      },
      {
        id: 'shortcuts',
        icon: Keyboard,
        Page: lazyPage(() => import('./shortcuts-page')),
        title: {id: 'zp.menuBar.keyboardShortcuts', defaultMessage: 'Keyboard Shortcuts'}
      }
    ]
  },
  {
    id: 'appearance',
    title: {id: 'vn.settings.groupAppearance', defaultMessage: 'Appearance'},
    pages: [
      {
        id: 'theme',
        icon: Palette,
        Page: appearance('ThemePage'),
        title: {id: 'zp.menuBar.theme', defaultMessage: 'Theme'}
      },
      {
        id: 'wallpaper',
        icon: Wallpaper,
        Page: appearance('WallpaperPage'),
        title: {id: 'zp.menuBar.wallpaper', defaultMessage: 'Wallpaper'}
      },
      {
        id: 'fonts',
        icon: Type,
        Page: appearance('FontsPage'),
        title: {id: 'zp.menuBar.fonts', defaultMessage: 'Fonts'}
      },
      {
        id: 'frostedGlass',
        icon: Droplets,
        Page: lazyPage(() => import('./frosted-glass-page')),
        title: {id: 'ov.frostedGlass.pageTitle', defaultMessage: 'Frosted Glass'}
      },
      {
        id: 'editor',
        icon: Pencil,
        Page: EditorPage,
        title: {id: 'vn.settings.editor', defaultMessage: 'Editor'}
      },
      {
        id: 'styles',
        icon: Sparkles,
        Page: lazyPage(() => import('./styles-page')),
        title: {id: 'vn.settings.styles', defaultMessage: 'Styles'}
      },
      {
        id: 'menuBar',
        icon: PanelTop,
        Page: MenuBarPage,
        title: {id: 'vn.settings.menuBar', defaultMessage: 'Menu Bar'}
      },
      {
        id: 'loadingScreen',
        icon: Hourglass,
        Page: lazyPage(() => import('./loading-screen-page')),
        title: {id: 'vn.settings.loadingScreen', defaultMessage: 'Loading Screen'}
      }
    ]
  },
  {
    id: 'tools',
    title: {id: 'vn.settings.groupTools', defaultMessage: 'Tools'},
    pages: [
      {
        id: 'versionControl',
        icon: GitBranch,
        Page: lazyPage(() => import('../version-control/settings-page')),
        title: {id: 'vn.settings.versionControl', defaultMessage: 'Version Control'}
      },
      {
        id: 'variableManager',
        icon: Variable,
        Page: lazyPage(() => import('../variable-manager/settings-page')),
        title: {id: 'vn.settings.variableManager', defaultMessage: 'Variable Manager'}
      },
      {
        id: 'debugger',
        icon: Bug,
        Page: lazyPage(() => import('../addons/debugger/settings-page')),
        title: {id: 'zp.menuBar.debugger', defaultMessage: 'Debugger'}
      }
    ]
  },
  {
    id: 'desktop',
    title: {id: 'vn.settings.groupDesktop', defaultMessage: 'Desktop'},
    // Asks only whether EditorPreload is there, not what it can do. In a page without it the
    // comparison gives false and raises no error, since a missing property of window reads as
    // undefined.
    isOffered: () => window.EditorPreload !== undefined,
    pages: [
      {
        id: 'desktop',
        icon: Monitor,
        Page: DesktopPage,
        title: {id: 'vn.settings.desktop', defaultMessage: 'Desktop'}
      }
    ]
  },
  {
    id: 'advanced',
    title: {id: 'vn.settings.groupAdvanced', defaultMessage: 'Advanced'},
    pages: [
      {
        id: 'experimental',
        icon: FlaskConical,
        Page: ExperimentalPage,
        title: {id: 'vn.settings.experimental', defaultMessage: 'Experimental'}
      }
    ]
  }
];
