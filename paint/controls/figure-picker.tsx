/*
 * A trigger button shows the current figure, and a menu offers the figures by category as a grid
 * of radio-like items. Choosing one dispatches the change of shape and closes the menu; the picker
 * keeps no state of its own, so the new figure comes back through the store into both the trigger
 * and the checked item. Each icon measures its own outline once it is in the page and fits its
 * view to it. Arrow keys are handled on the element around all categories, so focus crosses from
 * one category into the next.
 */
import {ChevronDown} from 'lucide-react';
import type {KeyboardEvent} from 'react';
import {FormattedMessage, useIntl} from 'react-intl';
import {figureCategories, getFigureName} from './figure-names';
import styles from './figure-picker.module.css';
import {figureOutlines, type FigureName} from '../drawing/figure-outlines';
import * as actions from '../state/actions';
import {useEditor, usePaint} from '../view/context';
import {Dropdown} from '../../ui/controls/dropdown';

/** Chooses what the shapes tool draws. */
export function FigurePicker() {
  const editor = useEditor();
  const intl = useIntl();
  const current = usePaint(state => state.sussyMode.shape);
  const nameOf = (figure: string): string | undefined => {
    // A figure without a message gives undefined, which leaves the title and the label off the
    // button.
    const message = getFigureName(figure);
    return message && intl.formatMessage(message);
  };
  return (
    <Dropdown
      align="left"
      menuClassName={styles.menu}
      renderTrigger={({open, toggle}) => (
        <button
          type="button"
          className={`field ${styles.trigger}`}
          aria-haspopup="menu"
          aria-expanded={open}
          onClick={toggle}
        >
          <FigureIcon figure={current} />
          <span>{nameOf(current)}</span>
          <ChevronDown size={12} aria-hidden />
        </button>
      )}
    >
      {({close}) => (
        <div onKeyDown={moveInGrid}>
          {figureCategories.map(({label, figures}) => (
            <section key={label.id}>
              <h3>
                <FormattedMessage {...label} />
              </h3>
              <div className={styles.figures}>
                {figures.map(figure => (
                  <button
                    key={figure}
                    type="button"
                    role="menuitemradio"
                    aria-checked={figure === current}
                    className={`icon-button ${styles.figure}`}
                    title={nameOf(figure)}
                    aria-label={nameOf(figure)}
                    onClick={() => {
                      editor.dispatch(actions.changeShape(figure));
                      close();
                    }}
                  >
                    <FigureIcon figure={figure} />
                  </button>
                ))}
              </div>
            </section>
          ))}
        </div>
      )}
    </Dropdown>
  );
}

function FigureIcon({figure}: {figure: string}) {
  // A figure name without an outline draws nothing instead of a broken path; hasOwn also keeps
  // inherited names such as "toString" from counting as figures.
  if (!Object.hasOwn(figureOutlines, figure)) return null;
  return (
    <svg width={22} height={22} viewBox="0 0 100 100" aria-hidden>
      <path key={figure} ref={center} d={figureOutlines[figure as FigureName]} fill="currentColor" fillRule="evenodd" />
    </svg>
  );
}

/** The graphics library could not measure it: while the editor opens with this tool, there is no drawing. */
function center(outline: SVGPathElement | null): void {
  // React calls a ref with null when the element goes. The function stays the same between
  // renders, so it is the key on the path that makes a new element, and with it a new measurement,
  // for another figure.
  if (!outline) return;
  const {x, y, width, height} = outline.getBBox();
  const size = Math.max(width, height);
  // The shorter side is padded equally on both ends to make a square. A box at 10, 30 of 80 by 40
  // gives size 80 and corner 10, 10, so the view is "10 10 80 80".
  const corner = [x + (width - size) / 2, y + (height - size) / 2];
  // An outline without any extent keeps the view of 0 0 100 100, as a view of size 0 would show
  // nothing.
  if (size) outline.ownerSVGElement!.setAttribute('viewBox', [...corner, size, size].join(' '));
}

/** Arrow keys go to the nearest figure on that side. */
function moveInGrid(event: KeyboardEvent<HTMLElement>): void {
  const {key} = event;
  if (!key.startsWith('Arrow')) return;
  // Otherwise the arrow would scroll the menu as well.
  event.preventDefault();
  event.stopPropagation();
  const figures = [...event.currentTarget.querySelectorAll('button')];
  const at = figures.indexOf(event.target as HTMLButtonElement);
  if (key === 'ArrowLeft' || key === 'ArrowRight') {
    // Left and right follow document order and wrap around. Of 10 figures, left from index 0 gives
    // (0 - 1 + 10) % 10 = 9, and right from 9 gives 0; adding the length keeps the remainder from
    // being negative.
    figures[(at + (key === 'ArrowRight' ? 1 : -1) + figures.length) % figures.length].focus();
    return;
  }
  const from = event.target as HTMLElement;
  // Multiplying by this sign turns "above" and "below" into the same positive difference.
  const way = key === 'ArrowDown' ? 1 : -1;
  const place = (element: HTMLElement) => element.getBoundingClientRect();
  const {left, top} = place(from);
  // A row further away is worse than any distance within a row.
  const distance = (element: HTMLElement): number =>
    1000 * way * (place(element).top - top) + Math.abs(place(element).left - left);
  // More than one pixel is asked for, so that the figure itself and its row, even if slightly off
  // by rounding, are left out.
  const beyond = figures.filter(element => way * (place(element).top - top) > 1);
  // A figure 40 pixels down and 10 aside counts 40010 and beats one 80 straight down with 80000.
  // In the outermost row nothing is beyond, and the focus stays.
  beyond.sort((a, b) => distance(a) - distance(b))[0]?.focus();
}
