import {unusedName} from '../../../../common/names';
import {randomId} from '../../../../common/random-id';
import {originalsOf} from '../../../../vm/operations/originals';
import type {VM} from '../../../../vm/virtual-machine';
import type {OpPayloads, OpType} from '../protocol/envelope';
import {findItem, itemsOf, type Item, type ItemKind} from './find-item';
import {givenName} from './item-names';

interface OfItem {
  targetId: string;
  index: number;
  item?: string;
  madeBy?: number;
}
interface Entry {
  kind: ItemKind;
  targetId: string;
  item: Item;
  /** Null until the host has ordered the edit that adds it. */
  roomName: string | null;
  madeBy?: number;
  /** Own edits that named it and have not come back, by their own count. */
  waiting: number[];
}

const kindOf = (type: OpType): ItemKind | null => (/^(costume|sound)-/.exec(type)?.[1] as ItemKind) ?? null;

/**
 * A member's: two may give the same name to costumes or sounds at the same moment, and one of them is called otherwise
 * here than in the room. Edits name them as the room does. Once the host has answered, they get the room's names.
 */
export class RoomNames {
  #entries: Entry[] = [];
  /** What own edits are about that have not come back, by their own count. */
  readonly #edited = new Map<number, Item>();
  /** The last own edits that named sprites, by the sprites' ids. */
  readonly #namedSprites = new Map<string, number>();

  constructor(private readonly vm: VM) {}

  #items(kind: ItemKind, targetId: string): readonly Item[] {
    return itemsOf(this.vm.runtime.getTargetById(targetId), kind);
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
    const {targetId, item} = payload as OfItem;
    if (/^sprite-(add|rename)$/.test(type)) this.#namedSprites.set(targetId, clientOpId);
    if (!kind) return payload;
    const given = givenName(type, payload);
    const name = given ?? item;
    const edited = this.#items(kind, targetId).find(each => each.name === name);
    if (edited) this.#edited.set(clientOpId, edited);
    let entry = this.#entries.find(each => each.kind === kind && each.targetId === targetId && each.item.name === name);
    if (given !== undefined && edited) {
      if (!entry) this.#entries.push((entry = {kind, targetId, item: edited, roomName: item ?? null, waiting: []}));
      entry.waiting.push(clientOpId);
      if (item === undefined) {
        entry.madeBy = clientOpId;
        return payload;
      }
    }
    if (!entry) return payload;
    if (type.endsWith('-delete')) this.#entries = this.#entries.filter(each => each !== entry);
    return entry.roomName === null ? {...payload, madeBy: entry.madeBy} : {...payload, item: entry.roomName};
  }

  /** An own edit that has not come back, with the name that the room has given since to what it is about. */
  renew({payload, clientOpId}: {payload: OpPayloads[OpType]; clientOpId: number}): OpPayloads[OpType] {
    const item = this.#edited.get(clientOpId);
    if (!item || !('item' in payload)) return payload;
    const entry = this.#of(item);
    const roomName = entry ? entry.roomName : item.name;
    return roomName === null ? payload : {...payload, item: roomName, madeBy: undefined};
  }

  /** The host has refused an own edit. Answers whether somebody has deleted the sprite, costume or sound that it is about. */
  refuse({payload, clientOpId}: {payload: OpPayloads[OpType]; clientOpId: number}): boolean {
    const {targetId} = payload as Partial<OfItem>;
    const target = this.vm.runtime.getTargetById(targetId ?? null);
    if (!target) return targetId !== undefined;
    const item = this.#edited.get(clientOpId);
    if (!item || [...target.getCostumes(), ...target.getSounds()].includes(item)) return false;
    this.#entries = this.#entries.filter(entry => entry.item !== item);
    return true;
  }

  /** The place of what an edit from the room is about. */
  find(kind: ItemKind, {targetId, index, item, madeBy}: OfItem): number {
    const items = this.#items(kind, targetId);
    if (madeBy !== undefined) return items.indexOf(this.#edited.get(madeBy)!);
    const named = this.#entries.find(each => each.kind === kind && each.roomName === item && items.includes(each.item));
    if (named) return items.indexOf(named.item);
    const at = findItem(items, index, item);
    return this.#of(items[at]) ? -1 : at;
  }

  /** Somebody else has given this name. */
  note(kind: ItemKind, targetId: string, item: Item, roomName: string): void {
    const entry = this.#of(item);
    if (entry?.waiting.length) entry.roomName = roomName;
    else {
      this.#entries = this.#entries.filter(each => each !== entry);
      if (item.name !== roomName) this.#entries.push({kind, targetId, item, roomName, waiting: []});
    }
  }

  /** The same of a sprite. */
  isSpriteNamedHere(targetId: string): boolean {
    return this.#namedSprites.has(targetId);
  }

  /** In the room a sprite has this name. An own one that has it here gets another, until the host has answered. */
  freeSpriteName(targetId: string, name: string): void {
    const sprites = originalsOf(this.vm.runtime);
    const other = sprites.find(target => target.id !== targetId && !target.isStage && target.getName() === name);
    if (!other) return;
    const names = sprites.map(target => target.getName());
    this.vm.renameSprite(other.id, unusedName(name, names));
  }

  /** The host has ordered an own edit. */
  confirm(type: OpType, payload: OpPayloads[OpType], clientOpId: number): void {
    const {targetId: spriteId} = payload as OfItem;
    if (this.#namedSprites.get(spriteId) === clientOpId) {
      this.#namedSprites.delete(spriteId);
      const name = givenName(type, payload)!;
      if (this.vm.runtime.getTargetById(spriteId))
        this.vm.withChangeSource('replay', () => {
          this.freeSpriteName(spriteId, name);
          this.vm.renameSprite(spriteId, name);
        });
    }
    this.#edited.delete(clientOpId);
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
    const target = this.vm.runtime.getTargetById(targetId);
    if (!changed.length || !target) return;
    // Two may have each other's names. What scripts say follows.
    for (const nameOf of [randomId, ({roomName}: Entry) => roomName!])
      for (const one of changed) {
        const at = this.#items(kind, targetId).indexOf(one.item);
        if (kind === 'costume') target.renameCostume(at, nameOf(one));
        else target.renameSound(at, nameOf(one));
      }
    this.vm.withChangeSource('replay', () => this.vm.emitTargetsUpdate(false));
  }

  /** The project has come anew, with the room's names. */
  clear(): void {
    this.#entries = [];
    this.#edited.clear();
    this.#namedSprites.clear();
  }
}
