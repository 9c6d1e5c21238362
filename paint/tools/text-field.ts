import {paper} from '../graphics';
import type {TextAlignment} from '../state/types';

/**
 * The field for typing. It lies over the text of the drawing, turned and scaled with it, and shows only caret and
 * selection: the letters that one sees are those of the drawing.
 */
export class TextField {
  readonly #element: HTMLTextAreaElement;
  #text: paper.PointText | null = null;
  #onInput: ((event: Event) => void) | null = null;
  /** What stood in the field when it was opened, and how many steps were taken back since. */
  #start = '';
  #undone = 0;

  constructor(element: HTMLTextAreaElement) {
    this.#element = element;
  }

  /** Browsers would go on with what was typed into the field for other texts, and put it into this one. */
  readonly #keepToText = (event: InputEvent): void => {
    const step = {historyUndo: 1, historyRedo: -1}[event.inputType] ?? 0;
    const isOver = step > 0 ? this.value === this.#start : step < 0 && !this.#undone;
    if (isOver) event.preventDefault();
    else this.#undone += step;
  };

  get value(): string {
    return this.#element.value;
  }

  open(text: paper.PointText, onInput: (event: Event) => void): void {
    this.#text = text;
    this.#onInput = onInput;
    const element = this.#element;
    this.#start = element.value = text.content;
    this.#undone = 0;
    // The same text as before would keep its selection.
    element.setSelectionRange(text.content.length, text.content.length);
    element.style.display = 'initial';
    this.place();
    element.focus({preventScroll: true});
    element.addEventListener('input', onInput);
    element.addEventListener('beforeinput', this.#keepToText);
  }

  selectAll(): void {
    this.#element.select();
  }

  /** Call it when the text or the view changed. */
  place(): void {
    const text = this.#text;
    if (!text) return;
    const {x, y, width, height} = text.internalBounds;
    const fontSize = Number(text.fontSize);
    const alignment = text.justification as TextAlignment;
    // The caret needs a place after the last letter.
    const left = x - {left: 0, center: 0.5, right: 1}[alignment];
    const {a, b, c, d, tx, ty} = paper.view.matrix
      .appended(text.matrix)
      .append(new paper.Matrix().translate(new paper.Point(left, y)));
    Object.assign(this.#element.style, {
      fontFamily: String(text.fontFamily),
      fontSize: `${fontSize}px`,
      fontWeight: String(text.fontWeight),
      lineHeight: String(Number(text.leading) / fontSize),
      color: caretColor(text),
      textAlign: alignment,
      width: `${width + 1}px`,
      height: `${height}px`,
      transform: `matrix(${[a, b, c, d, tx, ty].join(', ')})`
    });
  }

  close(): void {
    if (this.#onInput) this.#element.removeEventListener('input', this.#onInput);
    this.#element.removeEventListener('beforeinput', this.#keepToText);
    // A hidden field would take the keys until the next frame.
    this.#element.blur();
    this.#element.style.display = 'none';
    this.#text = null;
    this.#onInput = null;
  }
}

/** Opaque, so that it can be seen in a see-through text, too. */
function caretColor({fillColor, strokeColor}: paper.PointText): string {
  const color = fillColor?.gradient ? fillColor.gradient.stops[0].color : (fillColor ?? strokeColor);
  if (!color) return '';
  const opaque = color.clone();
  opaque.alpha = 1;
  return opaque.toCSS(true);
}
