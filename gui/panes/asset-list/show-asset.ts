/** Chooses a costume or sound of the shown tab as if the user had pressed its tile. */
export function showAsset(index: number): void {
  const items = document.querySelector('[class*="asset-panel_wrapper"]')?.firstElementChild?.firstElementChild;
  const item = items?.children[index] as HTMLElement | undefined;
  item?.click();
  item?.scrollIntoView({block: 'center'});
}
