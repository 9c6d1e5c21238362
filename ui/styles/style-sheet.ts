/** The page's style sheet of this id, made when it is first asked for. One that has the text already stays untouched. */
export function styleSheet(id: string, css: string): HTMLStyleElement {
  let style = document.getElementById(id) as HTMLStyleElement | null;
  if (!style) {
    style = document.createElement('style');
    style.id = id;
    document.head.append(style);
  }
  if (style.textContent !== css) style.textContent = css;
  return style;
}
