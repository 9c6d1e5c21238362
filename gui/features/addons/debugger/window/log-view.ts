import type {ReactNode} from 'react';
import {createRoot} from 'react-dom/client';
import {clamp} from '../../../../../common/numbers';
import {element} from './element';
import './rows.css';

/** An array, or a log. */
interface Rows<Row> {
  readonly length: number;
  at(place: number): Row | undefined;
  /** How many have gone at the top, all in all. */
  readonly dropped?: number;
}

export interface LogViewOptions<Row> {
  generateRow(row: Row): HTMLElement;
  /** Called whenever the row is laid out: for what changes about it. */
  renderRow?(root: HTMLElement, row: Row): void;
  canAutoScrollToEnd?: boolean;
}

/** Rows of one height that are laid out above and below the visible ones. */
const MARGIN = 5;
/** So near to the end, the view follows it. */
const NEAR_END = 5;
/** Milliseconds between two layouts while rows keep coming. Nobody can read faster. */
const REST = 100;
/** How far keys scroll, as far as it matters here. */
const keys: Record<string, number> = {ArrowUp: -1, PageUp: -1, Home: -1, End: Infinity};

/** A list of any length. Only the rows in view have elements. */
export class DebuggerLogView<Row extends object> {
  readonly rowHeight = 24;
  readonly innerElement = element('div', 'kq-debugger-log-inner');
  readonly outerElement = element('div', 'kq-debugger-log-outer', this.innerElement);
  readonly endElement = element('div', 'kq-debugger-log-end');
  /** Shown while there are no rows. */
  readonly placeholderElement = element('div', 'kq-debugger-log-empty');
  visible = false;
  isScrolledToEnd = true;
  scrollTopWhenHidden: number | 'end' = 'end';
  scrollTop = 0;
  height = 0;
  rows: Rows<Row> = [];
  #oldLength = -1;
  #roots = new Map<Row, HTMLElement>();
  #updateContentQueued = false;
  #isResting = false;
  #hasGrown = false;
  #dropped = 0;
  #scrollToEndQueued = false;
  readonly #placeholder = createRoot(this.placeholderElement);
  readonly #options: LogViewOptions<Row>;
  readonly #sizes = new ResizeObserver(() => this.#measure());

  constructor(options: LogViewOptions<Row>) {
    this.#options = options;
    const {innerElement} = this;
    innerElement.tabIndex = 0;
    this.endElement.dataset.index = '-1';
    innerElement.append(this.endElement);
    innerElement.addEventListener('scroll', () => this.#handleScroll(), {passive: true});
    innerElement.addEventListener('wheel', ({deltaY}) => this.#aim(deltaY), {passive: true});
    innerElement.addEventListener('keydown', ({key}) => this.#aim(keys[key] ?? 0));
  }

  show(): void {
    this.visible = true;
    this.height = this.innerElement.clientHeight;
    this.#sizes.observe(this.innerElement);
    this.queueUpdateContent();
    if (this.scrollTopWhenHidden === 'end') this.queueScrollToEnd();
    else this.innerElement.scrollTop = this.scrollTopWhenHidden;
  }

  hide(): void {
    this.visible = false;
    this.#sizes.disconnect();
    this.scrollTopWhenHidden = this.isScrolledToEnd ? 'end' : this.scrollTop;
  }

  /** What stands there while there are no rows. */
  explainEmptiness(explanation: ReactNode): void {
    this.#placeholder.render(explanation);
  }

  /** Rows that stay keep their elements. */
  setRows(rows: Rows<Row>): void {
    this.rows = rows;
    this.#dropped = rows.dropped ?? 0;
    this.queueUpdateContent();
    this.queueScrollToEnd();
  }

  /** After rows were added at the end. */
  grow(): void {
    this.#hasGrown = true;
    if (this.#isResting || !this.visible) return;
    this.#isResting = true;
    setTimeout(() => {
      this.#isResting = false;
      if (this.#hasGrown) this.grow();
    }, REST);
    this.queueUpdateContent();
    this.queueScrollToEnd();
  }

  clear(rows: Rows<Row> = []): void {
    this.scrollTop = 0;
    this.isScrolledToEnd = true;
    this.setRows(rows);
  }

  isInView(index: number, margin = 0): boolean {
    const top = index * this.rowHeight;
    return top >= this.scrollTop + margin && top + this.rowHeight <= this.scrollTop + this.height - margin;
  }

  scrollTo(index: number): void {
    this.scrollTop = clamp((index - 0.3) * this.rowHeight, 0, this.#lastOffset());
    this.innerElement.scrollTop = this.scrollTop;
  }

  /** Rows that come in one piece of work are laid out once. */
  queueUpdateContent(): void {
    if (!this.visible || this.#updateContentQueued) return;
    this.#updateContentQueued = true;
    queueMicrotask(() => {
      this.#updateContentQueued = false;
      this.#updateContent();
    });
  }

  queueScrollToEnd(): void {
    if (this.visible && this.#options.canAutoScrollToEnd !== false && this.isScrolledToEnd)
      this.#scrollToEndQueued = true;
  }

  /** The end marker below the last row is one pixel high. */
  #lastOffset(): number {
    return Math.max(0, this.rows.length * this.rowHeight + 1 - this.height);
  }

  #measure(): void {
    this.height = this.innerElement.clientHeight;
    this.queueUpdateContent();
    this.queueScrollToEnd();
  }

  /** Scrolling is smooth. It begins too slowly to be noticed, and while it lasts, new rows carry the end away. */
  #aim(distance: number): void {
    if (distance < 0 && this.scrollTop > 0) this.isScrolledToEnd = false;
    if (distance > 0 && this.scrollTop + distance >= this.#lastOffset()) this.isScrolledToEnd = true;
  }

  #handleScroll(): void {
    const {scrollTop, scrollHeight, clientHeight} = this.innerElement;
    if (scrollTop === this.scrollTop) return;
    const isNearEnd = scrollTop + NEAR_END >= scrollHeight - clientHeight;
    this.isScrolledToEnd = isNearEnd || (this.isScrolledToEnd && scrollTop > this.scrollTop);
    this.scrollTop = scrollTop;
    this.queueUpdateContent();
  }

  #updateContent(): void {
    const {rows, rowHeight, innerElement, endElement} = this;
    const {generateRow, renderRow} = this.#options;
    const {length} = rows;
    this.#hasGrown = false;
    if (length !== this.#oldLength) {
      this.#oldLength = length;
      endElement.style.transform = `translateY(${length * rowHeight}px)`;
      if (length) this.placeholderElement.remove();
      else innerElement.append(this.placeholderElement);
    }
    const isMoving = this.#moveView();
    const first = Math.floor(this.scrollTop / rowHeight);
    const end = Math.min(length, first + Math.ceil(this.height / rowHeight) + MARGIN);
    const roots = new Map<Row, HTMLElement>();
    for (let index = Math.max(0, first - MARGIN); index < end; index++) {
      const row = rows.at(index)!;
      const root = this.#roots.get(row) ?? generateRow(row);
      renderRow?.(root, row);
      root.style.transform = `translateY(${index * rowHeight}px)`;
      root.dataset.index = String(index);
      roots.set(row, root);
    }
    for (const [row, root] of this.#roots) {
      if (!roots.has(row)) root.remove();
    }
    this.#roots = roots;
    // The keyboard and screen readers meet them in their order.
    let next = endElement.nextElementSibling;
    for (const root of roots.values()) {
      if (root === next) next = next.nextElementSibling;
      else innerElement.insertBefore(root, next);
    }
    if (isMoving) innerElement.scrollTop = this.scrollTop;
  }

  /** Decides what is in view. False when the browser is there already: telling it would make it lay out the page. */
  #moveView(): boolean {
    const {scrollTop, rowHeight} = this;
    const {dropped = 0} = this.rows;
    const last = this.#lastOffset();
    const isFollowing = this.#scrollToEndQueued && this.isScrolledToEnd;
    // What somebody reads stays where it is while rows go at the top.
    const wanted = isFollowing ? last : scrollTop - (dropped - this.#dropped) * rowHeight;
    this.#scrollToEndQueued = false;
    this.#dropped = dropped;
    if (wanted > last) this.isScrolledToEnd = true;
    this.scrollTop = clamp(wanted, 0, last);
    return isFollowing || this.scrollTop !== scrollTop;
  }
}
