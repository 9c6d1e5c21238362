import type {Userscript} from '../../api';
import style from './userscript.css?inline';

/** Shorter menus are read faster than searched. */
const FEWEST = 6;
/** What the menu does beside choosing, such as making a new message. */
const COMMAND = /^[A-Z]+(_[A-Z]+)*_ID$/;

const run: Userscript = async ({addon, msg}) => {
  const {points, FieldDropdown, DropDownDiv} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.fieldEditor.after((_, field, event) => {
      const menu = field instanceof FieldDropdown && DropDownDiv.getOwner() === field ? field['menu_'] : null;
      const list = menu?.getElement();
      if (!menu || !list || menu['menuItems'].length < FEWEST) return;
      type Item = NonNullable<Parameters<typeof menu.setHighlighted>[0]>;
      const isCommand = (item: Item): boolean => COMMAND.test(item.getValue() ?? '');
      const items: Item[] = menu['menuItems'].filter((item: object) => 'setEnabled' in item);
      const search = document.createElement('input');
      Object.assign(search, {type: 'text', className: 'kq-dropdown-search', placeholder: msg('search')});
      const attributes = {
        role: 'combobox',
        'aria-label': msg('search'),
        'aria-controls': list.id,
        'aria-expanded': 'true'
      };
      for (const [name, value] of Object.entries(attributes)) search.setAttribute(name, value);
      /** Screen readers look for it at the field that has the focus. */
      const tellHighlighted = (): void =>
        search.setAttribute('aria-activedescendant', menu['highlightedItem']?.getId() ?? '');
      search.addEventListener('input', () => {
        const wanted = search.value.trim().toLowerCase();
        for (const item of items) {
          const element = item.getElement() as HTMLElement;
          const isShown = isCommand(item) || element.textContent!.toLowerCase().includes(wanted);
          // The arrow keys pass over what is disabled.
          item.setEnabled(isShown);
          element.style.display = isShown ? '' : 'none';
        }
        // A command is chosen on purpose, not by Enter after a search that finds nothing.
        menu.setHighlighted(items.find(item => item.isEnabled() && !isCommand(item)) ?? null);
        tellHighlighted();
      });
      search.addEventListener('keydown', key => {
        // The others are typed.
        if (['ArrowUp', 'ArrowDown', 'Enter'].includes(key.key)) {
          menu['handleKeyEvent'](key);
          tellHighlighted();
        }
        key.stopPropagation();
        if (key.key === 'Escape') DropDownDiv.hideIfOwner(field, true);
      });
      // The menu takes the focus whenever the pointer comes over it.
      search.addEventListener('focusout', ({relatedTarget}) => {
        if (relatedTarget === list) search.focus({preventScroll: true});
      });
      const panel = DropDownDiv.getContentDiv() as HTMLElement;
      panel.prepend(search);
      panel.classList.add('kq-dropdown-searched');
      // Beside its block it stays, however few entries are left.
      panel.style.height = '';
      panel.style.height = `${panel.offsetHeight}px`;
      menu.setHighlighted(menu['highlightedItem']);
      tellHighlighted();
      DropDownDiv.repositionForWindowResize();
      // On a touch screen a keyboard would cover the menu.
      if ((event as PointerEvent | undefined)?.pointerType !== 'touch') search.focus({preventScroll: true});
    })
  );
};

export const resources = {'userscript.js': run, 'userscript.css': style};
