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
