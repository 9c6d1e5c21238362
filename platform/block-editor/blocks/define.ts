/*
 * Turns descriptions of blocks into Blockly definitions and gives blocks their shapes and colours.
 * Loading the module registers the extensions that coreJson names by category and shape.
 * defineCoreBlocks has each core block build its JSON at the moment it is made, while defineBlocks
 * registers finished JSON and keeps it on the definition, where readOwnLooks finds it later.
 * initFromJson stands around the base library's own reader, passed in as base, and settles
 * colours, pictures and extensions before calling it.
 */
import * as Blockly from 'blockly/core';
import {defaultBlockColours} from '../../../common/block-colours';
import {coreBlocks, messageKey, type BlockPart, type CoreBlock, type CoreShape} from '../core-blocks';
import {editorOptions} from '../media';
import {ownStyle} from '../styles';

/** A block's definition in JSON, as extensions give it and the core blocks make it. */
interface BlockJson {
  type: string;
  category?: string;
  extensions?: string[];
  colour?: string;
  colourSecondary?: string;
  colourTertiary?: string;
  colourQuaternary?: string;
  checkboxInFlyout?: boolean;
  [member: string]: any;
}

const SHAPE = {boolean: 1, round: 2, square: 3};
const shapeExtensions: Record<CoreShape, string> = {
  stack: 'shape_statement',
  end: 'shape_end',
  hat: 'shape_hat',
  round: 'output_string',
  boolean: 'output_boolean',
  any: 'output_any',
  menu: 'output_string'
};

/**
 * Each function runs with the block as this when the block's JSON names it.
 */
const extensions: Record<string, (this: Blockly.BlockSvg) => void> = {
  shape_statement() {
    this.setPreviousStatement(true);
    this.setNextStatement(true);
  },
  shape_hat() {
    this.hat = 'cap';
    this.setNextStatement(true);
  },
  shape_end() {
    this.setPreviousStatement(true);
  },
  output_string() {
    this.setOutputShape(SHAPE.round);
    this.setOutput(true, 'String');
  },
  output_number() {
    this.setOutputShape(SHAPE.round);
    this.setOutput(true, 'Number');
  },
  output_boolean() {
    this.setOutputShape(SHAPE.boolean);
    this.setOutput(true, 'Boolean');
  },
  output_any() {
    this.setOutputShape(SHAPE.round);
    this.setOutput(true, null);
  },
  // These two names are accepted in definitions but change nothing on the block.
  from_extension() {},
  scratch_extension() {},
  monitor_block() {
    this.checkboxInFlyout = true;
  },
  default_extension_colors() {
    this.setStyle('pen');
  },
  colours_textfield() {
    this.setStyle('text_field');
  }
};
// Adds one extension per block category to the table, so it has to run before the table is
// registered below.
for (const [category, colours] of Object.entries(defaultBlockColours)) {
  // The others are colours of the workspace.
  if (typeof colours !== 'object') continue;
  extensions[`colours_${category}`] = function () {
    this.setStyle(category);
  };
}
for (const [name, apply] of Object.entries(extensions)) Blockly.Extensions.register(name, apply);

/**
 * Reads what the base library does not know: three to four colours of a block, its category and its monitor's check
 * box. A block keeps the extensions that exist; an unknown one costs only itself.
 */
export function initFromJson(block: Blockly.BlockSvg, json: BlockJson, base: (json: BlockJson) => void): void {
  // The colour is taken out of the rest because the base reader refuses a colour together with a
  // style. Unregistered extensions are filtered out, since applying one throws.
  const {colour, extensions: wanted, ...rest} = json;
  const style = styleOf(json);
  base.call(block, {
    ...withMedia(rest),
    ...(style ? {style} : colour ? {colour} : {}),
    extensions: wanted?.filter(name => Blockly.Extensions.isRegistered(name))
  } as BlockJson);
  block.category_ = json.category ?? null;
  if (json.checkboxInFlyout) block.checkboxInFlyout = true;
  // A block that can only be followed starts a script, so it gets a hat even if no extension set
  // one. The connections exist only after the base call.
  if (block.nextConnection && !block.previousConnection && !block.hat) block.hat = 'cap';
}

/**
 * Only a colour written with # makes a style; a missing second or third shade takes the main
 * colour. Other colours, such as a hue number in text, go to the base reader unchanged.
 */
function styleOf({colour, colourSecondary, colourTertiary, colourQuaternary}: BlockJson): string | undefined {
  if (!colour?.startsWith('#')) return undefined;
  return ownStyle(colour, colourSecondary ?? colour, colourTertiary ?? colour, colourQuaternary);
}

/** Defines blocks by their JSON, which stays with the definition. */
export function defineBlocks(definitions: BlockJson[]): void {
  Blockly.defineBlocksWithJsonArray(definitions);
  // The entry in Blockly.Blocks exists only after the call above. The JSON is kept by reference,
  // not copied.
  for (const json of definitions) Blockly.Blocks[json.type].json = json;
}

/** Takes colours from the definition of the block, which may be another one than when it was made. */
export function readOwnLooks(block: Blockly.BlockSvg): void {
  const json: BlockJson | undefined = Blockly.Blocks[block.type]?.json;
  if (!json) return;
  const style = json.extensions?.includes('default_extension_colors') ? 'pen' : styleOf(json);
  // Setting a style also sets the hat from that style, so the block's own hat is kept and put
  // back.
  const {hat} = block;
  if (style && style !== block.getStyleName()) block.setStyle(style);
  block.hat = hat;
}

/** Extensions name pictures of the block editor by "media://". */
function withMedia(json: Record<string, any>): Record<string, any> {
  const resolve = (part: any): any =>
    part.src ? {...part, src: part.src.replace('media://', editorOptions.media)} : part;
  return Object.fromEntries(
    Object.entries(json).map(([key, value]) => [
      key,
      /^args\d/.test(key) && value.some(({src}: any) => src) ? value.map(resolve) : value
    ])
  );
}

export function coreJson(block: CoreBlock): BlockJson {
  // The result has to match a key of the block colours, because it becomes the name of a colours_
  // extension.
  const colour = block.category === 'events' ? 'event' : block.category.replace('-', '_');
  const json: BlockJson = {
    type: block.opcode,
    message0: text(block),
    args0: isName(block) ? [{...partJson(block.parts[0]), type: 'field_variable_getter'}] : block.parts.map(partJson),
    inputsInline: true,
    category: block.category,
    extensions: [`colours_${colour}`, shapeExtensions[block.shape], ...(block.monitored ? ['monitor_block'] : [])]
  };
  let line = 1;
  // Row 0 is the block's text. Two branches give row 1 with SUBSTACK, row 2 with the word for else
  // and row 3 with SUBSTACK2; line then stands at 4, the next free row.
  for (let branch = 1; branch <= (block.branches ?? 0); branch++) {
    if (branch > 1) json[`message${line++}`] = Blockly.Msg.CONTROL_ELSE;
    json[`message${line}`] = '%1';
    json[`args${line++}`] = [{type: 'input_statement', name: `SUBSTACK${branch > 1 ? branch : ''}`}];
  }
  // The repeat arrow takes the row after the last branch, so row 2 for a loop with one branch.
  if (block.loop) {
    json[`message${line}`] = '%1';
    json[`args${line}`] = [
      {type: 'field_image', src: `${editorOptions.media}repeat.svg`, width: 24, height: 24, alt: '', flip_rtl: true}
    ];
    json[`lastDummyAlign${line}`] = 'RIGHT';
  }
  return json;
}

/**
 * Without a message, a menu shows just its field and another block shows its opcode.
 */
function text(block: CoreBlock): string {
  return isName(block)
    ? '%1'
    : (Blockly.Msg[messageKey(block.opcode)] ?? (block.shape === 'menu' ? '%1' : block.opcode));
}

/** Reporters that are nothing but the name of their variable or list. */
function isName({opcode}: CoreBlock): boolean {
  return opcode === 'data_variable' || opcode === 'data_listcontents';
}

const pictureNames: Record<string, string> = {
  'green-flag.svg': 'GREEN_FLAG',
  'rotate-right.svg': 'CLOCKWISE',
  'rotate-left.svg': 'ANTICLOCKWISE'
};

/**
 * The order of the tests matters: a variable type wins over a menu, and a part with neither must
 * bring choices. A choice whose key has no message shows the key itself.
 */
function partJson(part: BlockPart): object {
  if (part.kind === 'value') return {type: 'input_value', name: part.input, check: part.check};
  if (part.kind === 'image') {
    const alt = Blockly.Msg[pictureNames[part.image]] ?? '';
    return {type: 'field_image', src: `${editorOptions.media}${part.image}`, width: 24, height: 24, alt};
  }
  const {field: name, variableType, menu, choices} = part;
  if (variableType !== undefined) return {type: 'field_variable', name, variableType};
  if (menu) return {type: 'field_dropdown', name, menu};
  return {type: 'field_dropdown', name, options: choices!.map(([key, value]) => [Blockly.Msg[key] ?? key, value])};
}

const numbers = ['math_number', 'math_integer', 'math_whole_number', 'math_positive_number'];

/** The shadows that hold a typed value, and what edits it. */
const valueBlocks: Record<string, [field: string, type: string]> = {
  ...Object.fromEntries(numbers.map(type => [type, ['NUM', 'field_number'] as [string, string]])),
  math_angle: ['NUM', 'field_angle'],
  text: ['TEXT', 'field_input'],
  colour_picker: ['COLOUR', 'field_colour_slider'],
  matrix: ['MATRIX', 'field_matrix'],
  note: ['NOTE', 'field_note']
};

export function defineCoreBlocks(): void {
  for (const block of coreBlocks) {
    Blockly.Blocks[block.opcode] = {
      init(this: Blockly.BlockSvg) {
        // The JSON is built anew for each block, so it uses the messages and media path that are
        // set at that time.
        this.jsonInit(coreJson(block));
      }
    };
  }
  for (const [type, [name, field]] of Object.entries(valueBlocks)) {
    Blockly.Blocks[type] = {
      init(this: Blockly.BlockSvg) {
        // The number blocks share one field type, so kind tells the field which block it sits in.
        this.jsonInit({
          type,
          message0: '%1',
          args0: [{type: field, name, kind: type}],
          extensions: [
            type === 'matrix' ? 'colours_pen' : 'colours_textfield',
            numbers.includes(type) ? 'output_number' : 'output_string'
          ]
        });
      }
    };
  }
}
