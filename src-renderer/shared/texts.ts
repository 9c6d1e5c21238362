/** Looks texts up for a page that got the main process's table. */
export function createTexts(strings: Record<string, string>, values: Record<string, string> = {}) {
  return (key: string): string =>
    Object.entries(values).reduce(
      (text, [name, value]) => text.replace(`{${name}}`, () => value),
      strings[key] || `Missing string: ${key}`
    );
}

/** Fills every element that names its text. */
export function fillTexts(translate: (key: string) => string): void {
  for (const element of document.querySelectorAll<HTMLElement>('[data-text]')) {
    element.textContent = translate(element.dataset.text!);
  }
}

export function byId<T extends HTMLElement = HTMLElement>(id: string): T {
  return document.getElementById(id) as T;
}

/** Adds a child with that text, and gives it. */
export function append<K extends keyof HTMLElementTagNameMap>(
  parent: Element,
  tag: K,
  text = ''
): HTMLElementTagNameMap[K] {
  const element = document.createElement(tag);
  element.textContent = text;
  parent.append(element);
  return element;
}
