/*
 * Drives a block workspace with seeded random user actions and checks that the model behind it
 * keeps up. `run` opens a page, optionally fills it with a long script, then picks one entry of
 * `actions` per step and carries it out through events or library calls. After a step it compares,
 * and now and then it undoes and repeats everything. The random function is handed down through
 * every helper, so a seed fixes the order of choices. An empty string means that all agreed, other
 * text describes the first difference.
 */
import type {CodeBlock} from '..';
import {seededRandom} from '../../../common/seeded-random';
import {Follower} from './follower';
import {compare, difference, library, model, open, scriptsShown, settle, workspace} from './page';

/**
 * Holds the steps of the current run; `run` empties it at its start and quotes the last eight
 * entries when something differs.
 */
export const log: string[] = [];

/**
 * Edits a workspace at random, as a user would, and compares it with the block container after every step. With a
 * length, it starts from a script of about as many blocks, and often edits that while most of it is not drawn yet. A
 * second workspace may follow all of it.
 */
export async function run(seed: number, steps: number, length = 0, isFollowed = false): Promise<string> {
  // Ids and pushed-apart blocks are random as well.
  Math.random = seededRandom(seed + 1e6);
  // `Math.random` is seeded before this, so that ids made while opening repeat too. The steps draw
  // from a generator of their own, so a change in how many ids are made does not shift which
  // actions a seed picks.
  await open({rtl: seed % 3 === 0});
  const random = seededRandom(seed);
  log.length = 0;
  const follower = isFollowed ? await Follower.open(seed % 3 === 0) : null;
  if (length) await openLong(length, random);
  // Counts the steps still to take after a reopening before the next comparison. With 3, two steps
  // go by unchecked and the third is compared; with 1, the very next step is.
  let hurry = 0;
  for (let i = 0; i < steps; i++) {
    // Waits until `hurry` has run out, so a new reopening does not cut off an unfinished series of
    // hasty steps.
    if (length && !hurry && random() < 0.4) {
      reopen(random);
      hurry = Math.ceil(random() * 4);
      log.push(`${i} reopen, ${workspace.getAllBlocks(false).filter(block => !block.initialized).length} not drawn`);
    }
    const [name, act] = pick(Object.entries(actions), random);
    const detail = act(random);
    // Null means that the action found nothing to work on: there is no log entry and no
    // comparison, and `hurry` is not used up. An empty string or undefined still counts as a step.
    if (detail === null) continue;
    log.push(`${i} ${name} ${detail ?? ''}`);
    // The next step comes before the rest is drawn.
    if (hurry && --hurry) {
      // Gives the browser one turn, so that waiting events and timers can run, without waiting for
      // the drawing to finish.
      await new Promise(resolve => {
        setTimeout(resolve);
      });
      continue;
    }
    // The follower is asked only if the first workspace agrees with its container, so a report
    // names the earlier cause.
    let wrong = (await difference()) || ((await follower?.difference()) ?? '');
    if (!wrong && random() < 0.2) wrong = (await takeBack()) || ((await follower?.difference()) ?? '');
    if (wrong) return `seed ${seed}\n${log.slice(-8).join('\n')}\n${wrong}`;
  }
  return '';
}

/** A definition with a long body that calls itself, with comments, loops and sums. */
async function openLong(length: number, random: Random): Promise<void> {
  // One signature serves both the prototype and the calls inside the body, which is what makes the
  // definition call itself.
  const mutation = signature(random);
  mutation.setAttribute('generateshadows', 'true');
  const call = library.Xml.domToText(mutation);
  const value = (name: string, inside: string): string => `<value name="${name}">${inside}</value>`;
  const number = value('NUM1', '<shadow type="math_number"><field name="NUM">1</field></shadow>');
  // Nests additions in their first input: `sum(2)` gives three `operator_add` blocks, the
  // innermost holding the number shadow.
  const sum = (depth: number): string =>
    `<block type="operator_add">${depth ? value('NUM1', sum(depth - 1)) : number}</block>`;
  // One budget for all nested stacks together. Each stacked block takes one from it, loops
  // included, while the blocks inside a sum take none, so the script has somewhat more than
  // `length` blocks.
  let left = length;
  // Writes openings into `text` and collects the matching closings in `ends`, newest first, since
  // XML nests each following block inside the one above. Two blocks give `<block><next><block>`
  // and then `</block></next></block>`. Nested calls return an empty string once the budget is
  // spent.
  const stack = (count: number, depth: number): string => {
    let text = '';
    let ends = '';
    for (let i = 0; i < count && left-- > 0; i++) {
      const comment = random() < 0.003 ? '<comment x="600" y="90" w="200" h="200">note</comment>' : '';
      const kind = random();
      // One random number chooses the kind. From depth 30 on, values below 0.1 fall through to the
      // next case and give a procedure call, which bounds the nesting.
      const [type, inside] =
        kind < 0.1 && depth < 30
          ? ['control_forever', `<statement name="SUBSTACK">${stack(1 + random() * 20, depth + 1)}</statement>`]
          : kind < 0.2
            ? ['procedures_call', call]
            : kind < 0.3
              ? ['data_setvariableto', '<field name="VARIABLE" id="long">long</field>']
              : kind < 0.4
                ? ['motion_movesteps', value('STEPS', sum(Math.floor(random() * 8)))]
                : [
                    'motion_movesteps',
                    value('STEPS', '<shadow type="math_number"><field name="NUM">1</field></shadow>')
                  ];
      // A forever loop takes no block below it, but the stack goes on after each loop, so a repeat
      // loop is written instead.
      const open = type === 'control_forever' ? 'control_repeat' : type;
      text += `${text ? '<next>' : ''}<block type="${open}">${comment}${inside}`;
      ends = `</block>${i ? '</next>' : ''}${ends}`;
    }
    return text + ends;
  };
  // Made before the XML is loaded, with the id that the `data_setvariableto` fields refer to.
  workspace.createVariable('long', '', 'long');
  const body = stack(length, 0);
  library.Xml.domToWorkspace(
    library.Xml.textToDom(
      `<xml><block type="procedures_definition" x="30" y="30">${value(
        'custom_block',
        `<shadow type="procedures_prototype">${call}</shadow>`
      )}<next>${body}</next></block></xml>`
    ),
    workspace as any
  );
  await settle();
}

/** Shows the blocks anew from the container, as a page does that comes back to a sprite. */
function reopen(random: Random): void {
  // Serves for what stands beside the scripts, such as the variables. The top blocks are taken out
  // again, because the scripts come from the container in the last argument. Were they left in,
  // they would be there twice.
  const header = library.Xml.workspaceToDom(workspace as any);
  for (const script of header.querySelectorAll(':scope > block')) script.remove();
  // Scrolled before loading, by up to 3000 pixels, so that a different part of the script is in
  // view when drawing begins.
  workspace.scroll(0, -random() * 3000);
  library.Xml.clearWorkspaceAndLoadFromXmlDeferred(
    header,
    workspace,
    {},
    {blocks: model.blocks._blocks, scripts: model.blocks._scripts, comments: model.target.comments}
  );
  // Drops the steps from before the reopening, so `takeBack` goes back no further than to this
  // state.
  workspace.clearUndo();
}

/** Undoes everything and does it again: the workspace must be as before. */
async function takeBack(): Promise<string> {
  // Scripts not drawn yet are made first, so that the state noted here and the one at the end both
  // cover all of them.
  workspace.materializeAllScripts();
  const before = scriptsShown(false);
  let count = 0;
  // Counts the undone steps, because exactly as many are repeated below: three undos are followed
  // by three redos. The container is compared at both ends of the way, and the final state with
  // the noted one.
  for (; workspace.hasUndoStack(); count++) workspace.undo(false);
  log.push(`undid ${count}`);
  const wrong = await difference();
  if (wrong) return wrong;
  while (count--) workspace.undo(true);
  log.push('did it again');
  return (await difference()) || compare(before, scriptsShown(false));
}

type Random = () => number;
/**
 * An empty list gives undefined in spite of the type, so callers whose list may be empty test for
 * it. It still draws a random number.
 */
const pick = <T>(list: readonly T[], random: Random): T => list[Math.floor(random() * list.length)];

/** Those that can be pressed. */
const blocks = (): CodeBlock[] =>
  workspace.getAllBlocks(false).filter(block => !block.isShadow() && block.pathObject.svgPath.checkVisibility());
const palette = (): CodeBlock[] => workspace.getFlyout()!.getWorkspace().getTopBlocks(false);

/** What the pointer does; null when there was nothing to do it with. */
const actions: Record<string, (random: Random) => string | null | undefined> = {
  // `pick` goes by position in this record, so adding, removing or moving an entry changes what
  // every seed does. `drag` returns nothing, which leaves the block's type as the text for the
  // log.
  add: random => {
    const block = pick(palette(), random);
    return drag(block, random) ?? block.type;
  },
  // A second entry makes adding twice as likely as any other action, which keeps the workspace
  // supplied with blocks.
  add2: random => actions.add(random),
  drag: random => {
    const block = pick(blocks(), random);
    return block ? (drag(block, random) ?? block.type) : null;
  },
  field: random => {
    const fields = workspace
      .getAllBlocks(false)
      .flatMap(block => [...block.getFields()])
      .filter(field => field.EDITABLE && field.isSerializable());
    const field = pick(fields, random);
    if (!field) return null;
    // Menus of variables also hold commands such as Blockly's `RENAME_VARIABLE_ID`, which are no
    // values to set. Options are pairs of text and value, hence the index 1 below.
    const options = (field as any).getOptions?.().filter(([, value]: string[]) => !/_ID$|SOUND_RECORD/.test(value));
    field.setValue(
      options
        ? pick(options as string[][], random)[1]
        : field.name === 'COLOUR'
          ? '#123456'
          : String(Math.floor(random() * 100))
    );
    return `${field.getSourceBlock()!.type}.${field.name}`;
  },
  delete: random => {
    // Goes ahead half the time at most, so that blocks are not removed as fast as they come.
    const block = random() < 0.5 ? pick(blocks(), random) : null;
    if (!block) return null;
    library.common.setSelected(block);
    press('Delete');
    return block.type;
  },
  duplicate: random => {
    const block = pick(blocks(), random);
    if (!block) return null;
    library.duplicate_(block);
    return block.type;
  },
  copy: random => {
    const block = pick(blocks(), random);
    if (!block) return null;
    library.common.setSelected(block);
    press('c', true);
    press('v', true);
    return block.type;
  },
  comment: random => {
    const block = pick(blocks(), random);
    if (!block) return null;
    if (block.comment) block.comment.setText(`text ${random()}`);
    else (block as any).setCommentText('new');
    return block.type;
  },
  inputs: random => {
    const block = pick(
      blocks().filter(({type}) => /^operator_(add|and|join|max)$/.test(type)),
      random
    );
    if (!block) return null;
    // Finds the arrows by the name of their class, so these names must survive bundling. A block
    // without arrows stays as it is, and the step still counts.
    const arrows = [...block.getFields()].filter(field => field.constructor.name.includes('Arrow'));
    (pick(arrows, random) as any)?.showEditor_?.();
    return block.type;
  },
  define: random => {
    // Stands in for the dialog that would ask the user, and answers at once. It must be set before
    // the call below, which makes use of it.
    library.Procedures.externalProcedureDefCallback = (_, done) => done(signature(random));
    library.Procedures.createProcedureDefCallback_(workspace);
    return '';
  },
  redefine: random => {
    const block = pick(
      blocks().filter(({type}) => /^procedures_(call|definition)$/.test(type)),
      random
    );
    if (!block) return null;
    // Hands the old mutation on, so that `signature` can keep some of its arguments and their
    // types.
    library.Procedures.externalProcedureDefCallback = (old, done) => done(signature(random, old));
    library.Procedures.editProcedureCallback_(block);
    return block.type;
  },
  argument: random => {
    // Needs its own search, because `blocks` leaves out shadows.
    const reporter = pick(
      workspace.getAllBlocks(false).filter(block => block.isShadow() && block.type.startsWith('argument_reporter')),
      random
    );
    return reporter ? (drag(reporter, random) ?? reporter.type) : null;
  },
  frame: random => {
    // Undefined while there are no frames, and then one is made. Otherwise 30 in 100 steps add a
    // frame, 35 fold or unfold the picked one and 35 drag it.
    const frame = pick([...(workspace as any).frames_.values()], random) as any;
    if (!frame || random() < 0.3) {
      (workspace as any).addFrame(null, 'frame', {x: random() * 300, y: random() * 300}).fireCreated();
    } else if (random() < 0.5) {
      frame.setCollapsed(!frame.isCollapsed());
    } else {
      frame.startDrag();
      frame.drag(new library.utils.Coordinate(random() * 400, random() * 400));
      frame.endDrag();
    }
    return '';
  },
  variable: random => {
    // Only five names, `v0` to `v4`, so that requests for a name already in use come up soon.
    workspace.createVariable(`v${Math.floor(random() * 5)}`, random() < 0.5 ? '' : 'list');
    return '';
  },
  rename: random => {
    const variable = pick(workspace.getVariableMap().getAllVariables(), random);
    if (!variable) return null;
    workspace.renameVariableById(variable.getId(), `renamed ${Math.floor(random() * 1000)}`);
    return variable.getId();
  },
  forget: random => {
    const variable = pick(workspace.getVariableMap().getAllVariables(), random);
    if (!variable || random() < 0.6) return null;
    // Its blocks may wait to be drawn; this asks nothing.
    workspace.materializeAllScripts();
    workspace.deleteVariableInternal_(variable as any);
    return variable.getId();
  },
  undo: () => {
    press('z', true);
    return '';
  },
  redo: () => {
    press('y', true);
    return '';
  }
};

/** A signature of labels and arguments; an edited one keeps some of the old arguments. */
function signature(random: Random, old?: Element): Element {
  const count = Math.floor(random() * 4);
  // Without an old mutation, or without the attribute, this is an empty list and all ids below are
  // new.
  const known: string[] = JSON.parse(old?.getAttribute('argumentids') || '[]');
  // An id is kept only at its old position, with a chance of 6 in 10. A smaller count drops the
  // arguments at the end.
  const ids = Array.from({length: count}, (_, i) => (random() < 0.6 && known[i]) || library.utils.idGenerator.genUid());
  const types = ids.map(id => {
    // The nth placeholder of the old text belongs to the nth old id. With ids `a`, `b` and the
    // text `do 7 %s and %b`, `b` keeps `%b`. A new id has index -1, which finds nothing, and so
    // gets a random type.
    const before = old?.getAttribute('proccode')?.match(/%[sb]/g)?.[known.indexOf(id)];
    return before ?? (random() < 0.5 ? '%s' : '%b');
  });
  const mutation = library.utils.xml.createElement('mutation');
  // Ids, names, defaults and the placeholders in `proccode` belong together by position, so all
  // are derived from `ids` and have the same length.
  const attributes = {
    proccode: `do ${Math.floor(random() * 1000)} ${types.join(' and ')}`,
    argumentids: JSON.stringify(ids),
    argumentnames: JSON.stringify(ids.map((_, i) => `name ${i} ${Math.floor(random() * 100)}`)),
    argumentdefaults: JSON.stringify(types.map(type => (type === '%b' ? 'false' : ''))),
    warp: String(random() < 0.5)
  };
  for (const [name, value] of Object.entries(attributes)) mutation.setAttribute(name, value);
  return mutation;
}

function press(key: string, control = false): void {
  // With control, the code is that of the capital letter: `z` gives 90. Other keys send 0 and are
  // told by `key` alone.
  const keyCode = control ? key.toUpperCase().charCodeAt(0) : 0;
  document.dispatchEvent(new KeyboardEvent('keydown', {key, keyCode, ctrlKey: control, bubbles: true}));
}

/** Drags a block onto a free place, to an input or below another block, or back into the palette. */
function drag(block: CodeBlock, random: Random): void {
  const start = block.pathObject.svgPath.getBoundingClientRect();
  // Takes hold just inside the upper left corner, and further down on a hat block, whose top is
  // curved.
  const from = {x: start.left + 6, y: start.top + (block.hat ? 25 : 10)};
  const area = workspace.getInjectionDiv().getBoundingClientRect();
  // A free place, clear of the palette and the edges. In an area of 1300 by 800, x runs from 330
  // to 1230 and y from 20 to 760.
  let to = {x: 330 + random() * (area.width - 400), y: 20 + random() * (area.height - 60)};
  if (random() < 0.7) {
    // The dragged block takes its descendants along, so their connections cannot be a goal.
    const own = new Set(block.getDescendants(false).map(({id}) => id));
    // Connections of the fitting kind all stay in the list, others with a chance of 1 in 10, so
    // that drops which cannot connect are tried too.
    const ends = workspace
      .getAllBlocks(false)
      .filter(({id}) => !own.has(id))
      .flatMap(other => other.getConnections_(true))
      .filter(({type}) => type === (block.outputConnection ? 1 : 3) || random() < 0.1);
    const end = pick(ends, random);
    if (end) {
      const place = library.utils.svgMath.wsToScreenCoordinates(
        workspace as any,
        new library.utils.Coordinate(end.x, end.y)
      );
      // The pointer holds the block 6 right of and 10 below its corner, so the corner of a block
      // without a hat lands 2 pixels to the right of the connection, near enough to snap.
      to = {x: place.x + 8, y: place.y + 10};
    }
  } else if (random() < 0.1) {
    // About 3 in 100 drags end here: a tenth of the 30 that do not head for a connection.
    to = {x: 150, y: 300};
  }
  const send = (type: string, {x, y}: {x: number; y: number}, target: EventTarget = document): void => {
    target.dispatchEvent(
      new PointerEvent(type, {
        clientX: x,
        clientY: y,
        pointerId: 1,
        pointerType: 'mouse',
        buttons: 1,
        isPrimary: true,
        bubbles: true,
        cancelable: true
      })
    );
  };
  send('pointerdown', from, block.pathObject.svgPath);
  // A short move comes first, so that the gesture has turned into a drag before the pointer jumps
  // to its goal.
  send('pointermove', {x: from.x + 12, y: from.y + 3});
  send('pointermove', to);
  send('pointerup', to);
}
