/*
 * Lets the user reorder the toolbox categories by dragging or with Alt and the arrow keys. Both
 * ways end in `move`, which sets `order` and renews the palette; the palette's XML is then sorted
 * by `order` on its way to the toolbox. `order` outlives a single code area, and a loaded project
 * that holds its own order replaces it.
 */
import type {Userscript} from '../../api';
import {dragRows} from './drag-rows';
import {readOrder, writeOrder} from './stored-order';
import style from './userstyle.css?inline';

/**
 * The id stands only in a class name: "scratchCategoryId-motion" gives "motion". Rows without such
 * a class give undefined.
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

    // Puts the row in front of `before`, or last when that is null. With A B C D, moving A before
    // C takes A out, finds C at 1 in B C D, and gives B A C D.
    const move = (row: HTMLElement, before: HTMLElement | null): void => {
      const id = idOf(row);
      if (!id) return;
      const all = rows();
      const others = all.filter(one => one !== row);
      others.splice(before ? others.indexOf(before) : others.length, 0, row);
      // Dropped where it was: nothing is renewed.
      if (others.indexOf(row) === all.indexOf(row)) return;
      order = others.flatMap(one => idOf(one) ?? []);
      writeOrder(vm, order);
      addon.tab.renewPalette();
      // The moved category becomes the selected one, so pressing the keys again moves it further.
      toolbox.setSelectedCategoryById(id);
    };
    const press = (event: KeyboardEvent): void => {
      const step = {ArrowUp: -1, ArrowDown: 1}[event.key];
      const all = rows();
      const at = all.findIndex(row => idOf(row) === toolbox.getSelectedCategoryId());
      if (!event.altKey || !step || !all[at + step]) return;
      event.preventDefault();
      event.stopPropagation();
      // `before` is counted with the row still in its place, so a step down needs the row after
      // the next: B in A B C D goes before D. Past the end there is none, and null puts it last.
      move(all[at], all[step > 0 ? at + 2 : at - 1] ?? null);
    };
    // Listens while the event is still on its way down, ahead of the toolbox's own handling of
    // arrow keys on the rows.
    list.addEventListener('keydown', press, true);

    const ends = [
      dragRows(list, move),
      points.paletteXml.instead((goOn, given) => {
        const xml = goOn(given);
        if (!order) return xml;
        // Categories that the order does not know share the last rank and, as the sort is stable,
        // keep their sequence. With the order looks, motion, the children motion, looks, sound
        // rank 1, 0, 2.
        const rank = ({id}: Element): number => (order!.includes(id) ? order!.indexOf(id) : order!.length);
        // Appending children that are already there moves them, so none is doubled.
        xml.append(...[...xml.children].sort((a, b) => rank(a) - rank(b)));
        return xml;
      }),
      vm.runtime.listen('PROJECT_LOADED', () => {
        const stored = readOrder(vm);
        if (!stored) return;
        order = stored;
        addon.tab.renewPalette();
      })
    ];
    // Without this, an order known from the start would show only at the next renewal.
    if (order) addon.tab.renewPalette();
    return () => {
      list.removeEventListener('keydown', press, true);
      for (const end of ends) end();
    };
  });
};

export const resources = {'userscript.js': run, 'userstyle.css': style};
