/*
 * Turns the blocks shown in the flyout into BlockType records: words and places for values in
 * reading order, next to the XML that the block is made from. readPalette hands each block to
 * readBlock, which goes through its inputs and turns their fields into parts by way of readField.
 * The result then passes through variantsOf, which splits the two opcodes whose menus change the
 * block into several records. Parts are told apart by object identity there, so they must not be
 * copied between reading and splitting.
 */
import type {CodeBlock, CodeWorkspace, ScratchBlocks} from '../../../platform/block-editor';
import type {Target} from '../../../project/target';
import {anticlockwiseWord, clockwiseWord, greenFlagWord} from '../../base/workspace/block-words';
import type {VM} from '../../../vm/virtual-machine';

export type BlockShape = 'round' | 'boolean' | 'hat' | 'end' | 'stack';

/** A choice of a menu. */
export interface Option {
  value: string;
  text: string;
}

/** Where a value goes: into a field, which may be that of the default value in an input, or into the input itself. */
export interface Place {
  /** Of the block's inputs, counted from 0. */
  index: number;
  input: string;
  isStatement?: boolean;
  field?: string;
  /** The field belongs to the default value in the input, so that a reporter can take its place. */
  isShadow?: boolean;
}
export type TypedInput = Place &
  (
    | {kind: 'text' | 'number'; start: string}
    | {kind: 'color' | 'boolean' | 'blocks'}
    | {kind: 'choice'; options: readonly Option[]}
  );

/** A word, or a place for a value. */
export type Part = string | TypedInput;

/** A block that the palette offers. Menus that change what a block is make several of one. */
export interface BlockType {
  opcode: string;
  shape: BlockShape;
  /** The palette's block, in the block editor's XML. */
  xml: Element;
  parts: readonly Part[];
}

/**
 * Gives a new array, so a caller may sort it without disturbing parts. The objects in it are those
 * of parts themselves, which is what lets stops and attributes find a menu again with ===.
 */
export const inputsOf = ({parts}: BlockType): TypedInput[] => parts.filter(part => typeof part !== 'string');

/** Menu entries that do something in place of choosing. */
const actions = [
  'DELETE_VARIABLE_ID',
  'RENAME_VARIABLE_ID',
  'NEW_BROADCAST_MESSAGE_ID',
  'createGlobalVariable',
  'createLocalVariable',
  'createGlobalList',
  'createLocalList',
  'createBroadcast',
  'RENAME_BROADCAST_MESSAGE_ID'
];

/** Every block of the palette, in its order. */
export function readPalette(vm: VM, library: ScratchBlocks, workspace: CodeWorkspace): BlockType[] {
  // Passing true sorts the blocks by their position, which gives the order of the palette. Without
  // a flyout the list is empty rather than an error.
  const blocks = workspace.getFlyout()?.getWorkspace().getTopBlocks(true) as CodeBlock[] | undefined;
  return (blocks ?? []).flatMap(block => {
    try {
      // The try stands inside the loop so that a block which can't be read, such as one whose
      // default value has two named fields, costs only itself and not the whole palette.
      return variantsOf(readBlock(block, library), vm, library);
    } catch (error) {
      console.warn(`Spotlight: Skipping block '${block.type}'`, error);
      return [];
    }
  });
}

function readBlock(block: CodeBlock, library: ScratchBlocks): BlockType {
  const parts = block.inputList.flatMap((input, index): Part[] => {
    const place = {index, input: input.name};
    // Fields come before whatever the connection holds, as they do on the block. These places get
    // no isShadow, which marks them as the block's own fields.
    const row = input.fieldRow.flatMap(field => readField(field, library, {...place, field: field.name}));
    const {connection} = input;
    if (!connection) return row;
    const inside = connection.targetBlock();
    if (inside) {
      // Fields without a name are dropped before counting, so a default block may have unnamed
      // labels beside its one field.
      const fields = inside.inputList.flatMap(({fieldRow}) => fieldRow).filter(({name}) => name);
      if (fields.length !== 1) throw new Error('A default value must have one field.');
      return [...row, ...readField(fields[0], library, {...place, field: fields[0].name, isShadow: true})];
    }
    // Nothing is plugged in here. A connection for statements takes blocks, and any other empty
    // one is read as a place for a boolean.
    const isStatement = connection.type === library.ConnectionType.NEXT_STATEMENT;
    return [...row, {kind: isStatement ? 'blocks' : 'boolean', ...place, isStatement}];
  });
  // The second argument leaves out the ids, so that blocks made from this XML don't claim the id
  // of the palette's block.
  const xml = library.Xml.blockToDom(block, true);
  return {opcode: block.type, shape: shapeOf(block), xml, parts};
}

type Field = CodeBlock['inputList'][number]['fieldRow'][number];
const spaces = (text: string): string => text.replaceAll('\u00a0', ' ');

function readField(field: Field, library: ScratchBlocks, place: Place): Part[] {
  const text = spaces(field.getText());
  // A dropdown that can't be edited goes on to the tests below and may end up as a plain word.
  if (field instanceof library.FieldDropdown && field.EDITABLE) {
    // False asks for a fresh list instead of the cached one. An entry that shows an image goes by
    // its alt text, and entries whose value is no string are left out along with the actions.
    const options = field
      .getOptions(false)
      .flatMap(([shown, value]: any): Option[] =>
        typeof value === 'string' && !actions.includes(value) ? [{value, text: spaces(String(shown.alt ?? shown))}] : []
      );
    return [{kind: 'choice', options, ...place}];
  }
  if (field instanceof library.FieldImage) return wordOfImage(String(field.getValue()));
  // A plain boolean leaves the type of field alone, where a direct instanceof would narrow it for
  // the lines that follow.
  const isA = (type: new (...args: any[]) => unknown): boolean => field instanceof type;
  if (isA(library.FieldColourSlider)) return [{kind: 'color', ...place}];
  // Must come before the text test, which would accept a number field in a default value as well.
  if (isA(library.FieldNumber)) return [{kind: 'number', start: text, ...place}];
  // The field of a default value is a place even if it isn't editable. One of the block itself
  // must be editable and named, or it counts as a label.
  if (place.isShadow || (field.EDITABLE && field.name)) return [{kind: 'text', start: text, ...place}];
  return text.trim() ? [text] : [];
}

const imageWords: Record<string, () => string> = {
  'green-flag.svg': greenFlagWord,
  'rotate-right.svg': clockwiseWord,
  'rotate-left.svg': anticlockwiseWord
};

function wordOfImage(address: string): Part[] {
  // "media/rotate-left.svg" gives "rotate-left.svg". Without a slash lastIndexOf gives -1, and the
  // whole address is the name.
  const name = address.slice(address.lastIndexOf('/') + 1);
  return Object.hasOwn(imageWords, name) ? [imageWords[name]()] : [];
}

function shapeOf(block: CodeBlock): BlockShape {
  // Only a check of exactly Boolean makes a boolean block. No check at all, or Boolean among other
  // types, makes it round. This test has to be first, because a reporter has no previous
  // connection and would pass for a hat.
  if (block.outputConnection) return block.outputConnection.getCheck()?.join() === 'Boolean' ? 'boolean' : 'round';
  if (!block.previousConnection) return 'hat';
  return block.nextConnection ? 'stack' : 'end';
}

function variantsOf(type: BlockType, vm: VM, library: ScratchBlocks): BlockType[] {
  if (type.opcode === 'sensing_of') return attributes(type, vm, library);
  return type.opcode === 'control_stop' ? stops(type) : [type];
}

const OTHERS = 'other scripts in sprite';

/** Below a block that stops other scripts, others can follow. */
function stops(type: BlockType): BlockType[] {
  const menu = inputsOf(type)[0];
  if (menu?.kind !== 'choice') return [type];
  // Keeps the options on one side of the split: "other scripts in sprite" goes to the stack
  // variant, the rest to the end variant.
  const make = (shape: BlockShape, isOthers: boolean): BlockType => {
    const options = menu.options.filter(({value}) => (value === OTHERS) === isOthers);
    // Each variant needs its own copy, since the attribute set next would otherwise change the XML
    // of the other one too.
    const xml = type.xml.cloneNode(true) as Element;
    xml.querySelector('mutation')?.setAttribute('hasnext', String(isOthers));
    return {...type, shape, xml, parts: type.parts.map(part => (part === menu ? {...menu, options} : part))};
  };
  // A variant whose menu has no options left is dropped.
  return [make('end', false), make('stack', true)].filter(one => (inputsOf(one)[0] as typeof menu).options.length);
}

const stageAttributes = {
  SENSING_OF_BACKDROPNUMBER: 'backdrop #',
  SENSING_OF_BACKDROPNAME: 'backdrop name',
  SENSING_OF_VOLUME: 'volume'
};
const spriteAttributes = {
  SENSING_OF_XPOSITION: 'x position',
  SENSING_OF_YPOSITION: 'y position',
  SENSING_OF_DIRECTION: 'direction',
  SENSING_OF_COSTUMENUMBER: 'costume #',
  SENSING_OF_COSTUMENAME: 'costume name',
  SENSING_OF_SIZE: 'size',
  SENSING_OF_VOLUME: 'volume'
};

/** What can be asked of another target depends on which one it is. */
function attributes(type: BlockType, {runtime}: VM, {Msg}: ScratchBlocks): BlockType[] {
  // False sorts before true, so the menu in the block's own field comes first and the one in the
  // default value second, whichever way round the block shows them.
  const [property, object] = inputsOf(type).sort((a, b) => Number(!!a.isShadow) - Number(!!b.isShadow));
  if (property?.kind !== 'choice' || object?.kind !== 'choice') return [type];
  // Three targets in the menu give three block types, each with that one target as its only option
  // and with the properties that fit it.
  return object.options.map(option => {
    const isStage = option.value === '_stage_';
    const target: Target | null | undefined = isStage
      ? runtime.getTargetForStage()
      : runtime.getSpriteTargetByName(option.value);
    // If the target isn't found, its variables are missing but the fixed attributes are still
    // offered.
    const own = Object.values(target?.variables ?? {})
      .filter(variable => variable.type === '')
      .map(({name}): Option => ({value: name, text: name}));
    const texts = Object.entries(isStage ? stageAttributes : spriteAttributes);
    const options = [...own, ...texts.map(([key, value]): Option => ({value, text: Msg[key]}))];
    return {
      ...type,
      parts: type.parts.map(part => {
        if (part === property) return {...property, options};
        return part === object ? {...object, options: [option]} : part;
      })
    };
  });
}
