import type {Page} from 'playwright-core';

interface Place {
  x: number;
  y: number;
}
type Blocks = Record<string, object>;

/** Adds a sprite with these scripts, as a project file holds them, and shows it. */
export async function addSprite(page: Page, name: string, blocks: Blocks = {}): Promise<void> {
  await page.evaluate(
    async ([title, scripts]) => {
      const vm = window.vm!;
      const [stage] = JSON.parse(vm.toJSON()).targets;
      await vm.addSprite(
        JSON.stringify({
          ...stage,
          isStage: false,
          name: title,
          variables: {},
          lists: {},
          broadcasts: {},
          blocks: scripts,
          visible: true,
          x: 0,
          y: 0,
          size: 100,
          direction: 90,
          draggable: false,
          rotationStyle: 'all around'
        })
      );
    },
    [name, blocks] as const
  );
  await page.waitForFunction(() => (window as any).ScratchBlocks?.getMainWorkspace());
  await settle(page);
}

export async function editSprite(page: Page, name: string): Promise<void> {
  await page.evaluate(title => window.vm!.setEditingTarget(window.vm!.runtime.getSpriteTargetByName(title)!.id), name);
}

/**
 * Waits until the palette fits what is being edited: for the page's timers, and for the work that they start. On a busy
 * machine that work comes late and starts further timers, so the page must have been free for the whole time.
 */
export function settle(page: Page): Promise<void> {
  return page.evaluate(async () => {
    for (let round = 0, isLate = true; isLate && round < 8; round++) {
      const start = performance.now();
      await new Promise(resolve => setTimeout(resolve, 300));
      await new Promise(resolve => requestIdleCallback(resolve, {timeout: 5000}));
      isLate = performance.now() - start > 400;
    }
  });
}

/** Where to press a block: the first of its kind in the palette, or one of the workspace. */
export function findBlock(page: Page, type: string, where: 'palette' | number = 0): Promise<Place & {height: number}> {
  return page.evaluate(
    ([kind, place]) => {
      const workspace = (window as any).ScratchBlocks.getMainWorkspace();
      const palette = workspace.getFlyout().getWorkspace();
      const blocks: any[] = (place === 'palette' ? palette : workspace).getAllBlocks(true);
      const found = blocks.filter(({type: own}) => own === kind);
      const block = found[place === 'palette' ? 0 : place];
      if (!block) throw new Error(`There is no block ${kind}`);
      if (place === 'palette') {
        workspace.getToolbox().setFlyoutScrollPosition(block.getRelativeToSurfaceXY().y * palette.scale - 100);
      }
      const {x, y, height} = block.svgPath_.getBoundingClientRect();
      return {x: x + 8, y: y + height * 0.7, height};
    },
    [type, where] as const
  );
}

export async function drag(page: Page, from: Place, to: Place): Promise<void> {
  await page.mouse.move(from.x, from.y);
  await page.mouse.down();
  await page.mouse.move(from.x + 8, from.y + 2);
  await page.mouse.move(to.x, to.y, {steps: 6});
  await page.mouse.up();
}

/** Puts a block of the palette below one of the workspace, or at a place. */
export async function dragFromPalette(page: Page, type: string, to: string | Place): Promise<void> {
  const start = await findBlock(page, type, 'palette');
  if (typeof to !== 'string') return drag(page, start, to);
  const above = await findBlock(page, to);
  await drag(page, start, {x: above.x + 2, y: above.y + above.height * 0.3 + start.height * 0.7 + 2});
}

/** What of the scripts and variables on the screen the project does not have, or the other way round: nothing. */
export function difference(page: Page): Promise<string> {
  return page.evaluate(() => {
    const vm = window.vm!;
    const {getMainWorkspace, Xml} = (window as any).ScratchBlocks;
    const target = vm.editingTarget!;
    // As saving the project does, this waits for no frame.
    vm.toJSON();
    const workspace = getMainWorkspace();
    const inside = (block: Element, ...names: string[]) =>
      [...block.children].filter(({tagName}) => names.includes(tagName.toLowerCase()));
    const all = (blocks: Iterable<Element>): string[] => [...blocks].map(block => JSON.stringify(plain(block))).sort();
    const plain = (block: Element): unknown => [
      block.getAttribute('type'),
      block.id,
      ['x', 'y'].map(name => Math.round(Number(block.getAttribute(name)))),
      inside(block, 'comment').map(comment => comment.textContent),
      inside(block, 'mutation').map(({attributes}) =>
        [...attributes]
          .filter(({name}) => name !== 'xmlns')
          .map(({name, value}) => `${name.toLowerCase()}=${value}`)
          .sort()
      ),
      inside(block, 'field')
        .map(field => `${field.getAttribute('name')}=${field.id || field.textContent}`)
        .sort(),
      inside(block, 'value', 'statement')
        // The project keeps what was in an input that is no longer there.
        .filter(
          value =>
            value.children.length && workspace.getBlockById(block.id)?.getInput(value.getAttribute('name')) !== null
        )
        .map(value => JSON.stringify([value.getAttribute('name'), all(value.children)]))
        .sort(),
      inside(block, 'next').map(next => plain(next.children[0]))
    ];
    const scripts = (root: Element) => new Map(inside(root, 'block').map(block => [block.id, all([block])[0]]));
    const shown = scripts(Xml.workspaceToDom(workspace));
    const kept = scripts(Xml.textToDom(`<xml>${target.blocks.toXML(target.comments)}</xml>`));
    for (const id of new Set([...shown.keys(), ...kept.keys()])) {
      if (shown.get(id) !== kept.get(id)) return `shown: ${shown.get(id)}\nkept: ${kept.get(id)}`;
    }
    const names = (variables: any[]) =>
      variables
        .map(({id, name}) => `${id} ${name}`)
        .sort()
        .join();
    const own = names(workspace.getVariableMap().getAllVariables());
    const theirs = names(Object.values({...vm.runtime.getTargetForStage()!.variables, ...target.variables}));
    return own === theirs ? '' : `variables shown: ${own}\nkept: ${theirs}`;
  });
}
