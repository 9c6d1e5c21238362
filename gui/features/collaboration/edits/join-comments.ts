import {isRecord} from '../../../../common/empty-record';
import {joinItems, type ItemText} from '../../../../paint/drawing/join-drawings';
import type {ScriptEdit} from '../../../../platform/block-editor';

type Change = ScriptEdit<'comment_change'>;

/** How the editor keeps lists in comments, such as what is to be done: a name, and JSON. */
const KEPT = /^([A-Z_]+:)([[{].*)$/s;
/** Longer ones take long to join. */
const MOST_LETTERS = 2 ** 15;

/** What a change makes of a comment with this text. Others may have changed other entries of a list meanwhile. */
export function joinComment({oldContents_: old, newContents_: changed}: Change, present = ''): Change['newContents_'] {
  const texts = [old?.text, present, changed.text];
  const lists = texts.map(text => (text && text.length <= MOST_LETTERS ? KEPT.exec(text) : null));
  const name = lists[0]?.[1];
  if (!name || old.text === present || lists.some(list => list?.[1] !== name)) return changed;
  try {
    const [before, theirs, own] = lists.map(list => JSON.parse(list![2]) as unknown);
    return {...changed, text: name + JSON.stringify(join(before, theirs, own))};
  } catch {
    return changed;
  }
}

function join(before: unknown, present: unknown, next: unknown): unknown {
  const all = [before, present, next];
  if (all.every(Array.isArray)) {
    const [old, theirs, own] = all.map(list => list.map(describe));
    return joinItems(old, theirs, own).map(({value}) => value);
  }
  if (!all.every(isRecord)) return next;
  const [old, theirs, own] = all;
  return Object.fromEntries(Object.entries(own).map(([key, value]) => [key, join(old[key], theirs[key], value)]));
}

const describe = (value: unknown): ItemText & {value: unknown} => ({words: JSON.stringify(value), numbers: [], value});
