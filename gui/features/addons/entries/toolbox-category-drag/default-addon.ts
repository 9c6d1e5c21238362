/*
 * Lets the user reorder the categories of the block palette by dragging or with Alt and the arrow
 * keys. Both ways end in move, which stores the order in the project and renews the palette; a
 * hook on the palette's XML then sorts the categories by that order. The order is shared by all of
 * these and replaced when a loaded project brings its own.
 */
import type {Userscript} from '../../api';
import {dragRows} from './drag-rows';
import {readOrder, writeOrder} from './stored-order';
import style from './userstyle.css?inline';

/**
 * Takes the id from the class name: 'scratchCategoryId-motion' gives 'motion'. Undefined for a row
 * without such a class.
 */
const idOf = (row: HTMLElement): string | undefined =>
  /scratchCategoryId-(\S+)/.exec(row.querySelector('.scratchCategoryMenuItem')?.className ?? '')?.[1];

const run: Userscript = ({addon}) => {
  const {vm} = addon.tab.traps;
  /** Stays for projects that have none. */
  let order = readOrder(vm);
  return addon.tab.whileCodeArea((workspace, {points}) => {
    const toolbox = workspace.getToolbox()!;
    const list = toolbox.HtmlDiv as HTMLElement;
    const rows = (): HTMLElement[] => [...list.querySelectorAll<HTMLElement>('.blocklyTreeRow')];

    const move = (row: HTMLElement, before: HTMLElement | null): void => {
      const id = idOf(row);
      if (!id) return;
      const all = rows();
      const others = all.filter(one => one !== row);
      // The row is already taken out, so the place is counted among the others: D before B in A,
      // B, C, D gives A, D, B, C. Null puts it last.
      others.splice(before ? others.indexOf(before) : others.length, 0, row);
      // Dropped where it was: nothing is written, and the project stays unchanged.
      if (others.indexOf(row) === all.indexOf(row)) return;
      order = others.flatMap(one => idOf(one) ?? []);
      writeOrder(vm, order);
      addon.tab.renewPalette();
      // The id was read before the renewal, so the moved category can be selected again
      // afterwards.
      toolbox.setSelectedCategoryById(id);
    };
    const press = (event: KeyboardEvent): void => {
      const step = {ArrowUp: -1, ArrowDown: 1}[event.key];
      const all = rows();
      const at = all.findIndex(row => idOf(row) === toolbox.getSelectedCategoryId());
      // Without Alt the arrows keep their usual meaning, and at either end there is no row to
      // pass.
      if (!event.altKey || !step || !all[at + step]) return;
      event.preventDefault();
      event.stopPropagation();
      // Going down from place 1 means standing before the row at 3, which passes the one at 2. If
      // there is no such row, null puts it at the end.
      move(all[at], all[step > 0 ? at + 2 : at - 1] ?? null);
    };
    // Listens in the capture phase, to come before handlers further in.
    list.addEventListener('keydown', press, true);

    const ends = [
      dragRows(list, move),
      // Other addons have added their categories by then.
      points.paletteXml.after(xml => {
        const named = order;
        if (!named) return;
        /** New ones come last, but for the lists: those another addon has taken out of the variables. */
        const rankOf = (id: string): number => {
          // With motion, variables, looks stored, an unnamed 'lists' gets 1 like the variables,
          // and any other unnamed id gets 3. Equal ranks keep their order, as the sort is stable.
          const rank = named.indexOf(id);
          if (rank >= 0) return rank;
          return id === 'lists' ? rankOf('variables') : named.length;
        };
        // Appending children that are already there moves them, so none is doubled.
        xml.append(...[...xml.children].sort((a, b) => rankOf(a.id) - rankOf(b.id)));
      }),
      vm.runtime.listen('PROJECT_LOADED', () => {
        const stored = readOrder(vm);
        if (!stored) return;
        order = stored;
        addon.tab.renewPalette();
      })
    ];
    // The palette may have been built before the hook was there.
    if (order) addon.tab.renewPalette();
    return () => {
      // The capture flag must match the one it was added with, or the listener would stay.
      list.removeEventListener('keydown', press, true);
      for (const end of ends) end();
    };
  });
};

export const resources = {'userscript.js': run, 'userstyle.css': style};
