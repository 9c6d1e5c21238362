import * as Blockly from 'blockly/core';
import type {DeferredScript} from './augment';
import {recordsToXml, rowsOf, scriptOf, type BlockRecords} from './block-records';
import {blocksOf, LEAST_HEIGHT} from './drawing';
import {mirrored} from './place';
import {nearView} from './near-view';
import {mapOf} from './variables';
import {hideFarScripts} from './view';
import {buildStack, domToWorkspace, flush, loadOthers, loadVariables, looseBlocks, sortContents} from './xml';

type Workspace = Blockly.WorkspaceSvg;

/** How long scripts are built without a pause. To draw them takes as long again. */
const SLICE = 15;
/** The same for those that the user waits for. */
const FIRST_SLICE = 40;
/** Milliseconds after which scripts far from the view are drawn although the page is busy. */
const LONGEST_WAIT = 1000;
/** How many blocks are drawn between two looks at the clock. */
const CHUNK = 200;
/** Size of a script that is not drawn, for the length of the scroll bars. Long ones are higher. */
const GUESSED = {width: 300, height: 300};
const heightOf = (rows: number): number => Math.max(GUESSED.height, rows * LEAST_HEIGHT);

/** On: scripts far from the view are drawn once it comes near, not in idle moments. */
export const lazyLoading = {enabled: false};

/** Replaces what a workspace shows, at once and without telling anybody. */
export function clearAndLoad(root: Element, workspace: Workspace): string[] {
  return quietly(workspace, () => {
    clear(workspace);
    return domToWorkspace(root, workspace);
  });
}

/** Draws the scripts in view at once, then those around it, and the others later, as far as they are still wanted. */
export function clearAndLoadDeferred(
  root: Element,
  workspace: Workspace,
  {onDone}: {onDone?(): void} = {},
  records: BlockRecords | null = null
): {cancel(): void} {
  const loader = new ScriptLoader(workspace, records, onDone);
  quietly(workspace, () => {
    clear(workspace);
    loaders.set(workspace, loader);
    loadVariables(root, workspace);
    // Thousands of them would take seconds as XML.
    records?.variables?.forEach((variables, scope) => {
      for (const {name, type, id, isCloud} of variables)
        mapOf(workspace).createVariable(name, type, id, scope === 1, isCloud);
    });
    const {scripts, others} = sortContents(root);
    loader.add(scripts);
    loader.drawView();
    loadOthers(others, workspace);
  });
  hideFarScripts(workspace);
  loader.continue();
  return loader;
}

/** Thousands of blocks go sooner while they are no part of the page. */
function clear(workspace: Workspace): void {
  const canvas = workspace.getCanvas();
  const {parentNode, nextSibling} = canvas;
  canvas.remove();
  try {
    workspace.clear();
    looseBlocks.delete(workspace);
  } finally {
    parentNode!.insertBefore(canvas, nextSibling);
  }
}

function quietly<T>(workspace: Workspace, change: () => T): T {
  Blockly.Events.disable();
  workspace.setResizesEnabled(false);
  try {
    return change();
  } finally {
    workspace.setResizesEnabled(true);
    Blockly.Events.enable();
  }
}

const loaders = new WeakMap<Workspace, ScriptLoader>();
export function loaderOf(workspace: Workspace): ScriptLoader | undefined {
  return loaders.get(workspace);
}

class ScriptLoader {
  readonly waiting = new Map<string, DeferredScript>();
  private timer = 0;
  private idle = 0;
  /** Whether blocks of drawn scripts may have no elements yet. */
  private hasRest = false;

  constructor(
    private readonly workspace: Workspace,
    private readonly records: BlockRecords | null,
    private onDone?: () => void
  ) {}

  add(scripts: readonly Element[]): void {
    const {records, waiting} = this;
    for (const element of scripts) {
      const number = (name: string): number => parseFloat(element.getAttribute(name) ?? '') || 0;
      waiting.set(element.id || Blockly.utils.idGenerator.genUid(), {
        element,
        type: element.getAttribute('type')!,
        x: number('x'),
        y: number('y'),
        height: heightOf(element.querySelectorAll('next > block').length)
      });
    }
    for (const id of scripts.length ? [] : (records?.scripts ?? [])) {
      if (records!.blocks[id]) waiting.set(id, new RecordedScript(records!, id));
    }
  }

  /** Draws the scripts in view, as far as nobody has to wait for it. `continue` draws the others. */
  drawView(): void {
    const end = performance.now() + FIRST_SLICE;
    const view = this.workspace.isVisible() && nearView(this.workspace, 0);
    if (!view) return;
    this.draw(this.waitingIn(view), FIRST_SLICE, view);
    // What hangs on the pointer has no place in the workspace until it is put down.
    while (this.hasRest && !this.workspace.isDragging() && performance.now() < end) {
      const rest = this.restOf();
      const first = rest.findIndex(block => isReached(block, view));
      if (first < 0) break;
      this.drawFrom(rest.slice(first), CHUNK);
    }
  }

  /** Those in view, or else those around it. */
  private nextScripts(): string[] {
    const {workspace, waiting} = this;
    const inView = waiting.size ? this.waitingIn(nearView(workspace, 0)) : [];
    return inView.length || !waiting.size ? inView : this.waitingIn(nearView(workspace));
  }

  private waitingIn(near: Blockly.utils.Rect | null): string[] {
    if (!near) return [];
    return [...this.waiting]
      .filter(([, script]) => {
        const {x, y} = mirrored(this.workspace, script);
        const [left, right] = this.workspace.RTL ? [x - GUESSED.width, x] : [x, x + GUESSED.width];
        return near.intersects(new Blockly.utils.Rect(y, y + script.height, left, right));
      })
      .map(([id]) => id);
  }

  /**
   * Builds until the time is up; one flush for all, since each one sorts all connections. Of long scripts only what is
   * near the view is drawn.
   */
  private draw(ids: Iterable<string>, time = Infinity, near = nearView(this.workspace)): void {
    const end = performance.now() + time;
    const tops: Blockly.BlockSvg[] = [];
    const bottom = near?.bottom ?? -Infinity;
    quietly(this.workspace, () => {
      for (const id of ids) {
        const script = this.waiting.get(id);
        this.waiting.delete(id);
        const element = script?.element;
        if (element) tops.push(buildStack(element, this.workspace, bottom - script.y));
        if (performance.now() > end) break;
      }
      flush(this.workspace, tops);
    });
    this.hasRest ||= tops.some(top => blocksOf(top, false).some(block => !block.initialized));
  }

  /** Draws blocks of long scripts that were left out, each before those below it, until the time is up. */
  drawRest(time = Infinity): void {
    const end = performance.now() + time;
    while (this.hasRest && performance.now() < end) this.drawFrom(this.restOf(), time === Infinity ? Infinity : CHUNK);
  }

  private restOf(): Blockly.BlockSvg[] {
    const rest = this.workspace
      .getTopBlocks(false)
      .flatMap(script => blocksOf(script, false))
      .filter(block => !block.initialized);
    this.hasRest = rest.length > 0;
    return rest;
  }

  private drawFrom(rest: readonly Blockly.BlockSvg[], count: number): void {
    const blocks = rest.slice(0, count);
    quietly(this.workspace, () => {
      for (const block of blocks) {
        block.initSvg();
        block.queueRender();
      }
      Blockly.renderManagement.triggerQueuedRenders(this.workspace);
      const inReach = blocks.filter(block => !block.getRootBlock().hiddenByFrame);
      for (const end of inReach.flatMap(block => block.getConnections_(true))) end.setTracking(true);
    });
  }

  /** Draws whole scripts, wherever they are. */
  drawWhole(ids: Iterable<string>): void {
    this.draw(ids);
    this.drawRest();
  }

  /**
   * Goes on in idle moments, or waits for the view to move when scripts are drawn lazily. Behind another tab, or behind
   * the project's text, nothing is drawn: by the time that it is seen again the scripts may be others.
   */
  continue(): void {
    this.stop();
    if (!this.workspace.isVisible()) return;
    const near = this.nextScripts();
    if (!this.hasRest && !near.length && (lazyLoading.enabled || !this.waiting.size)) return this.finish();
    const goOn = (): void => {
      if (!this.workspace.isDragging()) {
        if (near.length) this.draw(near, SLICE);
        else if (this.hasRest) this.drawRest(SLICE);
        else this.draw([...this.waiting.keys()], SLICE);
        hideFarScripts(this.workspace);
      }
      this.continue();
    };
    // A game that runs comes before what nobody sees.
    if (near.length) this.timer = window.setTimeout(goOn);
    else this.idle = requestIdleCallback(goOn, {timeout: LONGEST_WAIT});
  }

  private stop(): void {
    clearTimeout(this.timer);
    cancelIdleCallback(this.idle);
  }

  private finish(): void {
    const {onDone} = this;
    this.onDone = undefined;
    if (onDone) this.timer = window.setTimeout(onDone);
  }

  /** Those far from the view stay out of the page's layout, which would take longer than drawing them. */
  drawAll(): void {
    this.drawWhole([...this.waiting.keys()]);
    hideFarScripts(this.workspace);
    this.continue();
  }

  /** The waiting script that holds a block. */
  find(blockId: string): string | null {
    const own = this.records && scriptOf(this.records, blockId);
    if (own && this.waiting.has(own)) return own;
    for (const [id, script] of this.waiting) {
      if (
        (!(script instanceof RecordedScript) && script.element!.querySelector(`[id="${CSS.escape(blockId)}"]`)) ||
        id === blockId
      )
        return id;
    }
    return null;
  }

  cancel(): void {
    this.stop();
    this.waiting.clear();
    this.onDone = undefined;
  }
}

/** Whether the view shows the place of a block that is not drawn: right below or inside the last one that is. */
function isReached(block: Blockly.BlockSvg, near: Blockly.utils.Rect): boolean {
  const above = block.getParent() as (Blockly.BlockSvg & {xy: Blockly.utils.Coordinate}) | null;
  return (
    !!above?.initialized && above.xy.y < near.bottom && near.intersects(block.getRootBlock().getBoundingRectangle())
  );
}

/** A script that is read from the records when it is drawn, so that changes made in the meantime are in it. */
class RecordedScript implements DeferredScript {
  readonly height: number;

  constructor(
    private readonly records: BlockRecords,
    private readonly id: string
  ) {
    this.height = heightOf(rowsOf(records, id));
  }

  private get block(): Record<string, any> {
    return this.records.blocks[this.id] ?? {};
  }
  get type(): string {
    return this.block.opcode ?? '';
  }
  get x(): number {
    return Number(this.block.x) || 0;
  }
  get y(): number {
    return Number(this.block.y) || 0;
  }
  /** Null once the script has been deleted or has become part of another one. */
  get element(): Element | null {
    return this.block.topLevel ? recordsToXml(this.records, this.id) : null;
  }
}

/** The rectangle of all scripts that wait to be drawn. */
export function waitingBounds(workspace: Workspace): Blockly.utils.Rect | null {
  let bounds: Blockly.utils.Rect | null = null;
  for (const script of loaderOf(workspace)?.waiting.values() ?? []) {
    const {x, y} = mirrored(workspace, script);
    bounds ??= new Blockly.utils.Rect(y, y, x, x);
    bounds.top = Math.min(bounds.top, y);
    bounds.bottom = Math.max(bounds.bottom, y + script.height);
    bounds.left = Math.min(bounds.left, x - (workspace.RTL ? GUESSED.width : 0));
    bounds.right = Math.max(bounds.right, x + (workspace.RTL ? 0 : GUESSED.width));
  }
  return bounds;
}
