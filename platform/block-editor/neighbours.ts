import * as Blockly from 'blockly/core';
import {BlockCreate, BlockMove} from './block-events';
import {startOfStep} from './undo-steps';

type Workspace = Blockly.WorkspaceSvg;

/** Where a block hangs: in an input of another one, or below it. A loose block has none. */
type Place = {parent: string; input?: string} | null;

/** From where to where a step takes a block. */
interface Way {
  old: Place;
  new: Place;
  moves: BlockMove[];
  /** What brings it there. */
  arrival: BlockMove | BlockCreate;
}

const asPlace = (parent?: string, input?: string): Place => (parent ? {parent, input} : null);
const keyOf = (place: Place): string => JSON.stringify(place && [place.parent, place.input ?? '']);

function placeOf(block: Blockly.Block): Place {
  const parent = block.getParent();
  return parent && {parent: parent.id, input: parent.getInputWithBlock(block)?.name};
}

function blockAt(workspace: Workspace, {parent, input}: NonNullable<Place>): Blockly.Block | null {
  const holder = workspace.getBlockById(parent);
  const held = input ? holder?.getInputTargetBlock(input) : holder?.getNextBlock();
  return held?.isShadow() ? null : (held ?? null);
}

/**
 * A step knows the neighbours that its blocks had. Others may have built around these since: before the step is taken
 * back or repeated, it learns which neighbours they have now, so that the right ones close up or make room.
 */
export function meetNeighbours(workspace: Workspace, redo: boolean): void {
  const stack = redo ? workspace.getRedoStack() : workspace.getUndoStack();
  const start = startOfStep(stack);
  const step = stack.slice(start);
  const ways = readWays(redo ? step.toReversed() : step);
  const neighbours = findNeighbours(ways);
  const closingUp = new Set([...neighbours].map(id => keyOf(ways.get(id)!.new)));
  const changed = new Map<Blockly.Events.Abstract, Blockly.Events.Abstract[]>();
  for (const [id, way] of ways) {
    const from = redo ? way.old : way.new;
    const block = workspace.getBlockById(id);
    const place = block && placeOf(block);
    if (neighbours.has(id)) {
      // One that lay loose may be in use elsewhere.
      const present = from ? blockAt(workspace, from)?.id : place ? undefined : id;
      if (present && ways.has(present)) continue;
      for (const move of way.moves) {
        if (present) move.blockId = present;
        else changed.set(move, []);
      }
    } else if (place) {
      if (from && keyOf(place) !== keyOf(from)) replacePlace(ways, from, place);
      // What has been put below it, where there was nothing, would go with it.
      const {arrival} = way;
      const end = asPlace(arrival.lastId);
      const below = redo || !end || closingUp.has(keyOf(end)) ? null : blockAt(workspace, end);
      if (below && !ways.has(below.id)) changed.set(arrival, [moveOf(below, place, end!, arrival.group), arrival]);
    }
  }
  if (changed.size) stack.splice(start, step.length, ...step.flatMap(event => changed.get(event) ?? event));
}

function readWays(step: readonly Blockly.Events.Abstract[]): Map<string, Way> {
  const ways = new Map<string, Way>();
  for (const event of step) {
    const isMove = event instanceof BlockMove;
    if (!isMove && !(event instanceof BlockCreate)) continue;
    const way = ways.get(event.blockId) ?? {
      old: isMove ? asPlace(event.oldParentId, event.oldInputName) : null,
      new: null,
      moves: [],
      arrival: event
    };
    ways.set(event.blockId, way);
    way.arrival = event;
    if (!isMove) continue;
    way.new = asPlace(event.newParentId, event.newInputName);
    way.moves.push(event);
  }
  return ways;
}

/**
 * Blocks that moved only because another one came to their place, or left the place above them: where one block leaves
 * and another comes, one of the two is such a neighbour.
 */
function findNeighbours(ways: ReadonlyMap<string, Way>): Set<string> {
  const arrived = new Map([...ways].flatMap(([id, way]) => (way.new ? [[keyOf(way.new), id] as const] : [])));
  return new Set(
    [...ways].flatMap(([id, {old}]) => {
      const other = old && arrived.get(keyOf(old));
      if (!other || other === id) return [];
      return ways.get(other)!.old?.parent === id ? other : id;
    })
  );
}

function replacePlace(ways: ReadonlyMap<string, Way>, from: NonNullable<Place>, to: NonNullable<Place>): void {
  const key = keyOf(from);
  for (const move of [...ways.values()].flatMap(({moves}) => moves)) {
    if (keyOf(asPlace(move.oldParentId, move.oldInputName)) === key)
      Object.assign(move, {oldParentId: to.parent, oldInputName: to.input});
    if (keyOf(asPlace(move.newParentId, move.newInputName)) === key)
      Object.assign(move, {newParentId: to.parent, newInputName: to.input});
  }
}

/** As if the block had been there before, and had made room for the others. */
function moveOf(block: Blockly.Block, from: NonNullable<Place>, to: NonNullable<Place>, group: string): BlockMove {
  return Object.assign(new BlockMove(), {
    isBlank: false,
    workspaceId: block.workspace.id,
    group,
    blockId: block.id,
    oldParentId: from.parent,
    oldInputName: from.input,
    newParentId: to.parent,
    newInputName: to.input
  });
}
