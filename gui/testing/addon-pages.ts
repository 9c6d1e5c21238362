import type {BrowserContext, Page} from 'playwright-core';
import {startBuiltPage, type BuiltPage} from './built-page';

/** An editor and the addons page beside it, with one storage. */
export interface AddonPages {
  built: BuiltPage;
  context: BrowserContext;
  editor: Page;
  addons: Page;
  /** Switches an addon, by its name. */
  turn(name: string): Promise<void>;
  /** Another editor with the same storage. */
  openEditor(): Promise<Page>;
}

export async function startAddonPages(): Promise<AddonPages> {
  const built = await startBuiltPage();
  const context = await built.browser.newContext({viewport: {width: 1280, height: 800}});
  const openEditor = async (): Promise<Page> => {
    const page = await context.newPage();
    await page.goto(built.url);
    await page.waitForFunction(() => window.ReduxStore?.getState().scratchGui.toolbox.toolboxXML);
    return page;
  };
  const editor = await openEditor();
  const addons = await context.newPage();
  await addons.goto(built.url.replace('gui/gui.html', 'addons/addons.html'));
  await editor.bringToFront();
  const turn = (name: string): Promise<void> => addons.getByRole('switch', {name, exact: true}).click();
  return {built, context, editor, addons, turn, openEditor};
}
