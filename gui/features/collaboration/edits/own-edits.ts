import type {ScriptEdit} from '../../../../platform/block-editor';
import type {Comment} from '../../../../project/comment';
import type {DrawableTarget} from '../../../../project/drawable-target';
import type {BlockRecord} from '../../../../project/records';
import {findEnd} from '../../../../vm/operations/replay';
import type {VM} from '../../../../vm/virtual-machine';
import type {OpPayloads, OpType} from '../protocol/envelope';

/** An edit that was made here; `seq` is its number as soon as it has one. */
export interface OwnOp {
  readonly type: OpType;
  readonly payload: OpPayloads[OpType];
  seq?: number;
}
export interface OtherOp extends Required<OwnOp> {
  /** Who made it. */
  readonly clientId?: string;
  /** What its XML says, where that has been read already. */
  readonly blocks?: BlockRecord[];
}

/** What some edits found, and the messages that they left in. */
interface Step {
  readonly blocks: Map<string, BlockRecord | null>;
  readonly comments: Map<string, {comment: Comment; members: object} | null>;
  readonly ops: OwnOp[];
}

/** They change scripts where they stand. */
const changesBlocks = /^(create|change|move|delete|comment_\w+|blocks-share)$/;
/** They leave the scripts that are there as they are. All others, such as new names, may reach blocks anywhere. */
const leavesBlocks =
  /^(frame_\w+|var_create|variable_\w+|monitors?_\w+|sprite_layer|font_\w+|project_file|target-update|(sprite|costume|sound|extension)-(?!rename|remove)\w+)$/;

const kindOf = ({type, payload}: Pick<OwnOp, 'type' | 'payload'>): string =>
  type === 'block-event' ? (payload as OpPayloads['block-event']).event.type : type;

/**
 * Own edits of scripts are seen at once, but others may have come before them in the room. Scripts differ by the order in
 * which they are edited. So such an edit of somebody else is done where it belongs: ours are taken back for a moment.
 */
export class OwnEdits {
  readonly #steps = new Map<string, Step[]>();

  constructor(
    private readonly vm: VM,
    /** Does an edit as the others do it. */
    private readonly repeat: (op: OwnOp & Partial<OtherOp>) => unknown
  ) {}

  /** Call it before an own edit is done. */
  expect(edit: ScriptEdit, targetId: string): void {
    if (changesBlocks.test(edit.type)) this.#note(edit, targetId);
    else if (!leavesBlocks.test(edit.type)) this.forget();
  }

  /** Call it when own edits leave. */
  add(op: OwnOp): void {
    const {targetId = ''} = op.payload as {targetId?: string};
    if (op.type !== 'blocks-share' && changesBlocks.test(kindOf(op))) this.#steps.get(targetId)?.at(-1)?.ops.push(op);
    else if (!leavesBlocks.test(kindOf(op))) this.forget();
  }

  /** Nothing can be taken back any more. */
  forget(): void {
    this.#steps.clear();
  }

  /** All that has a number has come before what others will do. */
  forgetOrdered(): void {
    for (const steps of this.#steps.values())
      while (steps[0]?.ops.length && steps[0].ops.every(({seq}) => seq !== undefined)) steps.shift();
  }

  /** Does the edit of somebody else that has this number. */
  do(op: OtherOp): unknown {
    const {targetId = ''} = op.payload as {targetId?: string};
    const kind = kindOf(op);
    if (!changesBlocks.test(kind) || !targetId) {
      if (!leavesBlocks.test(kind)) this.forget();
      return this.repeat(op);
    }
    const steps = this.#steps.get(targetId) ?? [];
    const isBefore = (own: OwnOp): boolean => own.seq !== undefined && own.seq < op.seq;
    while (steps[0]?.ops.length && steps[0].ops.every(isBefore)) steps.shift();
    const target = this.vm.runtime.getTargetById(targetId);
    if (!steps.length || !target) return this.repeat(op);
    for (const step of steps.toReversed()) takeBack(step, target);
    this.#steps.delete(targetId);
    const own = steps.flatMap(({ops}) => ops);
    for (const earlier of own.filter(isBefore)) this.repeat(earlier);
    const result = this.repeat(op);
    for (const later of own.filter(one => !isBefore(one))) {
      this.#note((later.payload as OpPayloads['block-event']).event as unknown as ScriptEdit, targetId);
      this.repeat(later);
      this.add(later);
    }
    return result;
  }

  #note(edit: ScriptEdit, targetId: string): void {
    const target = this.vm.runtime.getTargetById(targetId);
    if (!target) return;
    const steps = this.#steps.get(targetId) ?? [];
    this.#steps.set(targetId, steps);
    if (!steps.length || steps.at(-1)!.ops.length) steps.push({blocks: new Map(), comments: new Map(), ops: []});
    const {blocks, comments} = steps.at(-1)!;
    const touchedComments = new Set('commentId' in edit ? [edit.commentId] : []);
    for (const id of touchedBy(edit, target)) {
      const record = target.blocks.getBlock(id);
      if (!blocks.has(id)) blocks.set(id, record && structuredClone(record));
      if (record?.comment) touchedComments.add(record.comment);
    }
    for (const id of touchedComments) {
      if (comments.has(id)) continue;
      const comment = Object.hasOwn(target.comments, id) ? (target.comments[id] as Comment) : null;
      comments.set(id, comment && {comment, members: {...comment}});
    }
  }
}

/** Ids of all blocks that the edit may change or make, here or where it is repeated. */
function touchedBy(edit: ScriptEdit, {blocks}: DrawableTarget): Set<string> {
  const ids = new Set<string>();
  const add = (id?: string | null): void => void (id && ids.add(id));
  const addInner = (id: string): void => {
    const {next, inputs = {}} = blocks.getBlock(id) ?? {};
    add(next);
    for (const {block, shadow} of Object.values(inputs)) {
      add(block);
      add(shadow);
    }
  };
  const {
    blockId,
    ids: inside = [],
    oldParentId,
    newParentId
  } = edit as Partial<ScriptEdit<'create'> & ScriptEdit<'move'>>;
  for (const id of [blockId, ...inside, oldParentId, newParentId]) {
    add(id);
    add(blocks.getBlock(id)?.parent);
  }
  if (edit.type === 'move') add(findEnd(blocks, edit)?.id);
  // Sets go on with what is added to them: a deleted block takes all that hangs on it along.
  for (const id of edit.type === 'delete' ? ids : [...ids]) addInner(id);
  return ids;
}

function takeBack({blocks: records, comments}: Step, {blocks, comments: present}: DrawableTarget): void {
  for (const [id, record] of records) {
    if (record) blocks._blocks[id] = record;
    else delete blocks._blocks[id];
    if (record?.topLevel) blocks._addScript(id);
    else blocks._deleteScript(id);
  }
  for (const [id, found] of comments) {
    if (found) present[id] = Object.assign(found.comment, found.members);
    else delete present[id];
  }
  blocks.resetCache();
}
