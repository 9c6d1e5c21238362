/*
 * Lets people copy values in two places: from the context menu of a variable monitor and from a
 * button in the bubble that shows a block's result. Both end in copy, which skips empty text and
 * logs a refused clipboard.
 */
import type {Userscript} from '../../api';
import picture from './copy.svg?raw';
import style from './style.css?inline';

/** Longer values are cut where they are shown, and copied whole. */
const LONGEST = 5000;

const run: Userscript = async ({addon, msg, console}) => {
  const copy = (text: string): void => {
    if (text) navigator.clipboard.writeText(text).catch(error => console.error(error));
  };
  addon.tab.createEditorContextMenu(
    ({target}) =>
      copy(target.querySelector('[class*="monitor_value"], [class*="monitor_large-value"]')?.textContent ?? ''),
    {label: () => msg('copy-value'), types: ['monitor_default', 'monitor_large', 'monitor_slider'], order: 0}
  );

  const {points} = await addon.tab.traps.getBlockly();
  addon.self.whileOn(() =>
    points.reportBox.instead((goOn, text) => {
      // The usual box is built first and then given its text anew. The button has to be added
      // after that, because setting textContent removes all children.
      const box = goOn(text);
      box.textContent = text.length > LONGEST ? `${text.slice(0, LONGEST)}...` : text;
      // Makes the box focusable, so that it can receive the keydown event below.
      box.tabIndex = 0;
      // The selected text is meant, not the selected block.
      box.addEventListener('keydown', event => {
        if (event.code === 'KeyC' && (event.altKey || event.ctrlKey || event.metaKey)) event.stopPropagation();
      });
      if (!text) return box;
      const button = document.createElement('button');
      Object.assign(button, {
        type: 'button',
        className: 'kq-copy-reporter-icon',
        title: msg('copy-to-clipboard'),
        ariaLabel: msg('copy-to-clipboard'),
        innerHTML: picture,
        // Copies the full text from the closure, not the box's content: of 6000 characters 5000
        // are shown, but all 6000 are copied.
        onclick: () => copy(text)
      });
      box.prepend(button);
      return box;
    })
  );
};

export const resources = {'userscript.js': run, 'style.css': style};
