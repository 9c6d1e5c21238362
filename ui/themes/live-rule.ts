import {styleSheet} from '../styles/style-sheet';

/**
 * A style rule whose values change while a slider moves. Variables of the root would have every element of the page
 * styled anew, and a script can have thousands.
 */
export function liveRule(id: string, selector: string): CSSStyleDeclaration {
  return (styleSheet(id, `${selector} {}`).sheet!.cssRules[0] as CSSStyleRule).style;
}

export const removeLiveRule = (id: string): unknown => document.getElementById(id)?.remove();
