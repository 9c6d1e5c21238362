/*
 * Drives a page with real mouse and keyboard input through Playwright and reads back what came of
 * it. Positions are computed inside the page, where block ids, connections and drawn shapes are at
 * hand, and come back as screen pixels for the mouse. Clicks, drags, menus and key presses end by
 * letting the page settle, so the next step finds its events delivered. Reading the scripts also
 * checks that workspace and block container agree, so a test that compares scripts checks both.
 */
import type {Page} from 'playwright-core';
import type {CodeBlock} from '..';

declare const window: {bench: typeof import('./page')};

/** A user's hands on a page that shows a workspace. Places are found by block id or, in the palette, by opcode. */
export class Hands {
  constructor(readonly page: Page) {}

  /** The middle of a field, or the grip of a block: a place near its start that holds no field. */
  async place(id: string, field?: string): Promise<[x: number, y: number]> {
    // The id is first looked up as a block in the workspace. Only if there is none is it taken for
    // an opcode, and the first such block of the palette is used.
    return this.page.evaluate(
      ([id, field]) => {
        const {workspace} = window.bench;
        const palette = workspace.getFlyout()?.getWorkspace();
        const block = workspace.getBlockById(id) ?? (palette?.getBlocksByType(id)[0] as CodeBlock | undefined);
        if (!block) throw new Error(`no block ${id}`);
        const {y: top} = block.getRelativeToSurfaceXY();
        // A palette block may lie far outside the visible part, so the palette is scrolled until
        // the block's top is about 300 pixels below its upper edge. With a top of 1000 and a scale
        // of 0.675 the position becomes 675 - 300 = 375.
        if (block.isInFlyout) workspace.getToolbox()!.setFlyoutScrollPosition(top * palette!.scale - 300);
        const shape =
          field && !block.isSimpleReporter() ? block.getField(field)!.getSvgRoot()! : block.pathObject.svgPath;
        const box = shape.getBoundingClientRect();
        // A simple reporter is all field, so even without a field name its middle is taken. Other
        // blocks are held near the upper left corner, and a hat lower down, at 25 instead of 12.
        const isMiddle = field || block.isSimpleReporter();
        const [x, y] = isMiddle
          ? [box.width / 2, box.height / 2]
          : [block.outputConnection ? 8 : 5, block.hat ? 25 : 12];
        return [Math.round(box.x + x), Math.round(box.y + y)];
      },
      [id, field ?? ''] as const
    );
  }

  async drag(id: string | [number, number], to: [x: number, y: number]): Promise<void> {
    const [x, y] = typeof id === 'string' ? await this.place(id) : id;
    const {mouse} = this.page;
    await mouse.move(x, y);
    await mouse.down();
    // A short move comes first, so that the drag begins close to the grip before the mouse travels
    // the long way in steps.
    await mouse.move(x + 12, y + 4, {steps: 3});
    await mouse.move(...to, {steps: 8});
    await mouse.up();
    await this.page.evaluate(() => window.bench.settle());
  }

  /** Drops a block so that its start comes to lie on an input or below another block. */
  async dragInto(id: string, holder: string, input?: string): Promise<void> {
    const [x, y] = await this.place(id);
    // The mouse holds the grip, not the connection, so what is needed is the distance between the
    // two connections in screen pixels. The moved block counts by its output if it has one,
    // otherwise by its upper connection.
    const [left, top] = await this.page.evaluate(
      ([id, holder, input]) => {
        const {library, workspace} = window.bench;
        const block =
          workspace.getBlockById(id) ?? (workspace.getFlyout()!.getWorkspace().getBlocksByType(id)[0] as CodeBlock);
        const parent = workspace.getBlockById(holder)!;
        const spot = (end: any): any =>
          library.utils.svgMath.wsToScreenCoordinates(
            end.getSourceBlock().workspace,
            library.utils.Coordinate.sum(end.getSourceBlock().getRelativeToSurfaceXY(), end.getOffsetInBlock())
          );
        const to = spot(input ? parent.getInput(input)!.connection : parent.nextConnection);
        const from = spot(block.outputConnection ?? block.previousConnection);
        return [to.x - from.x, to.y - from.y];
      },
      [id, holder, input ?? ''] as const
    );
    // The distance is added to the grip. With the grip at 100, 200 and a distance of 205, 212, the
    // mouse goes to 307, 415. The extra 2 and 3 pixels leave the block slightly off its target,
    // and joining has to do the rest.
    await this.drag([x, y], [x + left + 2, y + top + 3]);
  }

  async click(id: string, field?: string, button: 'left' | 'right' = 'left'): Promise<void> {
    await this.page.mouse.click(...(await this.place(id, field)), {button});
    await this.page.evaluate(() => window.bench.settle());
  }

  /** Chooses from a field's menu. */
  async choose(id: string, field: string, option: string): Promise<void> {
    await this.click(id, field);
    await this.page.locator('.blocklyDropdownMenu').getByRole('option', {name: option}).click();
    await this.page.evaluate(() => window.bench.settle());
  }

  /** Chooses from a block's context menu. */
  async menu(id: string, entry: string): Promise<void> {
    await this.click(id, undefined, 'right');
    await this.page.getByRole('menuitem', {name: entry, exact: true}).click();
    await this.page.evaluate(() => window.bench.settle());
  }

  async press(...keys: string[]): Promise<void> {
    for (const key of keys) await this.page.keyboard.press(key);
    await this.page.evaluate(() => window.bench.settle());
  }

  /** The scripts in short: "a b c" for a stack, round brackets for what is inside a block. */
  scripts(): Promise<string[]> {
    return this.page.evaluate(async () => {
      // Writes a block and then everything below it, by calling itself for the inputs and for the
      // next block.
      const write = (block: Element | undefined): string => {
        if (!block) return '';
        const fields = [...block.children]
          .filter(({tagName}) => tagName === 'field')
          .map(({textContent}) => textContent);
        // An input can hold a shadow and a block that covers it. The block is written if there is
        // one, otherwise the shadow.
        const inside = [...block.children]
          .filter(({tagName}) => /value|statement/.test(tagName))
          .map(value => write([...value.children].find(({tagName}) => tagName === 'block') ?? value.children[0]));
        const next = block.querySelector(':scope > next > block') ?? undefined;
        // A shadow has no name here, so a number input shows just its value. From other opcodes
        // the first part is cut: "motion_movesteps" holding 10 becomes "movesteps(10)".
        const name = block.tagName === 'shadow' ? '' : block.getAttribute('type')!.replace(/^[a-z]+_/, '');
        const all = [...fields, ...inside].join(', ');
        return [name && all ? `${name}(${all})` : name || all, write(next)].filter(Boolean).join(' ');
      };
      // The short form leaves out ids and positions, so the full comparison comes first and throws
      // with the two differing texts.
      const wrong = await window.bench.difference();
      if (wrong) throw new Error(wrong);
      const {library, workspace} = window.bench;
      return [...library.Xml.workspaceToDom(workspace as any).children]
        .filter(({tagName}) => tagName === 'block')
        .map(write);
    });
  }
}
