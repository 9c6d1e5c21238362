/*
 * Turns a right click into a `menu` message that says what lies under the pointer, and draws the
 * menu that the main process sends back through `frame.entry.menu`. A click on an entry answers
 * with `pick` and its index. The shared `close` belongs to the menu shown last, so a new one first
 * takes away the old.
 */
import type {Frame} from './frame';

/** The window's own context menu where the page has none. With Shift the browser's menu comes, which knows spelling. */
export function showContextMenus(frame: Frame): void {
  let close = (): void => {};

  addEventListener('contextmenu', event => {
    if (event.defaultPrevented || event.shiftKey || !event.isTrusted) return;
    event.preventDefault();
    // The path reaches into open shadow trees, where `event.target` would name only their host.
    const path = event.composedPath();
    const field = path[0] as HTMLInputElement;
    const isField =
      field instanceof HTMLTextAreaElement ||
      (field instanceof HTMLInputElement && /^(text|search|url|tel|email|password|number)$/.test(field.type));
    // Inputs such as email and number have no selection to read: `selectionStart` is null there,
    // and the document's selection is sent instead.
    const inField = isField && field.selectionStart !== null;
    frame.tell({
      do: 'menu',
      x: event.clientX,
      y: event.clientY,
      link: path.find(e => e instanceof HTMLAnchorElement)?.href || undefined,
      selected: inField ? field.value.slice(field.selectionStart!, field.selectionEnd!) : String(getSelection() ?? ''),
      editable: isField ? !field.readOnly && !field.disabled : (field as HTMLElement).isContentEditable === true
    });
  });

  frame.entry.menu = menu => {
    close();
    const host = document.createElement('div');
    const root = host.attachShadow({mode: 'closed'});
    // A sheet that is made this way stands outside the page's content policy.
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(`
      :host { all: initial; position: fixed; inset: 0; width: auto; height: auto;
        color-scheme: ${menu.theme ?? 'light dark'}; }
      div { position: fixed; box-sizing: border-box; min-width: 180px; max-width: 420px; padding: 4px;
        border-radius: 12px; font: 13px "Helvetica Neue", Helvetica, Arial, sans-serif; user-select: none;
        color: light-dark(#3a4155, #fff); background: light-dark(#fff, #1e1e1e);
        border: 1px solid light-dark(#3a415529, #ffffff26); box-shadow: 0 8px 24px #0000003d; }
      button { all: unset; display: block; box-sizing: border-box; width: 100%; padding: 0 12px; border-radius: 8px;
        line-height: 32px; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
      button:disabled { opacity: .5; }
      hr { margin: 4px 12px; border: 0; border-top: 1px solid light-dark(#3a415529, #ffffff26); }
      button:hover:enabled, button.at { background: light-dark(#575e7517, #ffffff17); }`);
    root.adoptedStyleSheets = [sheet];
    const box = document.createElement('div');
    // The index counts disabled entries too, as it is the place in `menu.entries` that goes back
    // with `pick`.
    const buttons = menu.entries.map(({label, enabled}, index) => {
      const button = document.createElement('button');
      button.textContent = label;
      button.disabled = !enabled;
      button.addEventListener('click', () => {
        close();
        frame.tell({do: 'pick', index});
      });
      return button;
    });
    for (const [i, button] of buttons.entries()) {
      box.append(button);
      if (menu.entries[i].endsGroup && i < buttons.length - 1) box.append(document.createElement('hr'));
    }
    root.append(box);
    host.popover = 'manual';
    (document.body ?? document.documentElement).append(host);
    host.showPopover();
    // The box has a size only once it is shown. In a window 1000 wide, a box of 200 asked for at
    // 900 moves to 800; one wider than the window starts at 0.
    box.style.left = `${Math.max(0, Math.min(menu.x, innerWidth - box.offsetWidth))}px`;
    box.style.top = `${Math.max(0, Math.min(menu.y, innerHeight - box.offsetHeight))}px`;

    // One abort takes all the window's listeners for this menu away, so calling `close` again does
    // no harm.
    const gone = new AbortController();
    const options = {capture: true, signal: gone.signal};
    close = () => {
      gone.abort();
      host.remove();
    };
    // The focus stays in the page's field: cut and paste are about it.
    host.addEventListener('mousedown', event => event.preventDefault());
    host.addEventListener('pointerdown', () => close());
    // The host fills the window and closes on a press. Without this a press on an entry would
    // remove the menu before its click.
    box.addEventListener('pointerdown', event => event.stopPropagation());
    addEventListener(
      'pointerdown',
      event => {
        // Seen from the window, whatever is pressed inside the closed root has the host as its
        // target; the two listeners above deal with that.
        if (event.target !== host) close();
      },
      options
    );
    addEventListener(
      'blur',
      event => {
        // Capturing also brings the blur of elements in the page, which must not close the menu.
        if (event.target === window) close();
      },
      options
    );
    addEventListener('wheel', close, options);
    addEventListener(
      'keydown',
      event => {
        if (!event.isTrusted) return;
        event.preventDefault();
        event.stopImmediatePropagation();
        const choices = buttons.filter(b => !b.disabled);
        const at = choices.findIndex(b => b.className === 'at');
        const step = event.key === 'ArrowDown' ? 1 : event.key === 'ArrowUp' ? -1 : 0;
        if (event.key === 'Enter' && at >= 0) choices[at].click();
        else if (!step || !choices.length) close();
        else {
          if (at >= 0) choices[at].className = '';
          // `at` counts negative places from the end. With three choices, down from 2 gives 3 % 3
          // = 0, and up from 0 gives -1, the last. With none marked, up needs its own case, as -1
          // - 1 would skip the last.
          choices.at((at < 0 && step < 0 ? -1 : at + step) % choices.length)!.className = 'at';
        }
      },
      options
    );
  };
}
