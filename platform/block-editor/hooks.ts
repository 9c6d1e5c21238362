import type * as Blockly from 'blockly/core';
import type {Option} from './menus';

/**
 * Functions that the page may replace on the published library object. The code of this folder calls them here;
 * library.ts puts the published object in place of these first versions.
 */
interface Hooks {
  /** Every field's menu passes through this function each time it opens. */
  fieldMenu(field: Blockly.Field, options: Option[]): Option[];
  [name: string]: any;
}

export let hooks: Hooks = {fieldMenu: (_field, options) => options};
export function publishHooks(library: object): void { hooks = library as Hooks; }
