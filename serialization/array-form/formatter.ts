/*
 * Turns a tree of elements into readable text, with one line for each value and an indented block
 * in braces for each labelled group. The depth and the finished lines are module variables: format
 * clears them, then formatElement fills them by recursion. Calling the other two functions
 * directly adds to whatever lines are already there.
 */
import {
  BooleanElement,
  FlagsElement,
  LabelElement,
  NumberElement,
  StringElement,
  type Element,
  type Layer
} from './writer';

const INDENT = '    ';
let level = 0;
let lines: string[] = [];

/** The elements of a writer as indented text, each value with its description. */
export function format(input: Layer | Element[] | Element): string {
  level = 0;
  lines = [];
  // A Layer is told from a plain list by its first item, the label text. An empty list has no
  // first item and gives an empty string.
  if (!Array.isArray(input)) formatElements([input]);
  else formatElements(typeof input[0] === 'string' ? (input[1] as Element[]) : (input as Element[]));
  return lines.join('\n');
}

export function formatElements(elements: readonly Element[]): void {
  elements.forEach(formatElement);
}

export function formatElement(element: Element): void {
  const line = (text: string): void => {
    lines.push(INDENT.repeat(level) + text);
  };
  const comment = element.comment ? `      // ${element.comment}` : '';
  if (element instanceof LabelElement) {
    line(`#${element.label} {`);
    level++;
    formatElements(element.contents);
    level--;
    line(`}${comment}`);
  } else if (element instanceof StringElement) {
    line(`str ${JSON.stringify(element.data)}${comment}`);
  } else if (element instanceof NumberElement) {
    line(`num ${JSON.stringify(element.data)}${comment}`);
  } else if (element instanceof BooleanElement) {
    line(`bool ${JSON.stringify(element.data)}${comment}`);
  } else if (element instanceof FlagsElement) {
    // Bit 0 comes first: [true, false, true] prints as "flags 1 0 1".
    line(`flags ${element.data.map(Number).join(' ')}${comment}`);
  } else {
    line(comment);
    console.warn('Unknown element:', element);
  }
}
