/*
 * Translates between block XML and flat lists of block records. Reading starts in xmlToScripts,
 * whose helper addBlocks walks down a stack, calls itself for inputs and collects blocks and
 * comments in one shared result. Writing starts in scriptToXML, whose helper stackToXML follows
 * the ids in a container and shares a set of ids already written. Mutations have their own pair of
 * functions, used inside scripts and alone. Reading throws on a block without an id or a type,
 * whereas writing logs a repeated block or a lost comment and goes on without it.
 */
import {vmLog} from '../common/logger';
import {xmlEscape} from '../common/xml-escape';
import type {BlockContainer} from './block-container';
import type {Comment, TravellingComment} from './comment';
import type {BlockInput, BlockMutation, BlockRecord} from './records';
import {isXmlName, readXml, type XmlNode} from './xml-node';

/**
 * The outermost mutation has depth 1, so the hundredth level is still written and the one below it
 * is dropped.
 */
const DEEPEST_MUTATION = 100;

/** The blocks that a "create" event of the block editor carries, the top block first. */
export const eventToBlocks = ({xml}: {xml?: string | Element | null}): BlockRecord[] => xmlToScripts(xml).blocks;

/** Scripts that leave the code area, with the comments on them where they stand at that moment. */
export function xmlToScripts(xml?: string | Element | null): {blocks: BlockRecord[]; comments: TravellingComment[]} {
  const scripts = {blocks: [], comments: []};
  if (!xml) return scripts;
  const root = readXml(xml);
  // The root may be a script itself or a wrapper around several. Children of a wrapper that are
  // not blocks are passed over.
  const tops = isBlock(root) ? [root] : root.children.filter(isBlock);
  for (const top of tops) addBlocks(top, null, scripts);
  return scripts;
}

const isBlock = (node: XmlNode): boolean => node.name === 'block' || node.name === 'shadow';

/** Adds the stack that starts with this element and answers its first block's id. */
function addBlocks(first: XmlNode, holder: string | null, scripts: ReturnType<typeof xmlToScripts>): string {
  let previous: BlockRecord | null = null;
  // Down a stack by a loop, into inputs by calls: stacks can be longer than the engine's call stack.
  for (let node: XmlNode | undefined = first; node;) {
    const {attributes} = node;
    // One such block stops the whole read, so callers never get half a script.
    if (!attributes.id || !attributes.type) throw new Error('Unreadable XML: a block without an id or a type');
    // The first block of a stack has the holder as its parent, each later one the block above it.
    // Only a first block without a holder is top level: with a block f after a, f gets parent 'a'
    // and topLevel false.
    const block: BlockRecord = {
      id: attributes.id,
      opcode: attributes.type,
      inputs: {},
      fields: {},
      next: null,
      parent: previous ? previous.id : holder,
      shadow: node.name === 'shadow',
      topLevel: !previous && holder === null
    };
    if (block.topLevel) {
      block.x = Number(attributes.x) || 0;
      block.y = Number(attributes.y) || 0;
    }
    if (attributes['boolean-toggle'] === 'true') block.booleanToggle = true;
    if (previous) previous.next = block.id;
    // Pushed before its inputs and its successor are read, so a parent stands before everything it
    // holds and the top block comes first.
    scripts.blocks.push(block);
    previous = block;
    let next: XmlNode | undefined;
    for (const part of node.children) {
      switch (part.name) {
        case 'field':
          // The id and variableType keys exist only if the attribute does. An attribute that is
          // present but empty is kept, so writing can give it back.
          block.fields[part.attributes.name] = {
            name: part.attributes.name,
            value: part.text,
            ...('id' in part.attributes && {id: part.attributes.id}),
            ...('variabletype' in part.attributes && {variableType: part.attributes.variabletype})
          };
          break;
        case 'comment':
          block.comment = part.attributes.id;
          scripts.comments.push(toComment(part, block.id));
          break;
        case 'mutation':
          block.mutation = toMutation(part);
          break;
        case 'value':
        case 'statement': {
          const shadow = part.children.find(child => child.name === 'shadow');
          const cover = part.children.find(child => child.name === 'block');
          // An input with neither a shadow nor a block gets no entry in the record.
          if (!shadow && !cover) break;
          const shadowId = shadow ? addBlocks(shadow, block.id, scripts) : null;
          // A shadow alone fills both places. With shadow s and block v the result is block 'v'
          // over shadow 's'; with a block alone, shadow stays null.
          const input: BlockInput = {name: part.attributes.name, block: shadowId, shadow: shadowId};
          if (cover) input.block = addBlocks(cover, block.id, scripts);
          block.inputs[input.name] = input;
          break;
        }
        case 'next':
          // Only remembered here. The loop moves on after the remaining parts of this block are
          // read, so a long stack needs no deeper calls.
          next = part.children.find(isBlock);
          break;
        default:
      }
    }
    node = next;
  }
  return first.attributes.id;
}

function toComment({attributes, text}: XmlNode, blockId: string): TravellingComment {
  const {id, minimized} = attributes;
  // A missing attribute, or the text "null", gives NaN. A place needs both numbers: x="1" with
  // y="null" becomes null for both.
  const [x, y, width, height] = ['x', 'y', 'w', 'h'].map(name => Number.parseFloat(attributes[name]));
  const hasPlace = Number.isFinite(x) && Number.isFinite(y);
  return {
    id,
    blockId,
    text,
    x: hasPlace ? x : null,
    y: hasPlace ? y : null,
    width,
    height,
    minimized: minimized === 'true'
  };
}

/** A "mutation" element, or its text, as the record that blocks keep. */
export function xmlToMutation(source: string | Element): BlockMutation {
  return toMutation(readXml(source));
}

/**
 * Copies attributes into a record, with children converted in the same way. Attributes called
 * 'children' or 'tagName' are left out because they would overwrite the record's own keys, and
 * 'xmlns' is dropped. The blockinfo attribute is matched in any case and parsed as JSON, so
 * malformed text there throws.
 */
function toMutation({name, attributes, children}: XmlNode): BlockMutation {
  const mutation: BlockMutation = {tagName: name, children: []};
  for (const key of Object.keys(attributes)) {
    if (key === 'xmlns') continue;
    if (key.toLowerCase() === 'blockinfo') mutation.blockInfo = JSON.parse(attributes[key]);
    else if (key !== 'children' && key !== 'tagName') mutation[key] = attributes[key];
  }
  mutation.children = children.map(toMutation);
  return mutation;
}

/**
 * Answers an empty text for a record without a list of children, one nested too deep or one with
 * an impossible tag name, which drops its children as well.
 */
export function mutationToXML(mutation: BlockMutation, depth = 1): string {
  const {tagName, children, ...attributes} = mutation;
  if (!children || depth > DEEPEST_MUTATION || !isXmlName(tagName)) return '';
  let xml = `<${tagName}`;
  for (const [name, value] of Object.entries(attributes)) {
    // Values can be escaped but names cannot, so an attribute whose name is not valid XML is left
    // out.
    if (!isXmlName(name)) continue;
    xml += ` ${name}="${xmlEscape(name === 'blockInfo' ? JSON.stringify(value) : String(value))}"`;
  }
  xml += '>';
  for (const child of children) xml += mutationToXML(child, depth + 1);
  return `${xml}</${tagName}>`;
}

/** The script that starts with this block, with its attached comments. */
export function scriptToXML(blocks: BlockContainer, id: string, comments?: Record<string, Comment>): string {
  // Each call starts with an empty set, so the same script can be written again later.
  return stackToXML(blocks, id, comments, new Set());
}

function stackToXML(
  blocks: BlockContainer,
  first: string,
  comments: Record<string, Comment> | undefined,
  written: Set<string>
): string {
  let xml = '';
  // Closing tags gather here in reverse while the loop runs down the stack. For two blocks the
  // first leaves '</next></block>', and the second puts its '</block>' in front.
  let ends = '';
  for (let block = take(blocks, first, written), next: BlockRecord | null; block; block = next) {
    const tag = block.shadow ? 'shadow' : 'block';
    const place = block.topLevel ? `x="${Number(block.x) || 0}" y="${Number(block.y) || 0}"` : '';
    // The line breaks and indents are part of the output, and a test compares them exactly.
    xml += `<${tag}
                id="${xmlEscape(block.id)}"
                type="${xmlEscape(block.opcode)}"
                ${place}
                ${block.booleanToggle ? 'boolean-toggle="true"' : ''}
            >`;
    if (block.comment) xml += commentToXML(block.comment, comments);
    if (block.mutation) xml += mutationToXML(block.mutation);
    for (const input of Object.values(block.inputs)) {
      if (!input.block && !input.shadow) continue;
      // Branches of a block are written as 'value' too; addBlocks treats 'value' and 'statement'
      // alike.
      xml += `<value name="${xmlEscape(input.name)}">`;
      if (input.block) xml += stackToXML(blocks, input.block, comments, written);
      // If the shadow itself fills the input, both ids are equal and it has been written just
      // above. Writing it twice would be logged as a circle.
      if (input.shadow && input.shadow !== input.block) xml += stackToXML(blocks, input.shadow, comments, written);
      xml += '</value>';
    }
    for (const field of Object.values(block.fields)) {
      xml += `<field name="${xmlEscape(field.name)}"`;
      if (field.id) xml += ` id="${xmlEscape(field.id)}"`;
      // Tests for a string instead of a truthy value, because an empty type must be written as
      // well.
      if (typeof field.variableType === 'string') xml += ` variabletype="${xmlEscape(field.variableType)}"`;
      xml += `>${xmlEscape(String(field.value ?? ''))}</field>`;
    }
    // Fetched before the tags are chosen, so '<next>' opens just when a block really follows. A
    // successor that is missing or already written ends the stack here.
    next = take(blocks, block.next, written);
    if (next) xml += '<next>';
    ends = `${next ? '</next>' : ''}</${tag}>${ends}`;
  }
  return xml + ends;
}

/** The block, unless it is missing or was written before. */
function take(blocks: BlockContainer, id: string | null, written: Set<string>): BlockRecord | null {
  // The set covers inputs as well as successors, so a block reached by two ways is written the
  // first time and logged the second.
  if (id && written.has(id)) {
    vmLog.error(`Circular block reference detected during XML serialization at ${id}; stopping`);
    return null;
  }
  const block = blocks.getBlock(id);
  if (block) written.add(block.id);
  return block;
}

function commentToXML(id: string, comments: Record<string, Comment> | undefined): string {
  // A comment that cannot be found costs a warning and an empty text; the rest of the script is
  // still written.
  if (comments && Object.hasOwn(comments, id)) return comments[id].toXML();
  vmLog.warn(
    comments
      ? `Could not find comment with id: ${id} in provided comment descriptions.`
      : `Cannot serialize comment with id: ${id}; no comment descriptions provided.`
  );
  return '';
}
