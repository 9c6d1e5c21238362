/*
 * Keeps an open flag for each menu and lets a tree decide which flags fall when another menu
 * opens. The state itself is flat; the nesting lives in `root`, which the reducer searches by id
 * for each open or close action. A menu has to stand in `menuIds` and in the tree: without a place
 * in the tree, its actions change nothing.
 */
import {reducerTable} from './reducer-table';

const menuIds = [
  'aboutMenu',
  'accountMenu',
  'editMenu',
  'fileMenu',
  'languageMenu',
  'loginMenu',
  'modeMenu',
  'settingsMenu',
  'accentMenu',
  'guiMenu',
  'menubarAlignMenu',
  'wallpaperMenu',
  'fontsMenu',
  'blocksThemeMenu',
  'customThemesMenu',
  'errorsMenu',
  'workspaceBookmarksMenu',
  'editorMenu',
  'toolsMenu',
  'iconPackMenu'
] as const;
export type MenuId = (typeof menuIds)[number];
export type MenusState = Record<MenuId, boolean>;

export const initialState = Object.fromEntries(menuIds.map(id => [id, false])) as MenusState;

/** At most one menu of a level is open: opening one closes its siblings and all below them. */
export class MenuNode {
  children: MenuNode[] = [];
  parent: MenuNode | null = null;
  constructor(readonly id: string) {}

  /**
   * Links both ways, as `descendants` walks down and `siblings` looks up. It returns the parent,
   * not the child, so chained calls add to the same node.
   */
  addChild(node: MenuNode): this {
    this.children.push(node);
    node.parent = this;
    return this;
  }

  /**
   * Depth first and without the node itself; the reducer adds that where it means the whole
   * branch.
   */
  descendants(): MenuNode[] {
    return this.children.flatMap(child => [child, ...child.descendants()]);
  }

  siblings(): MenuNode[] {
    return this.parent?.children.filter(child => child.id !== this.id) ?? [];
  }

  findById(id: string): MenuNode | undefined {
    return this.id === id ? this : this.descendants().find(node => node.id === id);
  }
}

/**
 * Builds one level only: the children are plain ids and get no children of their own.
 */
const menu = (id: string, ...children: string[]): MenuNode =>
  children.reduce((node, child) => node.addChild(new MenuNode(child)), new MenuNode(id));

const root = new MenuNode('root')
  .addChild(menu('errorsMenu'))
  .addChild(
    menu(
      'settingsMenu',
      'languageMenu',
      'customThemesMenu',
      'accentMenu',
      'guiMenu',
      'menubarAlignMenu',
      'wallpaperMenu',
      'fontsMenu',
      'blocksThemeMenu',
      'iconPackMenu'
    )
  )
  .addChild(menu('fileMenu'))
  .addChild(menu('workspaceBookmarksMenu'))
  .addChild(menu('editMenu'))
  .addChild(menu('editorMenu'))
  .addChild(menu('toolsMenu'))
  .addChild(menu('modeMenu'))
  .addChild(menu('loginMenu'))
  .addChild(menu('accountMenu'))
  .addChild(menu('aboutMenu'));

const OPEN_MENU = 'scratch-gui/menus/OPEN_MENU';
const CLOSE_MENU = 'scratch-gui/menus/CLOSE_MENU';
const closed = (nodes: MenuNode[]) => Object.fromEntries(nodes.map(node => [node.id, false]));

export default reducerTable(initialState, {
  [OPEN_MENU]: (state, action) => {
    const node = root.findById(action.menu);
    // `root` can be found like any other node but is no menu; without this test its id would
    // become a flag in the state.
    if (!node || node === root) return state;
    // With `settingsMenu` and `accentMenu` open, opening `guiMenu` closes `accentMenu` and leaves
    // the parent open, while opening `fileMenu` closes both. The parent's flag is not touched, so
    // a submenu does not open its parent.
    return {...state, ...closed(node.siblings().flatMap(other => [other, ...other.descendants()])), [node.id]: true};
  },
  [CLOSE_MENU]: (state, action) => {
    const node = root.findById(action.menu);
    // The branch below closes too, or a submenu would still count as open when its parent opens
    // again.
    return node && node !== root ? {...state, ...closed([node, ...node.descendants()])} : state;
  }
});

export const openMenu = (menu: MenuId) => ({type: OPEN_MENU, menu});
export const closeMenu = (menu: MenuId) => ({type: CLOSE_MENU, menu});

const opener = (id: MenuId) => () => openMenu(id);
const closer = (id: MenuId) => () => closeMenu(id);
const isOpen =
  (id: MenuId) =>
  (state: {scratchGui: {menus: MenusState}}): boolean =>
    state.scratchGui.menus[id];

export const openAboutMenu = opener('aboutMenu');
export const openEditMenu = opener('editMenu');
export const openFileMenu = opener('fileMenu');
export const openModeMenu = opener('modeMenu');
export const openErrorsMenu = opener('errorsMenu');

export const closeAboutMenu = closer('aboutMenu');
export const closeFileMenu = closer('fileMenu');
export const closeModeMenu = closer('modeMenu');
export const closeErrorsMenu = closer('errorsMenu');

export const aboutMenuOpen = isOpen('aboutMenu');
export const modeMenuOpen = isOpen('modeMenu');
export const errorsMenuOpen = isOpen('errorsMenu');
