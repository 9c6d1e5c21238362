/*
 * Holds the GUI themes as plain data: a translatable name, style variables for the page and
 * colours for the block editor. The light theme names every variable that the others use, while
 * the two dark ones list just what differs from it. In gui-helpers.ts, applyGuiColors lays a
 * theme's colours over the light defaults and puts "--" before each name, and menuBarColor looks
 * up an entry here by the theme's gui key. Nothing here changes after loading, and both sides
 * share these same objects, so readers should copy before they alter anything.
 */
import {defineMessages, type MessageDescriptor} from 'react-intl';

/**
 * One entry of GUI_THEMES. Both colour records map free names to CSS text, so the compiler does
 * not notice a misspelt key: it would simply become one more variable, while the one that was
 * meant keeps its light value. The texts need not be colours; filters, var() references and 'none'
 * stand among them too.
 */
export interface GuiTheme {
  /**
   * A message descriptor and no finished text, so the label can be translated at the place that
   * shows it, in the language in use there.
   */
  name: MessageDescriptor;
  /** Style variables without the leading "--". What dark themes leave out, they take from the light one. */
  guiColors: Record<string, string>;
  /** Colours of the block editor's surfaces; they outrank every block theme. */
  blockColors: Record<string, string>;
}

/**
 * defineMessages hands the descriptors back as they are; the call lets react-intl's tools find
 * them for translation. Translations are looked up by id, so a changed id loses them and the
 * default message appears instead.
 */
const names = defineMessages({
  light: {id: 'zp.theme.gui.light', defaultMessage: 'Light', description: 'Label for the light GUI theme'},
  dark: {id: 'zp.theme.gui.dark', defaultMessage: 'Dark', description: 'Label for the dark GUI theme'},
  midnight: {id: 'zp.theme.gui.midnight', defaultMessage: 'Midnight', description: 'Label for the midnight GUI theme'}
});

/**
 * Must be a key of GUI_THEMES. As the light theme is the one with the full set of variables,
 * falling back to it leaves no gap.
 */
export const DEFAULT_GUI_THEME = 'light';

/**
 * A new variable belongs in the light theme first: one that only a dark theme sets would stay on
 * the page after a change back to light. Many entries refer to others, so the dark themes need not
 * repeat them: paint-input-background follows input-background and so turns '#1e1e1e' by itself.
 * Names tell the role, not the colour: ui-white is '#111111' in the dark theme. '#ffffff26' is
 * white at 38/255, the counterpart of the light theme's black at 0.15. The light theme's
 * blockColors are empty, so there the block theme's own surfaces show.
 */
export const GUI_THEMES: Record<string, GuiTheme> = {
  light: {
    name: names.light,
    guiColors: {
      'color-scheme': 'light', 'ui-primary': 'hsla(215, 100%, 95%, 1)', 'ui-secondary': 'hsla(215, 75%, 95%, 1)',
      'ui-tertiary': 'hsla(215, 50%, 90%, 1)', 'ui-modal-overlay': 'var(--motion-primary-transparent)',
      'ui-modal-background': 'hsla(0, 100%, 100%, 1)', 'ui-modal-foreground': 'hsla(225, 15%, 40%, 1)',
      'ui-modal-header-background': 'var(--looks-secondary)', 'ui-modal-header-foreground': 'hsla(0, 100%, 100%, 1)',
      'ui-white': 'hsla(0, 100%, 100%, 1)', 'ui-black-transparent': 'hsla(0, 0%, 0%, 0.15)',
      'text-primary': 'hsla(225, 15%, 40%, 1)', 'menu-bar-background': 'var(--looks-secondary)',
      'assets-background': '#ffffff', 'input-background': '#ffffff', 'popover-background': '#ffffff',
      'badge-background': '#dbebff', 'badge-border': '#b9d6ff', 'fullscreen-background': '#ffffff',
      'fullscreen-accent': '#e8edf1', 'page-background': '#ffffff', 'page-foreground': '#000000',
      'project-title-inactive': 'var(--ui-white-transparent)', 'project-title-hover': '#ffffff7f',
      'link-color': '#2255dd', 'filter-icon-black': 'none', 'filter-icon-gray': 'grayscale(100%)',
      'filter-icon-white': 'none', 'paint-filter-icon-gray': 'none', 'ui-white-dim': 'hsla(0, 100%, 100%, 0.75)',
      'ui-white-transparent': 'hsla(0, 100%, 100%, 0.25)', 'ui-transparent': 'hsla(0, 100%, 100%, 0)',
      'text-primary-transparent': 'hsla(225, 15%, 40%, 0.75)', 'red-primary': 'hsla(20, 100%, 55%, 1)',
      'red-tertiary': 'hsla(20, 100%, 45%, 1)', 'sound-primary': 'hsla(300, 53%, 60%, 1)',
      'sound-tertiary': 'hsla(300, 48%, 50%, 1)', 'control-primary': 'hsla(38, 100%, 55%, 1)',
      'data-primary': 'hsla(30, 100%, 55%, 1)', 'pen-primary': 'hsla(163, 85%, 40%, 1)',
      'pen-transparent': 'hsla(163, 85%, 40%, 0.25)', 'pen-tertiary': 'hsla(163, 86%, 30%, 1)',
      'error-primary': 'hsla(30, 100%, 55%, 1)', 'error-light': 'hsla(30, 100%, 70%, 1)',
      'error-transparent': 'hsla(30, 100%, 55%, 0.25)', 'extensions-primary': 'hsla(163, 85%, 40%, 1)',
      'extensions-tertiary': 'hsla(163, 85%, 30%, 1)', 'extensions-transparent': 'hsla(163, 85%, 40%, 0.35)',
      'extensions-light': 'hsla(163, 57%, 85%, 1)', 'drop-highlight': 'hsla(215, 100%, 77%, 1)',
      'menu-bar-background-image': 'none', 'menu-bar-foreground': '#ffffff', shadow: 'hsla(0, 0%, 0%, 0.15)',
      'paint-ui-pane-border': 'var(--ui-black-transparent)', 'paint-text-primary': 'var(--text-primary)',
      'paint-form-border': 'var(--ui-black-transparent)', 'paint-looks-secondary': 'var(--looks-secondary)',
      'paint-looks-transparent': 'var(--looks-transparent)', 'paint-input-background': 'var(--input-background)',
      'paint-popover-background': 'var(--popover-background)'
    },
    blockColors: {}
  },
  dark: {
    name: names.dark,
    guiColors: {
      'color-scheme': 'dark', 'ui-primary': '#111111', 'ui-secondary': '#1e1e1e', 'ui-tertiary': '#2e2e2e',
      'ui-modal-overlay': '#333333aa', 'ui-modal-background': '#111111', 'ui-modal-foreground': '#eeeeee',
      'ui-modal-header-background': '#333333', 'ui-modal-header-foreground': '#ffffff', 'ui-white': '#111111',
      'ui-black-transparent': '#ffffff26', 'text-primary': '#eeeeee', 'menu-bar-background': '#333333',
      'assets-background': '#111111', 'input-background': '#1e1e1e', 'popover-background': '#1e1e1e',
      'badge-background': '#16202c', 'badge-border': '#203652', 'fullscreen-background': '#111111',
      'fullscreen-accent': '#111111', 'page-background': '#111111', 'page-foreground': '#eeeeee',
      'project-title-inactive': 'var(--ui-secondary)', 'project-title-hover': '#ffffff3f', 'link-color': '#44aaff',
      'filter-icon-black': 'invert(100%)', 'filter-icon-gray': 'grayscale(100%) brightness(1.7)',
      'filter-icon-white': 'brightness(0) invert(100%)', 'paint-filter-icon-gray': 'brightness(1.7)'
    },
    blockColors: {
      insertionMarker: '#cccccc', workspace: '#1e1e1e', toolboxSelected: '#1e1e1e', toolboxText: '#cccccc',
      toolbox: '#111111', flyout: '#111111', scrollbar: '#666666', valueReportBackground: '#1e1e1e',
      valueReportBorder: '#333333', valueReportForeground: '#eeeeee', contextMenuBackground: '#111111',
      contextMenuBorder: '#ffffff26', contextMenuForeground: '#eeeeee', contextMenuActiveBackground: '#2e2e2e',
      contextMenuDisabledForeground: '#666666', flyoutLabelColor: '#cccccc', checkboxInactiveBackground: '#222222',
      checkboxInactiveBorder: '#c8c8c8', buttonBorder: '#c6c6c6', buttonActiveBackground: '#222222',
      buttonForeground: '#cccccc', zoomIconFilter: 'invert(100%)', gridColor: '#484848'
    }
  },
  midnight: {
    name: names.midnight,
    guiColors: {
      'color-scheme': 'dark', 'ui-primary': '#000000', 'ui-secondary': '#0a0a0a', 'ui-tertiary': '#151515',
      'ui-modal-overlay': '#222222aa', 'ui-modal-background': '#000000', 'ui-modal-foreground': '#eeeeee',
      'ui-modal-header-background': '#222222', 'ui-modal-header-foreground': '#ffffff', 'ui-white': '#000000',
      'ui-black-transparent': '#ffffff26', 'text-primary': '#eeeeee', 'menu-bar-background': '#222222',
      'assets-background': '#000000', 'input-background': '#0a0a0a', 'popover-background': '#0a0a0a',
      'badge-background': '#101820', 'badge-border': '#152638', 'fullscreen-background': '#000000',
      'fullscreen-accent': '#000000', 'page-background': '#000000', 'page-foreground': '#eeeeee',
      'project-title-inactive': 'var(--ui-secondary)', 'project-title-hover': '#ffffff3f', 'link-color': '#44aaff',
      'filter-icon-black': 'invert(100%)', 'filter-icon-gray': 'grayscale(100%) brightness(1.7)',
      'filter-icon-white': 'brightness(0) invert(100%)', 'paint-filter-icon-gray': 'brightness(1.7)'
    },
    blockColors: {
      insertionMarker: '#cccccc', workspace: '#0a0a0a', toolboxSelected: '#0a0a0a', toolboxText: '#cccccc',
      toolbox: '#000000', flyout: '#000000', scrollbar: '#555555', valueReportBackground: '#0a0a0a',
      valueReportBorder: '#222222', valueReportForeground: '#eeeeee', contextMenuBackground: '#000000',
      contextMenuBorder: '#ffffff26', contextMenuForeground: '#eeeeee', contextMenuActiveBackground: '#1a1a1a',
      contextMenuDisabledForeground: '#666666', flyoutLabelColor: '#cccccc', checkboxInactiveBackground: '#111111',
      checkboxInactiveBorder: '#c8c8c8', buttonBorder: '#c6c6c6', buttonActiveBackground: '#111111',
      buttonForeground: '#cccccc', zoomIconFilter: 'invert(100%)', gridColor: '#383838'
    }
  }
};
