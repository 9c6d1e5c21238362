import type {CostumeRecord, SoundRecord} from '../../project/records';
import type {VM} from '../../vm/virtual-machine';
import type {OpPayloads, OpType} from './envelope';
import {findItem} from './find-item';
import {givenName} from './item-names';

type Item = CostumeRecord | SoundRecord;
type Kind = 'costume' | 'sound';
interface OfItem {
  targetId: string;
  index: number;
  item?: string;
  madeBy?: number;
}
interface Entry {
  kind: Kind;
  targetId: string;
  item: Item;
  /** Null until the host has ordered the edit that adds it. */
  roomName: string | null;
  madeBy?: number;
  /** Own edits that named it and have not come back, by their own count. */
  waiting: number[];
}

const kindOf = (type: OpType): Kind | null => (/^(costume|sound)-/.exec(type)?.[1] as Kind) ?? null;

/**
 * A member's: two may give the same name to costumes or sounds at the same moment, and one of them is called otherwise
 * here than in the room. Edits name them as the room does. Once the host has answered, they get the room's names.
 */
export class RoomNames {
  #entries: Entry[] = [];
  /** Own additions, by the edits that made them. */
  readonly #made = new Map<number, Item>();

  constructor(private readonly vm: VM) {}

  #items(kind: Kind, targetId: string): readonly Item[] {
    const target = this.vm.runtime.getTargetById(targetId);
    return (kind === 'costume' ? target?.getCostumes() : target?.getSounds()) ?? [];
  }

  #of(item: Item | undefined): Entry | undefined {
    return this.#entries.find(entry => entry.item === item);
  }

  roomNameOf(item: Item): string {
    return this.#of(item)?.roomName ?? item.name;
  }

  /** Whether the user has renamed it, and the room will follow. */
  isNamedHere(item: Item): boolean {
    return Boolean(this.#of(item)?.waiting.length);
  }

  /** An own edit, just made, as it goes to the room. */
  tell<Type extends OpType>(type: Type, payload: OpPayloads[Type], clientOpId: number): OpPayloads[Type] {
    const kind = kindOf(type);
    if (!kind) return payload;
    const {targetId, item} = payload as OfItem;
    const given = givenName(type, payload);
    const name = given ?? item;
    let entry = this.#entries.find(each => each.kind === kind && each.targetId === targetId && each.item.name === name);
    if (given !== undefined) {
      const added = this.#items(kind, targetId).find(each => each.name === given);
      if (!added) return payload;
      if (!entry) this.#entries.push((entry = {kind, targetId, item: added, roomName: item ?? null, waiting: []}));
      entry.waiting.push(clientOpId);
      if (item === undefined) {
        entry.madeBy = clientOpId;
        this.#made.set(clientOpId, added);
        return payload;
      }
    }
    if (!entry) return payload;
    if (type.endsWith('-delete')) this.#entries = this.#entries.filter(each => each !== entry);
    return entry.roomName === null ? {...payload, madeBy: entry.madeBy} : {...payload, item: entry.roomName};
  }

  /** The place of what an edit from the room is about. */
  find(kind: Kind, {targetId, index, item, madeBy}: OfItem): number {
    const items = this.#items(kind, targetId);
    if (madeBy !== undefined) return items.indexOf(this.#made.get(madeBy)!);
    const named = this.#entries.find(each => each.kind === kind && each.roomName === item && items.includes(each.item));
    if (named) return items.indexOf(named.item);
    const at = findItem(items, index, item);
    return this.#of(items[at]) ? -1 : at;
  }

  /** Somebody else has given this name. */
  note(kind: Kind, targetId: string, item: Item, roomName: string): void {
    const entry = this.#of(item);
    if (entry?.waiting.length) entry.roomName = roomName;
    else {
      this.#entries = this.#entries.filter(each => each !== entry);
      if (item.name !== roomName) this.#entries.push({kind, targetId, item, roomName, waiting: []});
    }
  }

  /** The host has ordered an own edit. */
  confirm(type: OpType, payload: OpPayloads[OpType], clientOpId: number): void {
    const entry = this.#entries.find(({waiting}) => waiting.includes(clientOpId));
    if (!entry) return;
    entry.waiting = entry.waiting.filter(id => id !== clientOpId);
    entry.roomName = givenName(type, payload)!;
    const {kind, targetId} = entry;
    const isSameList = (each: Entry): boolean => each.kind === kind && each.targetId === targetId;
    const settled = this.#entries.filter(isSameList);
    // Until then a name may stand for two of them.
    if (settled.some(({waiting}) => waiting.length)) return;
    this.#entries = this.#entries.filter(each => !isSameList(each));
    const changed = settled.filter(({item, roomName}) => item.name !== roomName);
    for (const {item, roomName} of changed) item.name = roomName!;
    if (!changed.length) return;
    this.vm.runtime.getTargetById(targetId)?.sprite.invalidateCostumeIndexByName();
    this.vm.withChangeSource('replay', () => this.vm.emitTargetsUpdate(false));
  }

  /** The project has come anew, with the room's names. */
  clear(): void {
    this.#entries = [];
    this.#made.clear();
  }
}
