/*
 * Lists the commands that save, load, package and create projects, as records without logic of
 * their own. What each one does comes from byOperation, which is given the name of an operation
 * and whose result is spread into the record. Fields written after that spread win over fields of
 * the same name in it, so their position in the record matters.
 */
import {AppWindow, Copy, Download, FilePlus, FolderOpen, Package, Save, Shuffle} from 'lucide-react';
import type {Command} from '../../base/commands/command';
import {byOperation} from '../../base/commands/operations';

/**
 * Saving is split in two: 'save' carries the key and 'saveNow' the place in the menu, joined by
 * keyOf, which holds the id of the command that has the key; 'createCopy' points to 'saveAsCopy'
 * in the same way. An id that is renamed must be renamed in keyOf, too. No two records share a
 * pair of menu numbers.
 */
export const fileCommands: Command[] = [
  {
    id: 'save',
    key: 'Ctrl+S',
    category: 'file',
    action: ['callback', 'saveSmart'],
    ...byOperation('saveSmart'),
    // The browser would save or open the page itself.
    whileTyping: true,
    label: {id: 'shortcut.save', defaultMessage: 'Save'}
  },
  {
    id: 'saveAsCopy',
    key: 'Ctrl+Shift+S',
    category: 'file',
    action: ['redux', 'saveProjectAsCopy'],
    ...byOperation('saveProjectAsCopy'),
    label: {id: 'shortcut.saveAsCopy', defaultMessage: 'Save As Copy'}
  },
  {
    id: 'loadFromComputer',
    key: 'Ctrl+O',
    category: 'file',
    action: ['callback', 'loadFromComputer'],
    ...byOperation('loadFromComputer'),
    whileTyping: true,
    label: {id: 'shortcut.loadFromComputer', defaultMessage: 'Load from Computer'},
    menu: ['file', 4, 1],
    icon: FolderOpen,
    menuLabel: {id: 'gui.menuBar.loadFromComputer', defaultMessage: 'Load from your computer'}
  },
  {
    id: 'packageProject',
    key: 'Ctrl+P',
    category: 'file',
    action: ['callback', 'openPackager'],
    ...byOperation('openPackager'),
    label: {id: 'shortcut.packageProject', defaultMessage: 'Package Project'},
    menu: ['file', 5, 1],
    icon: Package,
    menuLabel: {id: 'zp.menuBar.package', defaultMessage: 'Package project'}
  },
  {
    id: 'newProject',
    menu: ['file', 1, 1],
    icon: FilePlus,
    ...byOperation('newProject'),
    label: {id: 'gui.menuBar.new', defaultMessage: 'New'}
  },
  {
    id: 'newWindow',
    menu: ['file', 1, 2],
    icon: AppWindow,
    ...byOperation('openNewWindow'),
    label: {id: 'zp.menuBar.newWindow', defaultMessage: 'New window'}
  },
  {
    id: 'saveNow',
    menu: ['file', 2, 1],
    icon: Save,
    keyOf: 'save',
    ...byOperation('saveNow'),
    label: {id: 'gui.menuBar.saveNow', defaultMessage: 'Save now'}
  },
  {
    id: 'createCopy',
    menu: ['file', 2, 2],
    icon: Copy,
    keyOf: 'saveAsCopy',
    ...byOperation('createCopy'),
    label: {id: 'gui.menuBar.saveAsCopy', defaultMessage: 'Save as a copy'}
  },
  {
    id: 'remix',
    menu: ['file', 2, 3],
    icon: Shuffle,
    ...byOperation('remix'),
    label: {id: 'gui.menuBar.remix', defaultMessage: 'Remix'}
  },
  {
    id: 'saveToComputer',
    menu: ['file', 4, 2],
    icon: Download,
    ...byOperation('saveToComputer'),
    label: {id: 'gui.menuBar.saveToComputer', defaultMessage: 'Save to your computer'}
  }
];
