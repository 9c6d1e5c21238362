/*
 * Draws coloured bands around blocks by giving their SVG outlines a filter. A glower compares the
 * outlines of its threads with those of the call before and touches only the ones that came or
 * went. Several glowers can want the same outline, so they share a map from outline to glowers,
 * and update picks the winner from it. At the end, installThreadGlow feeds one glower after each
 * step of the virtual machine.
 */
import type {CodeWorkspace} from '../../../../platform/block-editor';
import type {Thread} from '../../../../vm/engine/thread';
import {mainWorkspace} from '../../../base/workspace/main-workspace';
import type {DebuggerController} from './controller';
import {whileOn} from './settings';

/** Out of sight, with the filters of all glowers. */
let container: SVGElement | null = null;
/**
 * Counts up for each glower, so that no two filters get the same id in the page.
 */
let filters = 0;

function createContainer(): SVGElement {
  const made = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  made.style.cssText = 'position: fixed; top: -999999px; width: 0; height: 0';
  made.ariaHidden = 'true';
  document.body.append(made);
  return made;
}

/** Which glowers want an outline. Of these, the first with the highest priority has it. */
const wanted = new WeakMap<SVGElement, Set<BlockGlower>>();

/**
 * Must run after each change to the outline's set. With priorities 0 and 1 the filter of 1 shows;
 * once that glower leaves, 0 takes over, and with none left the filter is removed.
 */
function update(outline: SVGElement): void {
  let best: BlockGlower | undefined;
  for (const glower of wanted.get(outline) ?? []) {
    if (!best || glower.priority > best.priority) best = glower;
  }
  outline.style.filter = best?.filter ?? '';
}

/** A coloured band around the blocks that some threads are running. */
export class BlockGlower {
  readonly filter: string;
  readonly #flood: Element;
  #outlines = new Set<SVGElement>();

  constructor(
    readonly priority: number,
    color: string
  ) {
    const id = `kq_glower_filter${filters++}`;
    this.filter = `url("#${id}")`;
    container ??= createContainer();
    container.insertAdjacentHTML(
      'beforeend',
      `<filter id="${id}" x="-40%" y="-30%" width="180%" height="160%">
      <feGaussianBlur in="SourceGraphic" stdDeviation="4"/>
      <feComponentTransfer result="outBlur"><feFuncA type="table" tableValues="0${' 1'.repeat(16)}"/></feComponentTransfer>
      <feFlood flood-opacity="1" result="outColor"/>
      <feComposite in="outColor" in2="outBlur" operator="in" result="outGlow"/>
      <feComposite in="SourceGraphic" in2="outGlow" operator="over"/>
    </filter>`
    );
    // The filter was just added at the end, so the last child is this glower's own.
    this.#flood = container.lastElementChild!.querySelector('feFlood')!;
    this.setColor(color);
  }

  setColor(color: string): void {
    // The outlines refer to the filter by its id, so a new colour reaches them without an update.
    this.#flood.setAttribute('flood-color', color);
  }

  setGlowingThreads(threads: readonly Thread[]): void {
    const before = this.#outlines;
    // The common case after a step, nothing glowing before or now, ends here without looking up
    // the workspace.
    if (!threads.length && !before.size) return;
    const now = new Set<SVGElement>();
    const workspace = mainWorkspace();
    let last: Thread['stack'] = [];
    for (const {stack} of threads) {
      // Clones often are at the same place.
      if (workspace && !isSame(stack, last)) addOutlines(workspace, stack, now);
      // Only neighbours in the list are compared. A repeated stack elsewhere costs time but adds
      // nothing twice, since the outlines are a set.
      last = stack;
    }
    this.#outlines = now;
    for (const outline of before) {
      if (now.has(outline)) continue;
      wanted.get(outline)?.delete(this);
      update(outline);
    }
    for (const outline of now) {
      if (before.has(outline)) continue;
      let glowers = wanted.get(outline);
      if (!glowers) wanted.set(outline, (glowers = new Set()));
      glowers.add(this);
      update(outline);
    }
  }
}

const isSame = (a: Thread['stack'], b: Thread['stack']): boolean =>
  a.length === b.length && a.every((id, i) => id === b[i]);

/** Of the innermost blocks; a loop does not glow around them. */
function addOutlines(workspace: CodeWorkspace, stack: Thread['stack'], outlines: Set<SVGElement>): void {
  const enclosing = new Set<unknown>();
  // From the inside out, so that a loop is known as enclosing before its own turn comes. For a
  // stack of a forever block and a move block inside it, the move block is outlined and the
  // forever block skipped.
  for (let i = stack.length - 1; i >= 0; i--) {
    const id = stack[i];
    const block = id && workspace.getBlockById(id);
    // Empty entries and blocks that this workspace does not show are passed over.
    if (!block) continue;
    if (!enclosing.has(block) && block.svgPath_) outlines.add(block.svgPath_);
    for (let outer = block.getSurroundParent(); outer && !enclosing.has(outer); outer = outer.getSurroundParent()) {
      enclosing.add(outer);
    }
  }
}

type Glowing = DebuggerController['vm'] & {__vnThreadGlowInstalled?: boolean};

/** Shows which interpreted scripts run, while the user wants that. */
export function installThreadGlow({vm, engine, addAfterStepCallback}: DebuggerController): void {
  const glowing: Glowing = vm;
  // The mark is on the virtual machine, so a second start with the same one adds no second glower.
  if (glowing.__vnThreadGlowInstalled) return;
  glowing.__vnThreadGlowInstalled = true;
  const glower = new BlockGlower(0, '#0000ff');
  whileOn('thread_glow', () => {
    const end = addAfterStepCallback(() => {
      const running = engine.getRunningThread();
      const shown: Thread[] = [];
      for (const thread of vm.runtime.threads) {
        // Compiled threads, those that update monitors and the one that the engine is running are
        // left out.
        if (thread.isCompiled || thread.updateMonitor || thread === running) continue;
        if (!thread.target?.blocks.forceNoGlow) shown.push(thread);
      }
      glower.setGlowingThreads(shown);
    });
    // The callback ends first, then the empty list takes the filter off the blocks still glowing.
    return () => {
      end();
      glower.setGlowingThreads([]);
    };
  });
}
