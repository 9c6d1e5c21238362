/*
 * Makes seeded random edits in the code area of a real page, and checks that undo and redo bring
 * back what the project was and that the screen agrees with what is saved. installEdits runs
 * inside the page and leaves editOnce and report on its window. editOnce makes one edit or goes
 * some steps back and forth, and compares snapshots that are kept by the depth of the undo stack.
 * The test calls it step by step; an empty answer means that all is well, and any other text says
 * what went wrong.
 */
import type {Page} from 'playwright-core';
import {afterAll, beforeAll, expect, it} from 'vitest';
import {startBuiltPage, type BuiltPage} from '../../testing/built-page';
import {addSprite, difference} from '../../testing/code-area';

/**
 * Shared by all seeds; each test opens a page of its own from it.
 */
let built: BuiltPage;
beforeAll(async () => {
  built = await startBuiltPage();
});
afterAll(() => built.close());

/** Runs in the page: edits of every kind, and what the project is after each. */
function installEdits(seed: number): void {
  // Playwright sends this function to the page as source text, so it can use nothing from the
  // module around it. The seed comes in as an argument.
  const vm = window.vm!;
  const library = (window as any).ScratchBlocks;
  // Equal seeds give equal sequences. Seed 1 leads to the state 1664525 + 1013904223 = 1015568748,
  // and so to about 0.236. With a state below 4294967296 the product stays below 2^53, so no
  // digits are lost.
  const generator = (start: number) => {
    let state = start;
    return (): number => {
      state = (state * 1664525 + 1013904223) % 4294967296;
      return state / 4294967296;
    };
  };
  const random = generator(seed);
  // New ids, and how far scripts push each other aside.
  Math.random = generator(seed + 1e6);
  // An empty list gives undefined, whatever the type says. Many edits count on this and stop when
  // nothing was picked.
  const pick = <T>(list: readonly T[]): T => list[Math.floor(random() * list.length)];
  const workspace = (): any => library.getMainWorkspace();
  const target = (): any => vm.editingTarget!;
  // Events fired within one group are undone together, so the work is one step. The group must end
  // even if the work throws, or later edits would join it.
  const grouped = (work: () => void): void => {
    library.Events.setGroup(true);
    try {
      work();
    } finally {
      library.Events.setGroup(false);
    }
  };
  // Leaves out shadows, and scripts that a frame hides.
  const own = (): any[] =>
    workspace()
      .getAllBlocks(false)
      .filter((block: any) => !block.isShadow() && !block.getRootBlock().hiddenByFrame);
  const place = (): {x: number; y: number} => ({x: Math.round(random() * 900), y: Math.round(random() * 700)});

  /** A signature of labels and arguments; an edited one keeps some of the old arguments. */
  const signature = (old?: Element): Element => {
    // The proccode has one %s or %b for each id, in the same order, so kinds[i] belongs to
    // known[i]. If 'do 2 %s %b' keeps only its second argument and gets no new one, the result may
    // be 'do 0 %b'. Without an old signature both lists start empty.
    const known: string[] = JSON.parse(old?.getAttribute('argumentids') || '[]');
    const kinds = old?.getAttribute('proccode')?.match(/%[sb]/g) ?? [];
    const kept = known.flatMap((id, i) => (random() < 0.6 ? [[id, kinds[i]]] : []));
    if (random() < 0.6) kept.push([library.utils.idGenerator.genUid(), pick(['%s', '%b'])]);
    const mutation = library.utils.xml.createElement('mutation');
    const attributes = {
      proccode: ['do', Math.floor(random() * 4), ...kept.map(([, kind]) => kind)].join(' '),
      argumentids: JSON.stringify(kept.map(([id]) => id)),
      argumentnames: JSON.stringify(kept.map((_, i) => `name ${i} ${Math.floor(random() * 100)}`)),
      argumentdefaults: JSON.stringify(kept.map(([, kind]) => (kind === '%b' ? 'false' : ''))),
      warp: String(random() < 0.5)
    };
    for (const [name, value] of Object.entries(attributes)) mutation.setAttribute(name, value);
    return mutation;
  };

  // An edit returns null when there was nothing to do, and otherwise a detail for the log. Entries
  // such as add2 repeat an edit: pick chooses evenly among the entries, so these come more often.
  const edits: Record<string, () => string | null | void | Promise<string | null | void>> = {
    add() {
      const palette = workspace().getFlyout().getWorkspace();
      const block: any = pick(palette.getTopBlocks(false));
      // Without ids in the XML, the new block gets its own instead of that of the palette's block.
      const xml = library.Xml.blockToDom(block, true);
      const {x, y} = place();
      xml.setAttribute('x', x);
      xml.setAttribute('y', y);
      grouped(() => library.Xml.domToBlock(xml, workspace()));
      return block.type;
    },
    add2: () => edits.add(),
    add3: () => edits.add(),
    join() {
      const tops = workspace()
        .getTopBlocks(false)
        .filter((block: any) => !block.hiddenByFrame && (block.previousConnection || block.outputConnection));
      const top: any = pick(tops);
      if (!top) return null;
      // A reporter connects by its output, a stack block by its top; wanted is the type of
      // connection that each of them fits.
      const end = top.outputConnection ?? top.previousConnection;
      const wanted = top.outputConnection ? 1 : 3;
      // Connections in the script itself are left out, since a script cannot hang on itself.
      const ends = own()
        .filter(block => block.getRootBlock() !== top)
        .flatMap(block => block.getConnections_(true))
        .filter(one => one.type === wanted && one.getConnectionChecker().canConnect(end, one, false));
      const to: any = pick(ends);
      if (!to) return null;
      grouped(() => to.connect(end));
      return `${top.type} to ${to.getSourceBlock().type}`;
    },
    join2: () => edits.join(),
    move() {
      const top: any = pick(workspace().getTopBlocks(false));
      if (!top || top.hiddenByFrame) return null;
      const {x, y} = place();
      const from = top.getRelativeToSurfaceXY();
      // moveBy takes a distance: from 100 to a wanted 340 it is 240.
      grouped(() => top.moveBy(x - from.x, y - from.y));
      return top.type;
    },
    takeOut() {
      const block = pick(own().filter(one => one.getParent()));
      if (!block) return null;
      grouped(() => {
        // If unplug gets true, the blocks below close the gap; otherwise they come along with the
        // block.
        block.unplug(random() < 0.5);
        block.moveBy(40, 40);
      });
      return block.type;
    },
    remove() {
      const block = pick(own());
      if (!block || block.type.startsWith('procedures_')) return null;
      const {type} = block;
      library.points.blockDeletion.run(block, random() < 0.4);
      return type;
    },
    field() {
      const fields = workspace()
        .getAllBlocks(false)
        .flatMap((block: any) => [...block.getFields()])
        .filter((field: any) => field.EDITABLE && field.isSerializable());
      const field: any = pick(fields);
      if (!field) return null;
      // Entries such as RENAME_VARIABLE_ID are commands of the menu and no values that a field
      // could keep. If nothing else is left, there is no edit.
      const options = field.getOptions?.().filter(([, value]: string[]) => !/_ID$|SOUND_RECORD/.test(value));
      if (options?.length === 0) return null;
      // Without a menu, a colour field gets a fixed colour and any other field a number from 0 to
      // 98 as text.
      const value = options
        ? pick<any>(options)[1]
        : field.name === 'COLOUR'
          ? '#123456'
          : `${Math.floor(random() * 99)}`;
      grouped(() => field.setValue(value));
      return `${field.getSourceBlock().type}.${field.name}=${value}`;
    },
    field2: () => edits.field(),
    comment() {
      // In about three of ten draws, or when there are no blocks, a free comment is added. A block
      // without a comment gets one, and an existing comment gets one of the five changes below.
      const block = random() < 0.7 ? pick(own()) : null;
      const {x, y} = place();
      if (block?.comment) {
        const {comment} = block;
        const from = comment.getRelativeToSurfaceXY();
        const change = pick<() => void>([
          () => comment.setText(`t${random()}`),
          () => comment.setSize(100 + x / 3, 100 + y / 3),
          () => comment.setMinimized(!comment.isMinimized()),
          () => comment.moveBy(x - from.x, y - from.y),
          () => comment.dispose()
        ]);
        grouped(change);
      } else if (block) grouped(() => block.setCommentText('new'));
      else grouped(() => workspace().addComment(null, null, `free ${x}`, {x, y}).fireCreated());
      return block?.type ?? 'free';
    },
    frame() {
      // Without frames this is undefined, which leads to a new frame below.
      const frame: any = pick([...workspace().frames_.values()]);
      const {x, y} = place();
      if (!frame || random() < 0.2) {
        grouped(() => workspace().addFrame(null, 'frame', {x, y}, 400, 300).fireCreated());
        return 'new';
      }
      // One draw decides: below 0.6 the frame folds or unfolds, below 0.7 it goes, below 0.8 it
      // gets a new size, below 0.85 a new title, and otherwise it is dragged. The log is coarser
      // and says 'moves' for all from 0.7 on.
      const kind = random();
      if (kind < 0.6) grouped(() => frame.setCollapsed(!frame.isCollapsed()));
      else if (kind < 0.7) grouped(() => frame.dispose());
      else if (kind < 0.8) grouped(() => frame.edit({width: 200 + x / 2, height: 100 + y / 2}));
      else if (kind < 0.85) grouped(() => frame.edit({title: `frame ${x}`}));
      else
        grouped(() => {
          frame.startDrag();
          frame.drag(new library.utils.Coordinate(x, y));
          frame.endDrag();
        });
      return `${frame.id} ${kind < 0.6 ? 'folds' : kind < 0.7 ? 'goes' : 'moves'}`;
    },
    frame2: () => edits.frame(),
    variable() {
      const name = `v${Math.floor(random() * 1000)}`;
      // On the stage the last argument is false, and no random number is drawn for it.
      workspace().createVariable(name, pick(['', 'list']), null, !target().isStage && random() < 0.5);
      return name;
    },
    renameVariable() {
      const variable: any = pick(workspace().getVariableMap().getAllVariables());
      if (!variable) return null;
      workspace().renameVariableById(variable.getId(), `r${Math.floor(random() * 1000)}`);
      return variable.getId();
    },
    forgetVariable() {
      const variable: any = pick(workspace().getVariableMap().getAllVariables());
      if (!variable || variable.type === 'broadcast_msg') return null;
      workspace().deleteVariableInternal_(variable);
      return variable.getId();
    },
    moveVariable() {
      const variable: any = pick(workspace().getVariableMap().getAllVariables());
      // The stage has no variables for one sprite only, so there is no scope to switch.
      if (!variable || variable.type === 'broadcast_msg' || target().isStage) return null;
      const {name, isLocal} = variable;
      workspace().changeVariableScope(variable.getId(), {name, isLocal: !isLocal, isCloud: false});
      return `${name} ${isLocal}`;
    },
    cleanUp() {
      if (random() < 0.7) return null;
      const event = new PointerEvent('contextmenu', {clientX: 500, clientY: 300});
      // Runs the entry that a user would click. It is found by its text, in whatever language the
      // messages are.
      library.points.workspaceMenu
        .run(workspace(), event)
        .find(({text}: any) => text === library.Msg.CLEAN_UP)
        .callback();
      return '';
    },
    define() {
      // Takes the place of the dialog and answers at once with a random signature, so the
      // library's own path for a new definition runs without anybody typing.
      library.Procedures.externalProcedureDefCallback = (_: Element, done: (made: Element) => void) =>
        done(signature());
      library.Procedures.createProcedureDefCallback_(workspace());
      return '';
    },
    redefine() {
      // A call leads to the same editing as the definition. The new signature may drop arguments
      // while blocks still sit in their inputs, which an undo has to bring back.
      const block = pick(own().filter(({type}) => /^procedures_(call|definition)$/.test(type)));
      if (!block) return null;
      library.Procedures.externalProcedureDefCallback = (old: Element, done: (made: Element) => void) =>
        done(signature(old));
      library.Procedures.editProcedureCallback_(block);
      return block.type;
    },
    inputs() {
      const block = pick(own().filter(({type}) => /^operator_(add|and|join|max)$/.test(type)));
      if (!block) return null;
      // The arrows are told from other fields by their property 'by'. Blockly calls showEditor_ on
      // a click, so this acts as one. A block without arrows stays as it is but is logged all the
      // same.
      const arrows = [...block.getFields()].filter((field: any) => 'by' in field);
      pick<any>(arrows)?.showEditor_?.();
      return block.type;
    },
    deleteAll() {
      // Goes on in about one of five draws; more often, and few scripts would live long enough for
      // the other edits. All scripts go in one group, so a single undo must bring them all back.
      if (random() < 0.8) return null;
      grouped(() => {
        for (const block of workspace().getTopBlocks(false)) block.dispose(false);
      });
      return '';
    },
    switchKind() {
      const block = pick(own());
      if (!block) return null;
      const event = new PointerEvent('contextmenu', {clientX: 500, clientY: 300});
      // The others ask something, begin a drag or are edits of their own here.
      const other = /^(Duplicate|Copy|Cut|Add|Remove|Delete|Edit|Rename|Go to d|Inspect)/;
      // The filter may leave nothing, and then entry is undefined. A disabled entry counts as
      // nothing to do as well.
      const entry: any = pick(library.points.blockMenu.run(block, event).filter(({text}: any) => !other.test(text)));
      if (!entry?.enabled) return null;
      const {type} = block;
      entry.callback();
      return `${type} to ${entry.text}`;
    },
    copy() {
      const block = pick(own());
      if (!block) return null;
      grouped(() => workspace().paste(library.Xml.blockToDomWithXY(block)));
      return block.type;
    },
    async backpack() {
      const {x, y} = place();
      // There are four possible ids, dropped0 to dropped3, all with the same name. So a drop may
      // bring a variable that is new, one that is there already, or a second one of that name.
      const field = {name: 'VARIABLE', id: `dropped${Math.floor(random() * 4)}`, value: 'dropped', variableType: ''};
      const show = {opcode: 'data_showvariable', inputs: {}, fields: {VARIABLE: field}, next: null, parent: null};
      const both = {shadow: false, x, y};
      // A stack of two blocks that use the same variable. Their next and parent must name each
      // other, and only the first is a top-level block with a script of its own.
      const blocks = [
        {...show, ...both, id: 'show', next: 'hide', topLevel: true},
        {...show, ...both, id: 'hide', opcode: 'data_hidevariable', parent: 'show', topLevel: false}
      ];
      // As they come out of a file: no two share anything.
      await vm.shareBlocksToTarget(JSON.parse(JSON.stringify({blocks})), target().id);
    }
  };

  /** These are no steps of the code area; some say how to take themselves back. */
  const others: Record<string, () => string | null | void | Promise<string | null | void>> = {
    /** As a running script does: no step, but what comes back has the value. */
    setVariable() {
      const owners = [target(), vm.runtime.getTargetForStage()];
      // Taken from both the sprite and the stage, whose variables the sprite can use too. On the
      // stage both owners are the same.
      const variable: any = pick(owners.flatMap(owner => Object.values<any>(owner.variables)));
      if (!variable || variable.type === 'broadcast_msg') return null;
      // Written straight into the record, past the workspace, so no event tells of it. A variable
      // with a type gets a list here, one without gets its own name.
      variable.value = variable.type ? [1, variable.name] : variable.name;
      return variable.id;
    },
    renameCostume() {
      const index = Math.floor(random() * target().getCostumes().length);
      vm.renameCostume(index, `costume ${Math.floor(random() * 1000)}`);
    },
    renameSound() {
      if (target().getSounds().length) vm.renameSound(0, `sound ${Math.floor(random() * 1000)}`);
    },
    renameSprite() {
      const sprite = pick(vm.runtime.targets.filter(one => one.isOriginal && !one.isStage));
      vm.renameSprite(sprite.id, `sprite ${Math.floor(random() * 1000)}`);
    },
    async copyCostume() {
      await vm.duplicateCostume(Math.floor(random() * target().getCostumes().length));
    },
    async deleteCostume() {
      const before = costumes();
      const index = Math.floor(random() * target().getCostumes().length);
      // What comes back is a function that undoes the deletion, or nothing if no costume was
      // deleted. Calling it at once must give the same names and assets in the same order.
      const restore = vm.deleteCostume(index);
      if (!restore) return null;
      await restore();
      if (costumes() !== before) throw new Error(`costumes: ${before} became ${costumes()}`);
    },
    async goTo() {
      vm.setEditingTarget(pick(vm.runtime.targets.filter(one => one.isOriginal)).id);
    },
    async duplicateSprite() {
      if (target().isStage) return null;
      // Variables that another sprite's blocks miss come back when it is shown.
      await everything(target().getName());
      // The id is kept because the copy becomes the edited target: target() means the copy until
      // the original is shown again. With the copy deleted, the original must look as before.
      const [before, id] = [snapshot(), target().id];
      await vm.duplicateSprite(id);
      await settle();
      vm.deleteSprite(target().id);
      vm.setEditingTarget(id);
      await settle();
      if (snapshot() !== before) throw new Error(firstDifference(before, snapshot()));
    },
    async giveScript() {
      const script: any = pick(workspace().getTopBlocks(false));
      const other = pick(vm.runtime.targets.filter(one => one.isOriginal && one !== target()));
      if (!script) return null;
      const ids = new Set(script.getDescendants(false).map(({id}: any) => id));
      const all = Object.values<any>(target().blocks._blocks);
      // All shadows of the sprite go along, whether they belong to the script or not. A shadow
      // that is covered by another block is in the project's records but not among the descendants
      // on the screen.
      const blocks = all.filter(({id, shadow}) => ids.has(id) || shadow);
      const comments = Object.values<any>(target().comments).filter(({blockId}) => ids.has(blockId));
      const known = Object.keys(other.comments);
      await vm.shareBlocksToTarget(JSON.parse(JSON.stringify({blocks, comments})), other.id, target().id);
      // Comments that were there before do not count. The new ones are compared by their sorted
      // texts, so neither ids nor order matter.
      const added = Object.values<any>(other.comments).filter(({id}) => !known.includes(id));
      const textsOf = (list: any[]): string =>
        list
          .map(({text}) => text)
          .sort()
          .join();
      if (textsOf(added) !== textsOf(comments)) throw new Error(`comments: ${textsOf(comments)}, ${textsOf(added)}`);
      return `${script.type} to ${other.getName()}`;
    },
    async reload() {
      const name = target().getName();
      // Saves and opens the project in one go. Loading makes new targets, so sprites are found
      // again by name and not by id.
      const load = async (): Promise<void> => vm.loadProject(await vm.saveProjectSb3('arraybuffer'));
      // Files make one operator of ((a + b) + c).
      if (vm.runtime.targets.some(hasRow)) await load();
      // Variables that blocks miss come back when they are shown.
      await everything(name);
      // Both sides leave out what a file does not keep; otherwise every reload would look like a
      // change.
      const before = await everything(name, true);
      await load();
      const after = await everything(name, true);
      if (after !== before) throw new Error(firstDifference(before, after));
    },
    async renameElsewhere() {
      const {id} = target();
      vm.setEditingTarget(pick(vm.runtime.targets.filter(one => one.isOriginal && one.id !== id)).id);
      // The workspace must show the other sprite before a variable is renamed through it, and be
      // done with the rename before the first sprite returns.
      await settle();
      const renamed = await edits.renameVariable();
      await settle();
      vm.setEditingTarget(id);
      return renamed;
    },
    async extension() {
      // Switches the extension on or off. The test loads it at the start, so the first time it is
      // removed.
      if (!vm.extensionManager.isExtensionLoaded('pen')) await vm.extensionManager.loadExtensionURL('pen');
      else vm.removeExtensions(['pen']);
    },
    monitor() {
      const flyout = workspace().getFlyout();
      const reporters = flyout
        .getWorkspace()
        .getTopBlocks(false)
        .filter((block: any) => block.type.startsWith('data_') && block.checkboxInFlyout);
      const reporter: any = pick(reporters);
      if (!reporter) return null;
      flyout.blocks.toggle(reporter);
      return reporter.id;
    },
    async lookAway() {
      // Visiting every sprite first settles which variables exist. After that, looking at another
      // sprite and coming back must change nothing.
      await everything(target().getName());
      const [before, id] = [snapshot(), target().id];
      vm.setEditingTarget(pick(vm.runtime.targets.filter(one => one.isOriginal && one.id !== id)).id);
      await settle();
      vm.setEditingTarget(id);
      await settle();
      if (snapshot() !== before) throw new Error(firstDifference(before, snapshot()));
    },
    async deleteSprite() {
      if (target().isStage) return null;
      await everything(target().getName());
      const before = snapshot();
      // deleteSprite gives back a function that restores the sprite. The snapshot is of the edited
      // target, so the restored sprite must also be the one that is shown again.
      await vm.deleteSprite(target().id)!();
      await settle();
      if (snapshot() !== before) throw new Error(firstDifference(before, snapshot()));
    },
    async sound() {
      const {storage} = vm.runtime;
      // Makes sure that there is a sound to delete. The one deleted below is the first of the
      // list, which need not be this one.
      await vm.addSound({name: 'Pop', md5: `${storage!.getDefaultAssetId(storage!.AssetType.Sound)}.wav`});
      const before = sounds();
      await vm.deleteSound(0)!();
      if (sounds() !== before) throw new Error(`sounds: ${before} became ${sounds()}`);
    }
  };
  // Finds an operator whose input ending in 1 holds a block of the same opcode, such as an
  // addition whose first operand is an addition. reload then saves and loads once beforehand, so
  // its comparison starts from the merged form.
  const hasRow = ({blocks: {_blocks: blocks}}: any): boolean =>
    Object.values<any>(blocks).some(({opcode, inputs}) =>
      Object.values<any>(inputs).some(({name, block}) => name.endsWith('1') && blocks[block]?.opcode === opcode)
    );
  const costumes = (): string =>
    target()
      .getCostumes()
      .map(({name, assetId}: any) => `${name} ${assetId}`)
      .join();
  const sounds = (): string =>
    target()
      .getSounds()
      .map(({name, assetId}: any) => `${name} ${assetId}`)
      .join();

  /** Files hold these by their variable alone when they are in an input. */
  const hasIdInFiles = ({opcode, topLevel, comment}: any): boolean =>
    topLevel || comment || !/^(data_variable|data_listcontents|operator_pi|operator_newline)$/.test(opcode);

  /** What the edited target has, without what cannot be told apart: ids of shadows, and the order of scripts. */
  const snapshot = (asInFile = false): string => {
    vm.toJSON();
    const {blocks, comments, frames} = target();
    // Follows inputs and next blocks down to the end of the script. An id that is null or unknown
    // gives null.
    const plain = (id: string | null): unknown => {
      const block = id && blocks.getBlock(id);
      if (!block) return null;
      // In order: opcode, id, place, fields, inputs, mutation and next block. An empty string
      // stands for what is left out. Only top-level blocks have a place, rounded so that fractions
      // of a pixel do not count, and inputs are sorted by name because their order means nothing.
      return [
        block.opcode,
        block.shadow || (asInFile && !hasIdInFiles(block)) ? '' : block.id,
        block.topLevel ? [Math.round(block.x), Math.round(block.y)] : '',
        Object.values<any>(block.fields).map(({name, id: variable, value}) => `${name}=${variable ?? value}`),
        Object.values<any>(block.inputs)
          // Inputs that a block has lost stay behind.
          .filter(input => input.block && workspace().getBlockById(id)?.getInput(input.name) !== null)
          .map(input => [input.name, plain(input.block), input.block === input.shadow ? '' : plain(input.shadow)])
          .sort((a: any, b: any) => (a[0] < b[0] ? -1 : 1)),
        // Files leave out that an operator has two inputs.
        asInFile && block.mutation?.itemcount === '2'
          ? '[]'
          : JSON.stringify(Object.entries(block.mutation ?? {}).sort()),
        plain(block.next)
      ];
    };
    // Entries become text before they are sorted, so two lists with the same content are equal
    // whatever the order of the records.
    const sorted = (list: unknown[]): string[] => list.map(one => JSON.stringify(one)).sort();
    // A sprite sees the stage's variables besides its own; on the stage they must not be listed
    // twice.
    const variables = [vm.runtime.getTargetForStage()!, ...(target().isStage ? [] : [target()])].flatMap(owner =>
      Object.values<any>(owner.variables).map(({id, name, type, value}) => [owner.isStage, id, name, type, value])
    );
    const seen = new Set(variables.map(([, id]) => id));
    // Monitors of other sprites' variables do not count, nor do hidden ones.
    const monitors = [...vm.runtime.getMonitorState().values()].flatMap(({id, visible}) =>
      visible && seen.has(id) ? [id] : []
    );
    // The indent gives each entry a line of its own, which firstDifference needs to compare line
    // by line. The blocks of a frame count only while it is collapsed.
    return JSON.stringify(
      {
        scripts: sorted(blocks.getScripts().map(plain)),
        variables: sorted(variables),
        monitors: sorted(monitors),
        comments: sorted(
          Object.values<any>(comments).map(({id, blockId, text, x, y, width, height, minimized}) => [
            [id, blockId, text, minimized],
            [x, y, width, height].map(Math.round)
          ])
        ),
        frames: sorted(
          Object.values<any>(frames).map(({id, title, x, y, width, height, collapsed, blocks: held}) => [
            [id, title, collapsed, collapsed ? [...held].sort() : []],
            [x, y, width, height].map(Math.round)
          ])
        )
      },
      null,
      1
    );
  };
  // Shows every original target in turn, and the wanted one once more at the end so that it is the
  // edited one afterwards. Some callers drop the text and want just the visits, which bring back
  // missing variables before a snapshot is taken.
  const everything = async (shown: string, asInFile = false): Promise<string> => {
    const all: string[] = [];
    for (const name of [...vm.runtime.targets.filter(one => one.isOriginal).map(one => one.getName()), shown]) {
      vm.setEditingTarget(vm.runtime.targets.find(one => one.getName() === name)!.id);
      await settle();
      all.push(`${name}: ${snapshot(asInFile)}`);
    }
    return all.join('\n');
  };
  /** Frames on the screen and in the project. */
  const framesDiffer = (): string => {
    const {frames} = target();
    // Both lists must have their values in the same order, because they are compared as text. Only
    // the places are rounded.
    const shown = [...workspace().frames_.values()].map((frame: any) => {
      const {frameId, title, xy, width, height, collapsed, blockIds} = frame.record();
      return JSON.stringify([frameId, title, Math.round(xy.x), Math.round(xy.y), width, height, collapsed, blockIds]);
    });
    const kept = Object.values<any>(frames).map(({id, title, x, y, width, height, collapsed, blocks}) =>
      JSON.stringify([id, title, Math.round(x), Math.round(y), width, height, collapsed, blocks])
    );
    return shown.sort().join('\n') === kept.sort().join('\n') ? '' : `frames shown: ${shown}\nkept: ${kept}`;
  };
  // What runs in a frame or a timeout may plan more for the next, hence three rounds of both. A
  // snapshot taken without this wait could miss changes that are still on their way to the
  // project.
  const settle = async (): Promise<void> => {
    for (let i = 0; i < 3; i++) {
      await new Promise(resolve => {
        requestAnimationFrame(resolve);
      });
      await new Promise(resolve => {
        setTimeout(resolve);
      });
    }
  };
  // Lists at most four lines that are found on one side only. The place of a line plays no part,
  // so a mere change of order shows nothing here.
  const firstDifference = (before: string, after: string): string => {
    const [a, b] = [before.split('\n'), after.split('\n')];
    const lost = a.filter(line => !b.includes(line)).slice(0, 4);
    const made = b.filter(line => !a.includes(line)).slice(0, 4);
    return `was: ${lost.join('\n     ')}\nis:  ${made.join('\n     ')}`;
  };

  /** What the project was with so many steps to take back. */
  let known = new Map<number, string>();
  // A deleted variable that another sprite still uses may come back at any edit, and undo leaves it there.
  vm.runtime.on('VARIABLE_RETURNED', () => known.clear());
  const log: string[] = [];
  // This number is the key in known: an undo from 5 steps to 3 must give the snapshot that was
  // noted when there were 3.
  const depth = (): number => workspace().getUndoStack().length;

  // The last ten log lines tell how the project came to this.
  const report = (wrong: string): string => `${log.slice(-10).join('\n')}\n${wrong}`;

  /** Some steps back, or forth again, one by one or with the key held. */
  const goBack = async (redo: boolean): Promise<string> => {
    // With the key held, the steps before the last follow each other without a wait or a check.
    const isHeld = random() < 0.3;
    // From one to four steps; it ends early when the stack is empty.
    for (let left = Math.ceil(random() * 4); left > 0; left--) {
      if (!(redo ? workspace().getRedoStack() : workspace().getUndoStack()).length) break;
      workspace().undo(redo);
      log.push(`${redo ? 'redo' : 'undo'} to ${depth()}${isHeld ? ' at once' : ''}`);
      if (isHeld && left > 1) continue;
      await settle();
      // Not every depth has a snapshot. If one edit took the stack from 4 to 6, nothing was noted
      // at 5, and nothing is compared there.
      const then = known.get(depth());
      const is = snapshot();
      if (then !== undefined && then !== is) return report(firstDifference(then, is));
    }
    return '';
  };

  Object.assign(window, {
    async editOnce(): Promise<string> {
      await settle();
      // Noted before the edit, since this is what undoing it has to bring back.
      const [now, steps] = [snapshot(), depth()];
      known.set(steps, now);
      const kind = random();
      if (kind < 0.25 && steps) {
        // The redo runs only if the undo gave no complaint. It may go fewer or more steps than the
        // undo did, as each draws its own number.
        const wrong = (await goBack(false)) || (await goBack(true));
        if (wrong) return wrong;
      } else {
        // About seven of a hundred draws change the project in a way that is no step of the code
        // area. With nothing to undo, a low draw makes an ordinary edit instead.
        const isOther = kind > 0.93;
        const [name, edit] = pick(Object.entries(isOther ? others : edits));
        // Edits may be plain or asynchronous. A rejection gets the name of the edit and the latest
        // log lines, which would otherwise be lost with the page.
        const detail = await Promise.resolve(edit()).catch(error => {
          throw new Error(report(`${name}\n${error.message}`));
        });
        if (detail === null) return '';
        // Nobody has been told of the edit by then.
        const isHasty = !isOther && name !== 'backpack' && random() < 0.1;
        if (isHasty) workspace().undo(false);
        await settle();
        log.push(`${name} ${detail ?? ''} (${steps} to ${depth()})${isHasty ? ' taken back at once' : ''}`);
        // Compared only if the undo took back the whole edit: the depth is as before, and no
        // returned variable has cleared the snapshots meanwhile.
        if (isHasty && depth() === steps && known.has(steps) && snapshot() !== now)
          return report(firstDifference(now, snapshot()));
        // Other changes stay when steps are undone, so no earlier snapshot would fit any more.
        // After an edit at depth 3, the snapshots for 0 to 3 still hold, while those from 4 on
        // describe steps that the edit has replaced.
        if (isOther) known.clear();
        // Steps that were taken back are gone.
        else known = new Map([...known].filter(([count]) => count <= steps));
      }
      await settle();
      // Checked after undo and redo as well as after edits.
      const wrong = framesDiffer();
      return wrong && report(wrong);
    },
    report
  });
}

async function edit(page: Page, seed: number, steps: number): Promise<void> {
  await page.evaluate(installEdits, seed);
  // To draw the page would take most of the time.
  await page.evaluate(() => {
    document.documentElement.style.visibility = 'hidden';
  });
  for (let i = 0; i < steps; i++) {
    // The first wrong step ends the run. Its message names seed and step, so the same run can be
    // made again.
    const wrong = await page.evaluate(() => (window as any).editOnce());
    expect(wrong, `seed ${seed}, step ${i}`).toBe('');
    const unlike = await difference(page);
    // The log lives in the page, so the page has to add it to the difference.
    if (unlike) expect(await page.evaluate(wrong => (window as any).report(wrong), unlike)).toBe('');
  }
}

/** Any seed must pass; more of them, and more steps, find more. */
const seeds = (process.env.SEEDS ?? '1,2').split(',').map(Number);
/**
 * SEEDS=3,4 with STEPS=500 runs two seeds of 500 steps; without settings, the seeds 1 and 2 take
 * 50 steps each.
 */
const steps = Number(process.env.STEPS ?? 50);
// The seeds run side by side, which works because each has its own page and its own state in it.
it.concurrent.each(seeds)('an undo gives back what was, and the screen shows what is saved (%d)', async seed => {
  const page = await built.open({
    // Real frames wait for the whole machine, and a run takes thousands of them.
    before: () => {
      // The callback gets a time, as it would from a real frame. The id is that of a timer, so
      // cancelling has to clear a timer too.
      window.requestAnimationFrame = callback => window.setTimeout(() => callback(performance.now()), 1);
      window.cancelAnimationFrame = id => clearTimeout(id);
    }
  });
  // An error thrown in the page does not fail the test by itself. Errors are gathered from before
  // the first sprite is added and must be none at the end.
  const errors: string[] = [];
  page.on('pageerror', error => errors.push(String(error.stack)));
  // Several edits pick a sprite other than the shown one, so one sprite would not do.
  await addSprite(page, 'Crab');
  await addSprite(page, 'Diver');
  await page.evaluate(() => window.vm!.extensionManager.loadExtensionURL('pen'));
  await edit(page, seed, steps);
  expect(errors).toEqual([]);
  await page.close();
});
