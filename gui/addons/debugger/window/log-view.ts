import {element} from './element';
import './rows.css';

/** An array, or a log. */
interface Rows<Row> {
  readonly length: number;
  at(place: number): Row | undefined;
}
interface RowElements {
  root: HTMLElement;
}

export interface LogViewOptions<Row, Elements extends RowElements> {
  generateRow(row: Row): Elements;
  /** Called for a new row, and again when the row reads differently. */
  renderRow?(elements: Elements, row: Row): void;
  canAutoScrollToEnd?: boolean;
}

/** Rows of one height that are laid out above and below the visible ones. */
const MARGIN = 5;
/** So near to the end, the view follows it. */
const NEAR_END = 5;
/** They scroll smoothly, so that the first step up is too short to be seen as one. */
const upKeys = new Set(['ArrowUp', 'PageUp', 'Home']);

/** A list of any length. Only the rows in view have elements. */
export class DebuggerLogView<Row extends object, Elements extends RowElements = RowElements> {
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
  #rowToMetadata = new Map<Row, {stringify: string | null; elements: Elements}>();
  #updateContentQueued = false;
  #scrollToEndQueued = false;
  readonly #options: LogViewOptions<Row, Elements>;
  readonly #sizes = new ResizeObserver(() => this.#measure());

  constructor(options: LogViewOptions<Row, Elements>) {
    this.#options = options;
    const {innerElement} = this;
    innerElement.tabIndex = 0;
    this.endElement.dataset.index = '-1';
    innerElement.append(this.endElement);
    innerElement.addEventListener('scroll', () => this.#handleScroll(), {passive: true});
    innerElement.addEventListener(
      'wheel',
      event => {
        if (event.deltaY < 0) this.isScrolledToEnd = false;
      },
      {passive: true}
    );
    innerElement.addEventListener('keydown', ({key}) => {
      if (upKeys.has(key)) this.isScrolledToEnd = false;
    });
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

  /** Rows that stay keep their elements. */
  setRows(rows: Rows<Row>): void {
    this.rows = rows;
    this.grow();
  }

  /** After rows were added at the end. */
  grow(): void {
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
    const last = Math.max(0, this.rows.length * this.rowHeight - this.height + 1);
    this.scrollTop = Math.max(0, Math.min((index - 0.3) * this.rowHeight, last));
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

  #measure(): void {
    this.height = this.innerElement.clientHeight;
    this.grow();
  }

  #handleScroll(): void {
    const {scrollTop, scrollHeight, clientHeight} = this.innerElement;
    this.scrollTop = scrollTop;
    this.isScrolledToEnd = scrollTop + NEAR_END >= scrollHeight - clientHeight;
    this.queueUpdateContent();
  }

  #updateContent(): void {
    const {rows, rowHeight, innerElement} = this;
    const {length} = rows;
    if (length !== this.#oldLength) {
      this.#oldLength = length;
      this.endElement.style.transform = `translateY(${length * rowHeight}px)`;
      if (length) this.placeholderElement.remove();
      else innerElement.append(this.placeholderElement);
    }
    // Asking the browser for it would make it lay out everything first.
    const isFollowing = this.#scrollToEndQueued && this.isScrolledToEnd;
    this.#scrollToEndQueued = false;
    if (isFollowing) this.scrollTop = Math.max(0, length * rowHeight - this.height);
    const first = Math.floor(this.scrollTop / rowHeight);
    const end = Math.min(length, first + Math.ceil(this.height / rowHeight) + MARGIN);
    const left = new Set(this.#rowToMetadata.keys());
    const added: HTMLElement[] = [];
    for (let index = Math.max(0, first - MARGIN); index < end; index++) {
      const row = rows.at(index)!;
      left.delete(row);
      const {root} = this.#elementsOf(row, added);
      root.style.transform = `translateY(${index * rowHeight}px)`;
      root.dataset.index = String(index);
    }
    for (const row of left) {
      this.#rowToMetadata.get(row)!.elements.root.remove();
      this.#rowToMetadata.delete(row);
    }
    // The keyboard and screen readers meet them in their order.
    for (const root of added) {
      const after = [...innerElement.children].find(
        child => Number((child as HTMLElement).dataset.index) > Number(root.dataset.index)
      );
      innerElement.insertBefore(root, after ?? null);
    }
    if (isFollowing) innerElement.scrollTop = this.scrollTop;
  }

  #elementsOf(row: Row, added: HTMLElement[]): Elements {
    const {generateRow, renderRow} = this.#options;
    let known = this.#rowToMetadata.get(row);
    if (!known) {
      known = {stringify: null, elements: generateRow(row)};
      this.#rowToMetadata.set(row, known);
      added.push(known.elements.root);
    }
    if (renderRow) {
      const now = JSON.stringify(row);
      if (now !== known.stringify) renderRow(known.elements, row);
      known.stringify = now;
    }
    return known.elements;
  }
}
