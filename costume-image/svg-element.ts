/**
 * Creates elements in the SVG namespace and reads their attributes.
 */
export const SVG_NAMESPACE = 'http://www.w3.org/2000/svg';

export const SvgElement = {
  svg: SVG_NAMESPACE,

  /** The attribute's text; null when it is absent. */
  get(element: Element, name: string): string | null {
    return element.getAttribute(name);
  },

  create(tagName: string, attributes: Record<string, string | number> = {}): SVGElement {
    // createElement would make an unknown HTML element of that name, which draws no shape.
    const element = document.createElementNS(SVG_NAMESPACE, tagName);
    for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value));
    return element;
  }
};
