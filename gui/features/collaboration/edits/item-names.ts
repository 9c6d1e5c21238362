import {randomId} from '../../../../common/random-id';
import {xmlEscape} from '../../../../common/xml-escape';
import {assetFields, type AssetKind} from '../../../../project/block-container';
import type {BlockEvent, OpPayloads, OpType} from '../protocol/envelope';

interface Edit {
  type: OpType;
  payload: OpPayloads[OpType];
}
interface OfItem {
  targetId: string;
  item?: string;
  name?: string;
  index?: number;
}

/**
 * Edits of a costume or sound name it as their author's copy did. This is the payload with the name that it has after
 * these other edits. What they deleted gets one that nothing has: its old one may be another's by now.
 */
export function followNames<Type extends OpType>(
  type: Type,
  payload: OpPayloads[Type],
  others: Iterable<Edit>
): OpPayloads[Type] {
  const kind = type.split('-')[0];
  const {targetId, item} = payload as OfItem;
  if (item === undefined) return payload;
  let name = item;
  for (const other of others) {
    const edit = other.payload as OfItem;
    if (edit.targetId !== targetId || edit.item !== name) continue;
    if (other.type === `${kind}-rename`) name = edit.name!;
    else if (other.type === `${kind}-delete`) name = randomId();
  }
  return name === item ? payload : {...payload, item: name};
}

/** Blocks name costumes, sounds and sprites, too: this edit of them with another name for one. */
export function renameInScript(event: BlockEvent, kind: AssetKind, from: string, to: string): BlockEvent {
  const fields = assetFields[kind];
  const {name, newValue, xml} = event;
  if (event.type === 'change')
    return fields.includes(String(name)) && newValue === from ? {...event, newValue: to} : event;
  if (typeof xml !== 'string') return event;
  const follow = (all: string, start: string, field: string, value: string): string =>
    fields.includes(field) && value === xmlEscape(from) ? start + xmlEscape(to) : all;
  return {...event, xml: xml.replace(/(<field name="(\w+)"[^>]*>)([^<]*)(?=<\/field>)/g, follow)};
}

/** Where an added costume or sound goes in the list that others have changed meanwhile. */
export function followPlace<Type extends OpType>(
  type: Type,
  payload: OpPayloads[Type],
  others: Iterable<Edit>
): OpPayloads[Type] {
  const kind = type.split('-')[0];
  const {targetId, index} = payload as OfItem;
  if (index === undefined) return payload;
  let place = index;
  for (const other of others) {
    const {targetId: owner, index: at = Infinity} = other.payload as OfItem;
    if (owner !== targetId) continue;
    if (other.type === `${kind}-add` && at <= place) place++;
    else if (other.type === `${kind}-delete` && at < place) place--;
  }
  return {...payload, index: place};
}

/** The name that an edit gives to a sprite, a costume or a sound. */
export function givenName(type: OpType, payload: OpPayloads[OpType]): string | undefined {
  const {costume, sound, spriteJson, name} = payload as Record<string, any>;
  if (type.endsWith('-rename')) return name;
  if (type === 'sprite-add') return recordOf(spriteJson).name;
  return type === 'costume-add' ? costume.name : type === 'sound-add' ? sound.name : undefined;
}

const recordOf = (sprite: string | object): {name?: string} =>
  typeof sprite === 'string' ? JSON.parse(sprite) : sprite;

export function withGivenName<Type extends OpType>(
  type: Type,
  payload: OpPayloads[Type],
  name: string
): OpPayloads[Type] {
  const {costume, sound, spriteJson} = payload as {costume?: object; sound?: object; spriteJson?: object | string};
  if (type === 'sprite-add') return {...payload, spriteJson: {...recordOf(spriteJson!), name}};
  if (type === 'costume-add') return {...payload, costume: {...costume, name}};
  return type === 'sound-add' ? {...payload, sound: {...sound, name}} : {...payload, name};
}
