/** A block that was pressed is one, too. */
export type Workplace = HTMLElement | SVGElement;

/** What has the focus, and gets it back after a search or a full screen. The scripts know where in them one was. */
export function findWorkplace(): Workplace | null {
  const {activeElement} = document;
  const element = activeElement?.closest('.blocklyOutline') ?? activeElement;
  return element === document.body ? null : (element as Workplace | null);
}
