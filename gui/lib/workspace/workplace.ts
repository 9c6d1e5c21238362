/** What has the focus, and gets it back after a search or a full screen. The scripts know where in them one was. */
export function findWorkplace(): HTMLElement | null {
  const {activeElement} = document;
  const element = activeElement?.closest('.blocklyOutline') ?? activeElement;
  return element instanceof HTMLElement && element !== document.body ? element : null;
}
