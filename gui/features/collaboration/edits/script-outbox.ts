import {changesScripts, writeEventRecord, type ScriptEdit} from '../../../../platform/block-editor';
import type {VM} from '../../../../vm/virtual-machine';
import type {BlockEvent, OpPayloads} from '../protocol/envelope';
import {MAX_XML} from '../protocol/payload-checks';
import type {Submit} from './shared-state';

/** In milliseconds: who drops a block may take it back at once, and who types types on. */
const PAUSES = {create: 150, typing: 300, other: 50};
/** Of blocks that travel as records, so many go in one message. */
const PIECE = 1000;

interface Waiting {
  event: BlockEvent;
  targetId: string;
}

/** Holds the user's edits of scripts for a moment, in which one may make others needless. */
export class ScriptOutbox {
  readonly #vm: VM;
  readonly #submit: Submit;
  #waiting: Waiting[] = [];
  #timer?: ReturnType<typeof setTimeout>;

  /** `onPause` is called when what waits should go. */
  constructor(
    vm: VM,
    submit: Submit,
    private readonly onPause: () => void
  ) {
    this.#vm = vm;
    this.#submit = submit;
  }

  get isEmpty(): boolean {
    return this.#waiting.length === 0;
  }

  add(edit: ScriptEdit, targetId: string): void {
    const target = this.#vm.runtime.getTargetById(targetId);
    if (!changesScripts(edit) || !target) return;
    const event = {...writeEventRecord(edit), targetName: target.getName()} as unknown as BlockEvent;
    if (!this.#merge(event, targetId)) this.#waiting.push({event, targetId});
    const isTyped = edit.type === 'change' && /^(text|math_)/.test(target.blocks.getBlock(edit.blockId)?.opcode ?? '');
    clearTimeout(this.#timer);
    this.#timer = setTimeout(
      this.onPause,
      edit.type === 'create' ? PAUSES.create : isTyped ? PAUSES.typing : PAUSES.other
    );
  }

  /** Whether this edit, with the ones before it, needs no message of its own. */
  #merge(event: BlockEvent, targetId: string): boolean {
    const {type, blockId} = event;
    const last = this.#waiting.at(-1);
    if (!blockId || last?.targetId !== targetId || last.event.blockId !== blockId) return false;
    if (type === 'delete') {
      const first = this.#waiting.findLastIndex(({event: before}) => before.blockId !== blockId) + 1;
      if (this.#waiting[first].event.type !== 'create') return false;
      this.#waiting.length = first;
      return true;
    }
    if (last.event.type !== type || last.event.name !== event.name || last.event.element !== event.element)
      return false;
    if (type === 'move') {
      const {oldParentId, oldInputName, oldCoordinate} = last.event;
      last.event = {...event, oldParentId, oldInputName, oldCoordinate};
    } else if (type === 'change') last.event = {...event, oldValue: last.event.oldValue};
    else return false;
    return true;
  }

  flush(): void {
    clearTimeout(this.#timer);
    for (const {event, targetId} of this.#waiting.splice(0)) {
      if (String(event.xml ?? '').length > MAX_XML) this.#sendRecords(event, targetId);
      else this.#submit('block-event', {event, targetId});
    }
  }

  clear(): void {
    clearTimeout(this.#timer);
    this.#waiting = [];
  }

  /** A script that is too long for a message. */
  #sendRecords({ids = []}: BlockEvent, targetId: string): void {
    const blocks = this.#vm.runtime.getTargetById(targetId)?.blocks;
    const records = (ids as string[]).flatMap(id => blocks?.getBlock(id) ?? []);
    for (let at = 0; at < records.length; at += PIECE) {
      const payload: OpPayloads['blocks-share'] = {targetId, blocks: structuredClone(records.slice(at, at + PIECE))};
      this.#submit('blocks-share', payload);
    }
  }
}
