/*
 * Keeps the height of the backpack's list between sessions and lets the user change it by dragging
 * the upper edge. The stored height seeds the caller's state, each move of a drag reports a new
 * height through `onResize`, and a separate callback writes the last one to the setting.
 */
import {useState} from 'react';
import {useIntl} from 'react-intl';
import {setting} from '../../../ui/preferences/setting';
import {followPointer} from '../../../ui/windows/pointer-drag';
import styles from './backpack.module.css';

const LEAST = 140;
/** From here on there is room for several rows. */
export const ROWS_HEIGHT = 272;
/** What dragging leaves of the tab above. */
const LEAST_TAB = 240;

const listHeight = setting({
  key: 'vn:backpackHeight',
  default: LEAST,
  // Text that is no finite number reads as 140, and so does anything lower: "abc" and "90" give
  // 140, "300" gives 300.
  read: text => (Number.isFinite(Number(text)) ? Math.max(LEAST, Number(text)) : LEAST)
});

/** In pixels. The style sheet keeps it within the window. */
export const useListHeight = () => useState(listHeight.get);

/** The upper edge, which resizes the list. */
export function ListEdge({height, onResize}: {height: number; onResize: (height: number) => void}) {
  const label = useIntl().formatMessage({id: 'vn.backpack.resizeStrip', defaultMessage: 'Resize the backpack'});
  const resize = (edge: HTMLElement, event: PointerEvent): void => {
    const tab = document.querySelector('[role="tabpanel"]:not([hidden])')!;
    const list = edge.parentElement!.querySelector('[data-backpack-drop-zone]:last-child')!;
    const start = list.clientHeight;
    // The list grows at the cost of the tab: with a window of 800, a tab of 500 and a list of 140,
    // min(600, 400) allows 400. The outer `max` keeps the limit from falling below 140 in a small
    // window.
    const most = Math.max(
      LEAST,
      Math.min(Math.floor(innerHeight * 0.75), Math.floor(tab.clientHeight + start - LEAST_TAB))
    );
    let now = height;
    followPointer(
      edge,
      event,
      (_, dy) => {
        // A negative `dy` makes the list higher: from 200, a `dy` of -50 gives 250.
        now = Math.round(Math.min(most, Math.max(LEAST, start - dy)));
        onResize(now);
      },
      () => listHeight.set(now)
    );
  };
  return (
    <div
      className={styles.edge}
      role="separator"
      aria-orientation="horizontal"
      aria-label={label}
      aria-valuenow={height}
      onPointerDown={event => resize(event.currentTarget, event.nativeEvent)}
    />
  );
}
