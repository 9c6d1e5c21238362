import {Cast} from '../../../../../common/cast';

/** An element with its class and what it holds. */
export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  className: string,
  ...children: Array<Node | string>
) {
  const made = document.createElement(tag);
  made.className = className;
  made.append(...children);
  return made;
}

/** The beginning of a value's text: millions of characters in the page would freeze it. */
export const shorten = (value: unknown): string => Cast.toString(value).slice(0, 10_000);
