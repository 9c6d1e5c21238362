/**
 * Builds an HTML element in one call: each entry of `properties` is assigned as a DOM property or
 * set as a string attribute, then the children are appended.
 */
type Tag = keyof HTMLElementTagNameMap;

/** Properties whose names the element does not have become attributes. */
export function element<Name extends Tag>(
  tag: Name,
  properties: Record<string, unknown> = {},
  ...children: Array<Node | string>
): HTMLElementTagNameMap[Name] {
  const made = document.createElement(tag);
  for (const [name, value] of Object.entries(properties)) {
    if (name in made) (made as unknown as Record<string, unknown>)[name] = value;
    else made.setAttribute(name, String(value));
  }
  made.append(...children);
  return made;
}
