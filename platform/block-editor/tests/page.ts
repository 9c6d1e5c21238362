/*
 * Sets up a block editor inside the page, joined to a real block container and a minimal runtime,
 * and tells whether the two sides still agree. Opening a workspace must come first: it loads the
 * library once, then makes a new model and workspace, and passes each workspace event on to the
 * container. For the comparison both sides are written as XML and brought into the same neutral
 * form, so that just real differences remain. The variables exported here are filled by that
 * opening, and tests read them through the page's window.
 */
import type {CodeWorkspace, DeclarationBlock, ScratchBlocks, WorkspaceOptions} from '..';
import {buildToolboxXml, loadScratchBlocks} from '..';

/** What the tests of this folder do inside the page: a workspace, and a block container that follows its events. */
export let library: ScratchBlocks;
/**
 * Each opening replaces this and disposes the one before, so a test has to read it anew and not
 * keep an old reference.
 */
export let workspace: CodeWorkspace;
export {buildToolboxXml};

export interface Model {
  blocks: any;
  target: any;
  runtime: any;
}
export let model: Model;

export async function open(options: WorkspaceOptions = {}, locale = 'en'): Promise<void> {
  // Loading and the change to dragging are done once per page. Doing them again would put one
  // replacement on top of another.
  if (!library) {
    library = await loadScratchBlocks();
    // Decides whether a drag takes a single block or the whole stack below it: here just with the
    // Ctrl key held, and not at all if there is no event.
    library.points.singleDrag.instead((_, event) => event?.ctrlKey ?? false);
  }
  library.ScratchMsgs.setLocale(locale);
  workspace?.dispose();
  document.body.replaceChildren();
  document.body.style.cssText = 'margin:0;height:100vh';
  const area = document.body.appendChild(document.createElement('div'));
  area.style.cssText = 'position:absolute;inset:0 200px 0 0';
  // The model has to exist before the workspace, because the library is bound to it first and may
  // ask it for menu entries and variables while the palette is built.
  model = await makeModel();
  library.bindBlockEditorToVm({runtime: model.runtime, editingTarget: model.target});
  // The given options come last, so a test can override any of these defaults.
  workspace = library.inject(area, {
    toolbox: buildToolboxXml(),
    media: '/static/blocks-media/default/',
    comments: true,
    sounds: false,
    zoom: {controls: true, wheel: true, startScale: 0.675},
    ...options
  });
  workspace.addChangeListener(event => model.blocks.blocklyListen(event));
  // The palette is a workspace of its own and has its own container. Options may leave it out,
  // hence the optional calls.
  workspace
    .getFlyout()
    ?.getWorkspace()
    .addChangeListener(event => model.runtime.flyoutBlocks.blocklyListen(event));
  // The events of the setup are delivered before a test begins, so they do not mix with its own.
  await settle();
}

/** The block whose signature is being written, in a workspace of its own as the page's dialog shows it. */
export let declaration: DeclarationBlock;
/**
 * Set when the dialog opens, so it can be called only after a definition was asked for. True hands
 * over the signature, false gives it up.
 */
export let closeDialog: (keep: boolean) => void;

export function answerWithDialog(): void {
  // Takes the place of the page's real dialog: the library calls this with the present signature
  // and waits for the answer through the callback.
  library.Procedures.externalProcedureDefCallback = (mutation, done) => {
    const area = document.body.appendChild(document.createElement('div'));
    area.style.cssText = 'position:absolute;left:400px;top:300px;width:700px;height:260px;z-index:50';
    const blocks = library.Blocks as any;
    const {defaultToolbox} = blocks;
    // The dialog's workspace is to have no palette. The default is shared by the whole library, so
    // it is emptied just for this one call and put back directly after it.
    blocks.defaultToolbox = null;
    const own = library.inject(area, {media: '/static/blocks-media/default/', zoom: {startScale: 1}, comments: false});
    blocks.defaultToolbox = defaultToolbox;
    declaration = own.newBlock('procedures_declaration') as DeclarationBlock;
    // Every change in the dialog lets the declaration update its signature. Events can still
    // arrive after it was disposed, hence the check.
    own.addChangeListener(() => {
      if (!declaration.isDeadOrDying()) declaration.onChangeFn();
    });
    declaration.domToMutation!(mutation);
    declaration.initSvg();
    declaration.queueRender();
    declaration.moveBy(60, 80);
    closeDialog = keep => {
      // The signature is read before the workspace is disposed, since the block goes with it.
      const result = declaration.mutationToDom!();
      own.dispose();
      area.remove();
      done(keep ? result : null);
    };
  };
}

export async function makeModel(): Promise<Model> {
  // Taken by address: the layers above are no part of this folder, and yet they must agree with it.
  const load = (path: string): Promise<any> => import(/* @vite-ignore */ path);
  const [{BlockContainer}, {Target}] = await Promise.all<any>([
    load('/project/block-container.ts'),
    load('/project/target.ts')
  ]);
  // The container asks its target for costumes, sounds and a name. This one plays the stage and
  // answers with fixed lists.
  class Sprite extends Target {
    isStage = true;
    isOriginal = true;
    getName(): string {
      return 'Stage';
    }
    getCostumes(): object[] {
      return [{name: 'backdrop1'}, {name: 'backdrop2'}];
    }
    getSounds(): object[] {
      return [{name: 'pop'}];
    }
  }
  // Methods that the tests look at note their calls in a list, the others do nothing or give a
  // fixed answer. The functions name the target before it is made, which works because they are
  // called only later.
  const runtime: any = {
    calls: [],
    targets: [],
    emitProjectChanged() {},
    requestBlocksUpdate() {},
    requestUpdateMonitor() {},
    quietGlow() {},
    toggleScript: (id: string) => runtime.calls.push(['toggleScript', id]),
    emitBlockDragUpdate: (outside: boolean) => runtime.calls.push(['dragUpdate', outside]),
    emitBlockEndDrag: (dragged: object[], id: string) => runtime.calls.push(['endDrag', id, dragged.length]),
    getEditingTarget: () => target,
    getTargetForStage: () => target,
    getSpriteTargetByName: () => null,
    getTargetById: () => target,
    getMonitorState: () => new Map(),
    requestAddMonitor() {},
    requestShowMonitor: () => true,
    requestHideMonitor() {},
    requestRemoveMonitor() {}
  };
  const blocks = new BlockContainer(runtime);
  const target = new (Sprite as any)(runtime, blocks);
  runtime.targets.push(target);
  runtime.flyoutBlocks = new BlockContainer(runtime);
  runtime.monitorBlocks = new BlockContainer(runtime);
  runtime.monitorBlockInfo = {};
  // Joins the block's id and its field values: "a" with the fields "b" and "c" gives "a_b_c".
  runtime.monitorIdForBlock = (id: string, fields: object) =>
    [id, ...Object.values(fields).map(({value}) => value)].join('_');
  return {blocks, target, runtime};
}

/** Waits until all events have reached their listeners. */
export async function settle(): Promise<void> {
  // One round waits for a frame and then for a timer. Handling an event can cause further events
  // and drawing, so four rounds are made in a row.
  for (let i = 0; i < 4; i++) {
    await new Promise(resolve => {
      requestAnimationFrame(resolve);
    });
    await new Promise(resolve => {
      setTimeout(resolve);
    });
  }
}

/**
 * Where workspace and block container disagree: nothing, if all is well. Blocks may still be pushing each other apart.
 */
export async function difference(): Promise<string> {
  let wrong = '';
  // Tries up to ten times and stops at the first agreement. A difference that is merely on its way
  // disappears in a later try, while a real one is still there after the last and is returned.
  for (let i = 0; i < 10 && (i === 0 || wrong); i++) {
    await settle();
    wrong = differenceNow();
  }
  return wrong;
}

function differenceNow(): string {
  // The container's XML is parsed again, so both sides go through the same steps from here on.
  const wrong = compare(
    scriptsShown(),
    scriptsOf(library.Xml.textToDom(`<xml>${model.blocks.toXML(model.target.comments)}</xml>`))
  );
  if (wrong) return wrong;
  // Each pair becomes "id,name". Sorting makes the order in which the two sides keep their
  // variables unimportant.
  const variables = (list: Iterable<[string, string]>): string => [...list].map(String).toSorted().join();
  const own = variables(
    workspace
      .getVariableMap()
      .getAllVariables()
      .map(variable => [variable.getId(), variable.getName()])
  );
  const theirs = variables(Object.values<any>(model.target.variables).map(({id, name}) => [id, name]));
  return own === theirs ? '' : `variables shown: ${own}\nkept: ${theirs}`;
}

type Scripts = Record<string, string>;
/** Without the ids of shadows, on request: they are made anew when an input comes back. */
export const scriptsShown = (shadowIds = true, of = workspace): Scripts =>
  scriptsOf(library.Xml.workspaceToDom(of as any), shadowIds);

/** The first script in which the two differ. */
export function compare(first: Scripts, second: Scripts): string {
  // The ids of both sides are gone through, so a script that only one of them has is found as well
  // and shows as undefined on the other.
  for (const id of new Set([...Object.keys(first), ...Object.keys(second)])) {
    if (first[id] !== second[id]) return `shown: ${first[id]}\nkept:  ${second[id]}`;
  }
  return '';
}

/**
 * Keyed by the id of the first block, so the order of scripts does not count.
 */
export const scriptsOf = (root: Element, shadowIds = true): Scripts =>
  Object.fromEntries(
    [...root.children]
      .filter(({tagName}) => tagName === 'block')
      .map(script => [script.id, JSON.stringify(plain(script, shadowIds))])
  );
/**
 * Compares by the JSON text, because the elements are nested lists that have no order of their
 * own.
 */
const sorted = (list: unknown[]): unknown[] =>
  list.toSorted((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1));

/** A block in a form that does not depend on the writer: sorted, without what is empty. */
function plain(block: Element, shadowIds: boolean): unknown {
  // Looks at direct children only. A search through all descendants would also find the parts of
  // blocks further inside.
  const inside = (name: string): Element[] => [...block.children].filter(({tagName}) => tagName === name);
  const [comment] = inside('comment');
  const [next] = inside('next');
  // The container keeps what was in an input that is no longer there.
  const values = [...inside('value'), ...inside('statement')].filter(
    value => value.children.length && workspace.getBlockById(block.id)?.getInput(value.getAttribute('name')!) !== null
  );
  // Positions are rounded, and a missing one counts as 0, so blocks inside a script compare equal
  // whether or not zeros are written. Names of mutation attributes are set in lower case, and a
  // field that has an id, such as a variable, counts by it and not by its text.
  return [
    block.tagName,
    block.getAttribute('type'),
    block.tagName === 'block' || shadowIds ? block.id : '',
    block.getAttribute('boolean-toggle'),
    ['x', 'y'].map(name => Math.round(Number(block.getAttribute(name)))),
    comment && [
      comment.id,
      comment.textContent,
      ...['x', 'y', 'w', 'h'].map(name => Math.round(Number(comment.getAttribute(name))))
    ],
    inside('mutation')
      .filter(({attributes}) => attributes.length)
      .map(mutation =>
        [...mutation.attributes]
          .filter(({name}) => name !== 'xmlns')
          .map(({name, value}) => `${name.toLowerCase()}=${value}`)
          .toSorted()
      ),
    inside('field')
      .map(field => [field.getAttribute('name'), field.id || field.textContent].join(':'))
      .toSorted(),
    sorted(
      values.map(value => [value.getAttribute('name'), sorted([...value.children].map(one => plain(one, shadowIds)))])
    ),
    next && plain(next.children[0], shadowIds)
  ];
}

/** One stack of as many blocks, each with a number. */
export function longScript(count: number): {blocks: Record<string, any>; scripts: string[]} {
  // A count of 3 gives b0, b1 and b2, joined in this order, with the shadows n0 to n2 holding 0, 1
  // and 2. The distinct numbers let a test tell the blocks apart. The count must be at least 1, as
  // b0 is named as the script in any case.
  const blocks: Record<string, any> = {};
  for (let i = 0; i < count; i++) {
    const id = `b${i}`;
    blocks[id] = {
      id,
      opcode: 'motion_movesteps',
      fields: {},
      shadow: false,
      topLevel: !i,
      x: 40,
      y: 40,
      parent: i ? `b${i - 1}` : null,
      next: i < count - 1 ? `b${i + 1}` : null,
      inputs: {STEPS: {name: 'STEPS', block: `n${i}`, shadow: `n${i}`}}
    };
    blocks[`n${i}`] = {
      id: `n${i}`,
      opcode: 'math_number',
      fields: {NUM: {name: 'NUM', value: String(i)}},
      shadow: true,
      topLevel: false,
      parent: id,
      next: null,
      inputs: {}
    };
  }
  return {blocks, scripts: ['b0']};
}
