import * as Blockly from 'blockly/core';
import {joinStack} from './xml-text';

/**
 * The blocks of a target as the virtual machine keeps them. The records stay current while scripts wait to be drawn.
 */
export interface BlockRecords {
  blocks: Record<string, Members>;
  /** Ids of the scripts' first blocks. */
  scripts?: readonly string[];
  comments?: Record<string, Members>;
  /** Those for all sprites, and the sprite's own. Where they are missing, the XML has them. */
  variables?: readonly [global: readonly VariableRecord[], local: readonly VariableRecord[]];
}
interface VariableRecord {
  id: string;
  name: string;
  type: string;
  isCloud: boolean;
}
type Members = Record<string, any>;

const {createElement} = Blockly.utils.xml;

function make(name: string, attributes: Members, ...children: Array<Node | string>): Element {
  const element = createElement(name);
  for (const [key, value] of Object.entries(attributes)) {
    if (value !== undefined && value !== null && value !== false) element.setAttribute(key, String(value));
  }
  element.append(...children);
  return element;
}

/** The script that begins with this block, as the reader takes it. Blocks from elsewhere may go round in a circle. */
export function recordsToXml(records: BlockRecords, first: string, seen = new Set<string>()): Element | null {
  const stack: Element[] = [];
  for (let id: string | null = first; id && !seen.has(id);) {
    seen.add(id);
    const block: Members | undefined = records.blocks[id];
    if (!block) break;
    stack.push(blockToXml(records, block, seen));
    id = block.next;
  }
  return stack.length ? joinStack(stack) : null;
}

function blockToXml(records: BlockRecords, block: Members, seen: Set<string>): Element {
  const place = block.topLevel ? {x: Number(block.x) || 0, y: Number(block.y) || 0} : {};
  const element = make(block.shadow ? 'shadow' : 'block', {
    id: block.id,
    type: block.opcode,
    ...place,
    'boolean-toggle': block.booleanToggle
  });
  const comment = block.comment ? records.comments?.[block.comment] : null;
  if (comment) element.append(commentToXml(comment));
  if (block.mutation) element.append(mutationToXml(block.mutation));
  for (const input of Object.values<Members>(block.inputs)) {
    const inside = new Set([input.block, input.shadow].filter(Boolean) as string[]);
    const blocks = [...inside].flatMap(id => recordsToXml(records, id, seen) ?? []);
    if (blocks.length) element.append(make('value', {name: input.name}, ...blocks));
  }
  for (const {name, id, variableType, value} of Object.values<Members>(block.fields)) {
    element.append(make('field', {name, id, variabletype: variableType}, String(value ?? '')));
  }
  return element;
}

function commentToXml({id, x, y, width, height, minimized, text}: Members): Element {
  return make('comment', {id, x, y, w: width, h: height, pinned: true, minimized: String(!!minimized)}, text ?? '');
}

function mutationToXml({tagName, children, ...attributes}: Members): Element {
  const texts = Object.fromEntries(
    Object.entries(attributes).map(([name, value]) => [
      name,
      typeof value === 'object' ? JSON.stringify(value) : String(value)
    ])
  );
  return make(tagName || 'mutation', texts, ...(children ?? []).map(mutationToXml));
}

/** How many blocks of a script lie below one another, those inside others too. */
export function rowsOf({blocks}: BlockRecords, first: string): number {
  const seen = new Set<string>();
  const waiting = [first];
  for (let id = waiting.pop(); id; id = waiting.pop()) {
    const block = blocks[id];
    if (!block || seen.has(id)) continue;
    seen.add(id);
    if (block.next) waiting.push(block.next);
    for (const name in block.inputs) {
      if (name.startsWith('SUBSTACK') && block.inputs[name].block) waiting.push(block.inputs[name].block);
    }
  }
  return seen.size;
}

/** The first block of the script that holds this one. */
export function scriptOf({blocks}: BlockRecords, id: string): string | null {
  let top: string | null = null;
  const seen = new Set<string>();
  for (let next: string | null = id; next && blocks[next] && !seen.has(next); next = blocks[next].parent) {
    seen.add(next);
    top = next;
  }
  return top;
}
