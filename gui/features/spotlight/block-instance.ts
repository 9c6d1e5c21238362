import {inputsOf, type BlockType, type Option, type TypedInput} from './block-types';

/** A block with its values. */
export interface BlockInstance {
  type: BlockType;
  values: readonly Value[];
}
/** Undefined leaves the input as the palette has it. */
export type Value = string | Option | BlockInstance | undefined;

export const isInstance = (value: Value): value is BlockInstance => typeof value === 'object' && 'type' in value;

/** One value for each of the block's inputs, in their order. Where a menu has none it shows its first entry. */
export const makeInstance = (type: BlockType, values: readonly Value[] = []): BlockInstance => ({
  type,
  values: inputsOf(type).map((input, i) => values[i] ?? (input.kind === 'choice' ? input.options[0] : undefined))
});

/** The block in the block editor's XML. Values are checked here, before anything is made of it. */
export function instanceXml({type, values}: BlockInstance): Element {
  const block = type.xml.cloneNode(true) as Element;
  for (const [i, input] of inputsOf(type).entries()) if (values[i] !== undefined) write(block, input, values[i]);
  return block;
}

function write(block: Element, input: TypedInput, value: NonNullable<Value>): void {
  if (isInstance(value)) {
    if (!accepts(input, value)) throw new Error(`Cannot put block "${value.type.opcode}" into a ${input.kind} input.`);
    const holder = childOf(block, input.isStatement ? 'statement' : 'value', input.input);
    holder.append(instanceXml(value));
    return;
  }
  const text = textFor(input, value);
  const owner = input.isShadow ? childOf(block, 'value', input.input).querySelector(':scope > shadow')! : block;
  const field = childOf(owner, 'field', input.field!);
  field.textContent = text;
  // Variables, lists and messages are known by their id.
  if (field.hasAttribute('id') && typeof value === 'object') {
    field.setAttribute('id', value.value);
    field.textContent = value.text;
  }
}

function accepts(input: TypedInput, {type: {shape}}: BlockInstance): boolean {
  if (input.kind === 'blocks') return shape === 'stack' || shape === 'end';
  if (input.kind === 'boolean') return shape === 'boolean';
  return input.isShadow === true && input.kind !== 'color' && (shape === 'round' || shape === 'boolean');
}

function textFor(input: TypedInput, value: string | Option): string {
  if (input.kind === 'choice') {
    if (typeof value === 'string' || !input.options.includes(value)) throw new Error('The menu has no such entry.');
    return value.value;
  }
  const isFit =
    typeof value === 'string' &&
    {
      text: true,
      number: value === '' || Number.isFinite(parseFloat(value)) || /^\s*[-+]?Infinity/.test(value),
      color: /^#[0-9a-f]{6}$/i.test(value),
      boolean: false,
      blocks: false
    }[input.kind];
  if (!isFit) throw new Error(`Cannot put "${String(value)}" into a ${input.kind} input.`);
  return value;
}

function childOf(parent: Element, tag: string, name: string): Element {
  for (const child of parent.children) {
    if (child.tagName.toLowerCase() === tag && child.getAttribute('name') === name) return child;
  }
  const made = document.createElementNS(parent.namespaceURI, tag);
  made.setAttribute('name', name);
  parent.append(made);
  return made;
}
