/*
 * Turns the nested arrays of Scratch 2 scripts into one flat list of block records linked by ids.
 * A script goes through addScript, and from there addList, addBlock and addInput call each other
 * down through the nesting, while shadows and custom block prototypes are added on the way. The
 * running block number and the comments in the context tie comments to blocks, so scripts must be
 * added in the order of the file. Call finish after the last one, because its check needs the
 * final parents.
 */
import {ColorConversion} from '../../common/color-conversion';
import {vmLog as log} from '../../common/logger';
import {randomId} from '../../common/random-id';
import type {Comment} from '../../project/comment';
import type {BlockField, BlockMutation, BlockRecord} from '../../project/records';
import {addMissingInputs} from '../prototype-inputs';
import {getExtensionIdForOpcode} from '../sb3/extension-id';
import {lookUpBlock, type ArgumentDescription, type Scratch2Block} from './block-map';
import type {BroadcastMessages, VariableIdGetter} from './ids';

type InputDescription = Extract<ArgumentDescription, {type: 'input'}>;
type FieldDescription = Extract<ArgumentDescription, {type: 'field'}>;

/** Scratch 2 workspaces are drawn smaller. */
export const X_SCALE = 1.5;
export const Y_SCALE = 2.2;

/** Shadows of these kinds: the name of their field, and its value while a block covers them. Other kinds are menus. */
const SHADOWS: Record<string, {field?: string; covered: string | number}> = {
  math_number: {field: 'NUM', covered: 10},
  math_whole_number: {field: 'NUM', covered: 10},
  math_positive_number: {field: 'NUM', covered: 10},
  math_integer: {field: 'NUM', covered: 10},
  math_angle: {field: 'NUM', covered: 10},
  text: {field: 'TEXT', covered: ''},
  colour_picker: {field: 'COLOUR', covered: '#990000'},
  event_broadcast_menu: {field: 'BROADCAST_OPTION', covered: ''},
  sensing_of_object_menu: {covered: '_stage_'},
  note: {covered: 60},
  'music.menu.DRUM': {covered: 1},
  'music.menu.INSTRUMENT': {covered: 1},
  'videoSensing.menu.ATTRIBUTE': {covered: 'motion'},
  'videoSensing.menu.SUBJECT': {covered: 'this sprite'},
  'videoSensing.menu.VIDEO_STATE': {covered: 'on'}
};

/** Fields that some commands have in Scratch 3 only. */
const ADDED_FIELDS: Record<string, [name: string, value: string]> = {
  comeToFront: ['FRONT_BACK', 'front'],
  'goBackByLayers:': ['FORWARD_BACKWARD', 'backward'],
  backgroundIndex: ['NUMBER_NAME', 'number'],
  sceneName: ['NUMBER_NAME', 'name'],
  costumeIndex: ['NUMBER_NAME', 'number'],
  costumeName: ['NUMBER_NAME', 'name']
};

/** Commands of Scratch 1, which live on in projects that it began, in terms of Scratch 2. */
const OBSOLETE: Record<string, (block: Scratch2Block) => Scratch2Block> = {
  doForeverIf: ([, condition, stack]) => ['doForever', [['doIf', condition, stack]]],
  doReturn: () => ['stopScripts', 'this script'],
  stopAll: () => ['stopScripts', 'all'],
  // The command to run is an argument of the old block: ['changeVariable', 'v', 'setVar:to:', 5]
  // becomes ['setVar:to:', 'v', 5].
  changeVariable: ([, name, command, value]) => [command, name, value],
  EventHatMorph: ([, event]) => (event === 'Scratch-StartClicked' ? ['whenGreenFlag'] : ['whenIReceive', event]),
  KeyEventHatMorph: ([, key]) => ['whenKeyPressed', key],
  MouseClickEventHatMorph: () => ['whenClicked'],
  'showBackground:': ([, name]) => ['startScene', name],
  nextBackground: () => ['nextScene'],
  sayNothing: () => ['say:', ''],
  abs: ([, number]) => ['computeFunction:of:', 'abs', number],
  'castDigitToString:': ([, value]) => ['concatenate:with:', value, ''],
  sqrt: ([, number]) => ['computeFunction:of:', 'sqrt', number],
  '\\\\': ([, a, b]) => ['%', a, b]
};

/**
 * Blocks may follow after these choices, so hasnext is 'true' for them and 'false' for others such
 * as 'all'.
 */
const STOPS_THAT_GO_ON = ['other scripts in sprite', 'other scripts in stage'];

/**
 * The converter writes to what it is given: extensionIds grows, and comments loses each entry
 * whose block number comes up. What is left in comments afterwards had no block.
 */
export interface ConversionContext {
  variableId: VariableIdGetter;
  broadcasts: BroadcastMessages;
  extensionIds: Set<string>;
  /** The comments that wait for their blocks, by the blocks' numbers. */
  comments?: Map<number, Comment[]>;
}

/** Turns the Scratch 2 scripts of one target into block records. */
export class ScriptConverter {
  /** Every block made so far, each followed by those inside it. */
  readonly blocks: BlockRecord[] = [];
  /**
   * Number of the next block as the file counts them, nested ones included. It runs on across
   * scripts and is not reset.
   */
  private index = 0;

  constructor(private readonly context: ConversionContext) {}

  addScript([x, y, list]: [x: number, y: number, list: Scratch2Block[]]): void {
    const first = this.addList(list, null);
    // If the first commands are unknown, the first block that could be made takes the position. A
    // script without any such block leaves nothing behind.
    if (first) Object.assign(first, {topLevel: true, x: x * X_SCALE, y: y * Y_SCALE});
  }

  /** The finished blocks of all scripts. */
  finish(): BlockRecord[] {
    for (const block of this.blocks) {
      // An input whose block and shadow are both null counts as empty, which is how addInput
      // leaves an unfilled boolean slot.
      const isEmpty = Object.values(block.inputs).every(input => !input.block && !input.shadow);
      if (block.opcode === 'operator_not' && block.parent && isEmpty) block.booleanToggle = true;
    }
    return this.blocks;
  }

  /** Blocks one below the other; the first hangs from the parent. Answers the first. */
  private addList(list: readonly Scratch2Block[], parent: string | null, slot?: InputDescription): BlockRecord | null {
    let first: BlockRecord | null = null;
    let previous: BlockRecord | null = null;
    for (const array of list) {
      const block = this.addBlock(array, slot);
      // An unknown command is left out and its neighbours are joined: of a, unknown, b, the block
      // for a gets b as its next.
      if (!block) continue;
      block.parent = previous ? previous.id : parent;
      if (previous) previous.next = block.id;
      previous = block;
      first ??= block;
    }
    return first;
  }

  /**
   * The caller has to set the parent, since the record comes back without one. The slot is the
   * input that the block sits in, if any.
   */
  addBlock(array: Scratch2Block, slot?: InputDescription): BlockRecord | null {
    const source = Object.hasOwn(OBSOLETE, array[0]) ? OBSOLETE[array[0]](array) : array;
    const comments = this.context.comments?.get(this.index) ?? [];
    // Removing the entry matters for doForeverIf, which does not advance the number: the doIf made
    // inside it has the same number and would otherwise take the comments over.
    this.context.comments?.delete(this.index);
    // Comments count the blocks of the file, where "forever if" is one.
    if (array[0] !== 'doForeverIf') this.index++;
    const row = lookUpBlock(source);
    const block = row && this.makeBlock(row.opcode);
    comments.forEach((comment, i) => {
      if (block && i === comments.length - 1) {
        block.comment = comment.id;
        comment.blockId = block.id;
      } else {
        Object.assign(comment, {blockId: null, x: 0, y: 0});
      }
    });
    if (!row || !block) return null;

    const [command, ...args] = source;
    // The empty entry stands for the custom block's text, which is args[0], so that input0 meets
    // args[1] and input1 meets args[2].
    const argMap = command === 'call' ? [{}, ...procedureArguments(args[0])] : row.argMap;
    argMap.forEach((description: ArgumentDescription, i: number) => {
      if (description.type === 'input') this.addInput(block, description, args[i]);
      else if (description.type === 'field') this.addField(block, description, args[i]);
    });
    this.applyCommand(block, command, args, slot);
    return block;
  }

  private makeBlock(opcode: string, shadow = false): BlockRecord {
    const extensionId = getExtensionIdForOpcode(opcode);
    if (extensionId) this.context.extensionIds.add(extensionId);
    const block: BlockRecord = {
      id: randomId(),
      opcode,
      inputs: {},
      fields: {},
      next: null,
      parent: null,
      shadow,
      topLevel: false
    };
    this.blocks.push(block);
    return block;
  }

  private addInput(owner: BlockRecord, description: InputDescription, value: any): void {
    const {inputName: name, inputOp: kind} = description;
    const input = (owner.inputs[name] = {name, block: null as string | null, shadow: null as string | null});
    const isCovered = Array.isArray(value);
    if (isCovered) {
      // A stack is an array of blocks, [['show']], and a single reporter is one block, ['timer'];
      // the latter is wrapped so that addList takes both.
      const list = Array.isArray(value[0]) ? (value as Scratch2Block[]) : [value as Scratch2Block];
      input.block = this.addList(list, owner.id, description)?.id ?? null;
    }
    if (!kind) {
      log.warn(`Unknown input operation for input ${name} of opcode ${owner.opcode}.`);
      return;
    }
    if (kind === 'boolean' || kind === 'substack') return;
    const {field: fieldName = name, covered = ''} = Object.hasOwn(SHADOWS, kind) ? SHADOWS[kind] : {};
    // Menus of extensions are named with dots in the table of kinds, and with underscores as blocks.
    const shadow = this.makeBlock(kind.replaceAll('.', '_'), true);
    shadow.parent = owner.id;
    // A covered slot has no value of its own in the file, so the shadow gets the stock one: 10
    // under a sum in a number slot.
    const field: BlockField = {name: fieldName, value: isCovered ? covered : literal(kind, value)};
    if (kind === 'event_broadcast_menu') {
      field.id = this.context.broadcasts.idFor(field);
      field.variableType = description.variableType;
    }
    shadow.fields[fieldName] = field;
    input.shadow = shadow.id;
    // Uncovered, the input names the shadow as both block and shadow. Covered, block stays what
    // was set above, which is null if the command was unknown.
    if (!isCovered) input.block = shadow.id;
  }

  private addField(block: BlockRecord, {fieldName: name, variableType}: FieldDescription, value: any): void {
    const field: BlockField = {name, value};
    if (name === 'CURRENTMENU') field.value = value === 'day of week' ? 'DAYOFWEEK' : String(value).toUpperCase();
    // The menus of Scratch 3 hold these in capitals.
    if (name === 'EFFECT' || name === 'WHENGREATERTHANMENU') field.value = String(value).toUpperCase();
    if (name === 'VARIABLE') field.id = this.context.variableId(value, '');
    if (name === 'LIST') field.id = this.context.variableId(value, 'list');
    if (name === 'BROADCAST_OPTION') field.id = this.context.broadcasts.idFor(field);
    // Tested against undefined because the empty string is a real type, that of plain variables.
    if (variableType !== undefined) field.variableType = variableType;
    block.fields[name] = field;
  }

  private applyCommand(block: BlockRecord, command: string, args: any[], slot?: InputDescription): void {
    if (Object.hasOwn(ADDED_FIELDS, command)) {
      const [name, value] = ADDED_FIELDS[command];
      block.fields[name] = {name, value};
    }
    switch (command) {
      case 'stopScripts':
        block.mutation = mutation({hasnext: String(STOPS_THAT_GO_ON.includes(args[0]))});
        break;
      case 'call':
        block.mutation = mutation({proccode: args[0], argumentids: argumentIds(args[0])});
        break;
      case 'getParam':
        // A parameter marked r still becomes boolean when it sits in a boolean slot, which is why
        // the slot is passed down this far.
        if (args[1] === 'b' || slot?.inputOp === 'boolean') block.opcode = 'argument_reporter_boolean';
        break;
      case 'procDef':
        this.addPrototype(block, args);
    }
  }

  private addPrototype(definition: BlockRecord, [proccode, names, defaults, warp]: any[]): void {
    const prototype = this.makeBlock('procedures_prototype', true);
    prototype.parent = definition.id;
    prototype.mutation = mutation({
      proccode,
      argumentnames: JSON.stringify(names),
      argumentids: argumentIds(proccode),
      argumentdefaults: JSON.stringify(defaults),
      warp
    });
    // The mutation must be set before this call, as the argument reporters are built from the
    // prototype alone. The new records are returned and have to be added to the list here.
    this.blocks.push(...addMissingInputs(prototype));
    definition.inputs.custom_block = {name: 'custom_block', block: prototype.id, shadow: prototype.id};
  }
}

function mutation(attributes: Record<string, unknown>): BlockMutation {
  return {tagName: 'mutation', ...attributes, children: []};
}

function literal(kind: string, value: any): any {
  // Some of the numbers have an opacity in front of the colour, which colours of today have no place for.
  if (kind === 'colour_picker') return ColorConversion.decimalToHex(Number(value) & 0xffffff);
  if (kind === 'sensing_of_object_menu' && value === 'Stage') return '_stage_';
  // Null and undefined become an empty text, while 0 and false are kept.
  return value ?? '';
}

/**
 * Definition and call both derive the ids from the same text, so they agree without knowing of
 * each other.
 */
function argumentIds(proccode: string): string {
  return JSON.stringify(procedureArguments(proccode).map(argument => argument.inputName));
}

const ARGUMENT_KINDS: Record<string, string> = {'%n': 'math_number', '%b': 'boolean', '%s': 'text'};

/** The inputs that a custom block's text makes, in their order. */
function procedureArguments(proccode: string): InputDescription[] {
  // The text is cut one character ahead of each placeholder: 'jump %n times %b' gives 'jump', '%n
  // times' and '%b' once trimmed, hence input0 as a number and input1 as a boolean. A placeholder
  // glued to a preceding letter does not start its piece and is dropped, and one after a backslash
  // causes no cut.
  return String(proccode)
    .split(/(?=[^\\]%[nbs])/)
    .map(part => part.trim())
    .filter(part => part.startsWith('%'))
    .map((part, i) => ({type: 'input', inputName: `input${i}`, inputOp: ARGUMENT_KINDS[part.slice(0, 2)] ?? 'text'}));
}
