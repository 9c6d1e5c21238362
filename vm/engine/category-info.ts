/*
 * Turns an extension's description of its blocks, menus and field types into a palette category:
 * JSON definitions for the block editor and XML for the palette. createCategory makes an empty
 * category with its colours, and fillCategory empties its collections and fills them again, so one
 * category object can be filled repeatedly. Menus and custom fields go in before the blocks,
 * because the arguments of a block look them up in the category. Entries that come back from
 * convertEntry with JSON are real blocks, and registerBlock then enters them in the runtime under
 * category id plus opcode. An entry whose conversion throws is logged and left out.
 */
import {formatIfDescriptor} from '../../common/format-descriptor';
import {vmLog} from '../../common/logger';
import {xmlEscape} from '../../common/xml-escape';
import {outputShape} from '../../project/output-shape';
import type {BlockFunction} from '../blocks/block-package';
import type {Runtime} from './runtime';

const {OUTPUT_SHAPE_HEXAGONAL, OUTPUT_SHAPE_ROUND, OUTPUT_SHAPE_SQUARE} = outputShape;

/**
 * IMAGE has no entry in argumentShapes, since addArgument deals with it before it looks there. A
 * type found neither there nor among the category's custom fields gives a plain input without a
 * check.
 */
export const ArgumentType = {
  ANGLE: 'angle',
  BOOLEAN: 'Boolean',
  COLOR: 'color',
  NUMBER: 'number',
  STRING: 'string',
  MATRIX: 'matrix',
  NOTE: 'note',
  IMAGE: 'image',
  COSTUME: 'costume',
  SOUND: 'sound'
} as const;
/**
 * LABEL, BUTTON and XML yield palette XML alone. Any other type, also an unknown or missing one,
 * is converted as a block, and setShape then gives an unknown one the form of a stack block.
 */
export const BlockType = {
  BOOLEAN: 'Boolean',
  BUTTON: 'button',
  LABEL: 'label',
  COMMAND: 'command',
  CONDITIONAL: 'conditional',
  EVENT: 'event',
  HAT: 'hat',
  LOOP: 'loop',
  REPORTER: 'reporter',
  XML: 'xml'
} as const;
export const TargetType = {SPRITE: 'sprite', STAGE: 'stage'} as const;

export type Message = string | {id: string; default: string; description?: string};
export interface ArgumentInfo {
  type?: string;
  defaultValue?: any;
  menu?: string;
  dataURI?: string;
  flipRTL?: boolean;
}
/** A block as an extension describes it; buttons, labels and XML entries use a few of the members. */
export interface BlockInfo {
  /**
   * Holds only the part after the category id: opcode go in category demo is registered as
   * demo_go.
   */
  opcode?: string;
  blockType?: string;
  /**
   * An array gives one line per element, with the branches of conditionals and loops in between. A
   * name in square brackets, such as [X], marks the place of an argument.
   */
  text?: Message | Message[];
  arguments?: Record<string, ArgumentInfo>;
  /**
   * For a block this is the function entered in the runtime. For a button it is a name, either one
   * the editor knows or a part of the key under which callFunc is kept.
   */
  func?: BlockFunction | string;
  callFunc?: (...args: any[]) => any;
  xml?: string;
  /**
   * When missing, setShape writes true for hats and false for events into the description.
   */
  isEdgeActivated?: boolean;
  shouldRestartExistingThreads?: boolean;
  isTerminal?: boolean;
  branchCount?: number;
  branchIconURI?: string;
  blockIconURI?: string;
  blockShape?: number;
  allowDropAnywhere?: boolean;
  disableMonitor?: boolean;
  filter?: string[];
  hideFromPalette?: boolean;
  isDynamic?: boolean;
  extensions?: string[];
  /**
   * Conversion fills missing colours in from the category, so this object is changed by it.
   */
  color1?: string;
  color2?: string;
  color3?: string;
  code?: string;
}
export interface MenuInfo {
  items: any;
  /**
   * When true, the menu is a shadow block of its own that a reporter can cover; otherwise it is a
   * dropdown field within the block.
   */
  acceptReporters?: boolean;
}
export interface CustomFieldInfo {
  output: string;
  outputShape: number;
  implementation?: unknown;
}
/** An extension as the extension manager hands it over. */
export interface ExtensionInfo {
  id: string;
  name: Message;
  color1?: string;
  color2?: string;
  color3?: string;
  showStatusButton?: boolean;
  blockIconURI?: string;
  menuIconURI?: string;
  docsURI?: string;
  menus?: Record<string, MenuInfo>;
  customFieldTypes?: Record<string, CustomFieldInfo>;
  blocks: Array<BlockInfo | '---'>;
}

export interface CategoryEntry {
  info: any;
  /**
   * Present for real blocks only, which is how fillCategory knows what to register.
   */
  json?: Record<string, any>;
  xml: string;
}
export interface CustomFieldType {
  fieldName: string;
  extendedName: string;
  argumentTypeInfo: ArgumentShape;
  scratchBlocksDefinition: {json: Record<string, any>};
  fieldImplementation: unknown;
}
/** A category of the palette, with the block editor's definitions of its blocks. */
export interface CategoryInfo {
  id: string;
  name: string;
  showStatusButton?: boolean;
  blockIconURI?: string;
  menuIconURI?: string;
  color1: string;
  color2: string;
  color3: string;
  blocks: CategoryEntry[];
  menus: Array<{json: Record<string, any>}>;
  menuInfo: Record<string, MenuInfo>;
  customFieldTypes: Record<string, CustomFieldType>;
}

interface ArgumentShape {
  shadow?: {type: string; fieldName: string};
  check?: string;
}
/**
 * BOOLEAN has a check and no shadow, so without a menu its input stays empty in the palette and a
 * default value has no effect.
 */
const argumentShapes: Record<string, ArgumentShape> = {
  [ArgumentType.ANGLE]: {shadow: {type: 'math_angle', fieldName: 'NUM'}},
  [ArgumentType.COLOR]: {shadow: {type: 'colour_picker', fieldName: 'COLOUR'}},
  [ArgumentType.NUMBER]: {shadow: {type: 'math_number', fieldName: 'NUM'}},
  [ArgumentType.STRING]: {shadow: {type: 'text', fieldName: 'TEXT'}},
  [ArgumentType.BOOLEAN]: {check: 'Boolean'},
  [ArgumentType.MATRIX]: {shadow: {type: 'matrix', fieldName: 'MATRIX'}},
  [ArgumentType.NOTE]: {shadow: {type: 'note', fieldName: 'NOTE'}},
  [ArgumentType.COSTUME]: {shadow: {type: 'looks_costume', fieldName: 'COSTUME'}},
  [ArgumentType.SOUND]: {shadow: {type: 'sound_sounds_menu', fieldName: 'SOUND_MENU'}}
};
const defaultColors = ['#0FBD8C', '#0DA57A', '#0B8E69'] as const;
/** Buttons that the block editor itself answers. */
const editorButtons = new Set(['MAKE_A_LIST', 'MAKE_A_PROCEDURE', 'MAKE_A_VARIABLE']);
const REPEAT_ICON = 'media://repeat.svg';
/** The block editor insists on one. */
const NO_PICTURE = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';

export function createCategory(info: ExtensionInfo): CategoryInfo {
  // color1 decides for all three: an extension that gives only color2 or color3 still gets the
  // default set.
  const [color1, color2, color3] = info.color1 ? [info.color1, info.color2!, info.color3!] : defaultColors;
  return {
    id: info.id,
    name: formatIfDescriptor(info.name),
    showStatusButton: info.showStatusButton,
    blockIconURI: info.blockIconURI,
    menuIconURI: info.menuIconURI,
    color1,
    color2,
    color3,
    blocks: [],
    menus: [],
    menuInfo: {},
    customFieldTypes: {}
  };
}

/** Fills the category from the extension's description and registers what its blocks do. */
export function fillCategory(runtime: Runtime, category: CategoryInfo, info: ExtensionInfo): void {
  category.blocks = [];
  category.menus = [];
  category.menuInfo = {};
  category.customFieldTypes = {};
  // Must come before the blocks: addArgument looks menu names up in menuInfo, and one that is not
  // there yet would be treated as no menu.
  for (const [name, menu] of Object.entries(info.menus ?? {})) {
    category.menus.push(convertMenu(runtime, category, name, menu));
    category.menuInfo[name] = menu;
  }
  for (const [name, field] of Object.entries(info.customFieldTypes ?? {})) {
    category.customFieldTypes[name] = convertCustomField(category, name, field);
  }
  // The button comes first in the palette. It has no json, so nothing is registered for it; the
  // address travels as callback data.
  if (info.docsURI) {
    const text = formatIfDescriptor({
      id: 'zp.blocks.openDocs',
      default: 'Open Documentation',
      description: 'Button that opens site with more documentation about an extension'
    });
    category.blocks.push({info: {}, xml: buttonXml(text, 'OPEN_EXTENSION_DOCS', info.docsURI)});
  }
  for (const block of info.blocks) {
    // The try stands inside the loop so that an entry that fails costs only itself. Menus and
    // custom fields are converted above it, so an error there ends the whole call.
    try {
      const entry = convertEntry(runtime, category, block);
      category.blocks.push(entry);
      if (entry.json) registerBlock(runtime, entry.json.type, block as BlockInfo);
    } catch (error) {
      vmLog.error('Error parsing block: ', {block, error});
    }
  }
}

function registerBlock(runtime: Runtime, opcode: string, info: BlockInfo): void {
  const {blockType} = info;
  // A hat keeps its function as the condition to evaluate; an event has none and is only entered
  // as a hat below.
  if (blockType !== BlockType.EVENT) runtime._primitives[opcode] = info.func as BlockFunction;
  if (blockType === BlockType.EVENT || blockType === BlockType.HAT) {
    runtime.registerHat(opcode, {
      edgeActivated: info.isEdgeActivated,
      restartExistingThreads: info.shouldRestartExistingThreads
    });
  } else if (blockType === BlockType.CONDITIONAL || blockType === BlockType.LOOP) {
    runtime._flowing[opcode] = {conditional: blockType === BlockType.CONDITIONAL, loop: blockType === BlockType.LOOP};
  }
}

/**
 * The type built here has to match the shadow type that addArgument writes: menu sides of category
 * demo is demo_menu_sides in both places.
 */
function convertMenu(
  runtime: Runtime,
  category: CategoryInfo,
  name: string,
  menu: MenuInfo
): {json: Record<string, any>} {
  return {
    json: {
      message0: '%1',
      type: `${category.id}_menu_${name}`,
      inputsInline: true,
      output: 'String',
      colour: category.color1,
      colourSecondary: category.color2,
      colourTertiary: category.color3,
      outputShape: menu.acceptReporters ? OUTPUT_SHAPE_ROUND : OUTPUT_SHAPE_SQUARE,
      args0: [{type: 'field_dropdown', name, options: convertMenuItems(runtime, menu.items)}]
    }
  };
}

/** Pairs of text and value; a function stays one, the block editor calls it each time the menu opens. */
function convertMenuItems(runtime: Runtime, items: unknown): unknown {
  if (typeof items === 'function') return items;
  const context = runtime.makeMessageContextForTarget();
  return (items as unknown[]).map(item => {
    // A plain text serves as label and value alike, so 'left' gives ['left', 'left']. For an
    // object only the text is formatted, and its value is handed on as it is.
    const text = formatIfDescriptor(item, context);
    if (typeof text === 'string') return [text, text];
    if (typeof text === 'object' && text !== null) return [formatIfDescriptor(text.text, context), text.value];
    throw new Error(`Can't interpret menu item: ${JSON.stringify(item)}`);
  });
}

/**
 * Field slider of category demo becomes block type demo_slider with field type field_demo_slider.
 * Its argumentTypeInfo has the form of the entries in argumentShapes, so addArgument treats custom
 * and built-in types alike.
 */
function convertCustomField(category: CategoryInfo, name: string, field: CustomFieldInfo): CustomFieldType {
  const extendedName = `${category.id}_${name}`;
  const fieldName = `field_${extendedName}`;
  return {
    fieldName: name,
    extendedName,
    argumentTypeInfo: {shadow: {type: extendedName, fieldName}},
    scratchBlocksDefinition: {
      json: {
        type: extendedName,
        message0: '%1',
        inputsInline: true,
        output: field.output,
        colour: category.color1,
        colourSecondary: category.color2,
        colourTertiary: category.color3,
        outputShape: field.outputShape,
        args0: [{name: fieldName, type: fieldName}]
      }
    },
    fieldImplementation: field.implementation
  };
}

function convertEntry(runtime: Runtime, category: CategoryInfo, info: BlockInfo | '---'): CategoryEntry {
  if (info === '---') return {info, xml: '<sep gap="36"/>'};
  switch (info.blockType) {
    case BlockType.LABEL:
      return {info, xml: `<label text="${xmlEscape(String(info.text))}"></label>`};
    case BlockType.BUTTON:
      return convertButton(runtime, category, info);
    case BlockType.XML:
      return {info, xml: info.xml!};
    default:
      return convertBlock(runtime, category, info);
  }
}

function convertButton(runtime: Runtime, category: CategoryInfo, info: BlockInfo): CategoryEntry {
  const text = formatIfDescriptor(info.text, runtime.makeMessageContextForTarget());
  const name = String(info.func);
  // Such a name goes out as the callback key itself, and no callback is stored for it.
  if (editorButtons.has(name)) return {info, xml: buttonXml(text, name)};
  // All other buttons share the key EXTENSION_CALLBACK and are told apart by their data, for
  // example demo_open for func open in category demo.
  const key = `${category.id}_${name}`;
  runtime.extensionButtons.set(key, info.callFunc!);
  return {info, xml: buttonXml(text, 'EXTENSION_CALLBACK', key)};
}

function buttonXml(text: string, callbackKey: string, data?: string): string {
  return `<button text="${xmlEscape(String(text))}" callbackKey="${xmlEscape(callbackKey)}"${
    data === undefined ? '' : ` callbackData="${xmlEscape(data)}"`
  }></button>`;
}

/** The definition under construction, and the XML of the palette's arguments. */
interface Conversion {
  runtime: Runtime;
  category: CategoryInfo;
  info: BlockInfo;
  json: Record<string, any>;
  /**
   * Images and dropdown fields without a default value add nothing here, so an empty string does
   * not mean that the block has no arguments.
   */
  inputs: string;
}

function convertBlock(runtime: Runtime, category: CategoryInfo, info: BlockInfo): CategoryEntry {
  const opcode = `${category.id}_${info.opcode}`;
  // Written into the description itself, so that the mutation of a dynamic block carries the
  // colours too. Each one is filled in separately, and a colour the block brings is kept.
  info.color1 ??= category.color1;
  info.color2 ??= category.color2;
  info.color3 ??= category.color3;
  const extensions = ['from_extension'];
  const json: Record<string, any> = {
    type: opcode,
    inputsInline: true,
    category: category.name,
    extensions,
    colour: info.color1,
    colourSecondary: info.color2,
    colourTertiary: info.color3
  };
  if (info.code !== undefined) json.code = info.code;
  if (info.color1 === defaultColors[0] && info.color2 === defaultColors[1] && info.color3 === defaultColors[2]) {
    extensions.push('default_extension_colors');
  }
  const icon = info.blockIconURI || category.blockIconURI;
  if (icon) {
    extensions.push('scratch_extension');
    json.message0 = '%1 %2';
    json.args0 = [{type: 'field_image', src: icon, width: 40, height: 40}, {type: 'field_vertical_separator'}];
  }
  // Has to run before addLines, which reads the branchCount that is filled in here.
  setShape(json, info);
  const conversion: Conversion = {runtime, category, info, json, inputs: ''};
  addLines(conversion);
  for (const extension of info.extensions ?? []) if (!extensions.includes(extension)) extensions.push(extension);
  // Made last, when the description has its colours, branch count and icon. JSON drops functions,
  // so a func that is one does not get into the mutation.
  const mutation = info.isDynamic ? `<mutation blockInfo="${xmlEscape(JSON.stringify(info))}"/>` : '';
  return {info, json, xml: `<block type="${xmlEscape(opcode)}">${mutation}${conversion.inputs}</block>`};
}

function setShape(json: Record<string, any>, info: BlockInfo): void {
  switch (info.blockType) {
    case BlockType.REPORTER:
      // In the editor's JSON a null output puts no restriction on the type, so the block fits into
      // Boolean inputs as well.
      json.output = info.allowDropAnywhere ? null : 'String';
      json.outputShape = OUTPUT_SHAPE_ROUND;
      break;
    case BlockType.BOOLEAN:
      json.output = 'Boolean';
      json.outputShape = OUTPUT_SHAPE_HEXAGONAL;
      break;
    case BlockType.HAT:
    case BlockType.EVENT:
      // Hats watch their condition unless they say otherwise; events are only ever started.
      info.isEdgeActivated ??= info.blockType === BlockType.HAT;
      json.outputShape = OUTPUT_SHAPE_SQUARE;
      // The key with null means a connection without a type restriction; a missing key means no
      // connection. Without previousStatement nothing can be attached above a hat.
      json.nextStatement = null;
      break;
    default:
      // Also turns a count of 0 into 1, so a conditional or loop has at least one branch.
      if (info.blockType !== BlockType.COMMAND) info.branchCount ||= 1;
      json.outputShape = OUTPUT_SHAPE_SQUARE;
      json.previousStatement = null;
      if (!info.isTerminal) json.nextStatement = null;
  }
  // Comes last so that it wins over the outline of the block type; 0 counts as not given.
  if (info.blockShape) json.outputShape = info.blockShape;
}

/** Lines of text and branches take turns, as long as there are any. */
function addLines(conversion: Conversion): void {
  const {runtime, info, json} = conversion;
  const texts = Array.isArray(info.text) ? info.text : [info.text ?? ''];
  const context = runtime.makeMessageContextForTarget();
  const branches =
    info.blockType === BlockType.CONDITIONAL || info.blockType === BlockType.LOOP ? info.branchCount! : 0;
  // Number of the next message and args pair, which runs ahead of i once a branch has taken a
  // line. Texts 'if [C]' and 'else' with two branches give 'if %1', the SUBSTACK line, 'else' and
  // the SUBSTACK2 line, numbered 0 to 3.
  let line = 0;
  for (let i = 0; i < Math.max(texts.length, branches); i++) {
    if (i < texts.length) {
      const args: any[] = (json[`args${line}`] ??= []);
      const text = String(formatIfDescriptor(texts[i], context))
        // Otherwise the block editor would look for an argument there.
        .replace(/%(?=\d)/g, '%%')
        .replace(/\[(.+?)]/g, (_, name: string) => `%${addArgument(conversion, name, args)}`);
      json[`message${line}`] = line === 0 && json.message0 ? `${json.message0} ${text}` : text;
      line++;
    }
    if (i < branches) {
      json[`message${line}`] = '%1';
      json[`args${line}`] = [{type: 'input_statement', name: i === 0 ? 'SUBSTACK' : `SUBSTACK${i + 1}`}];
      line++;
    }
  }
  const isReporter = info.blockType === BlockType.REPORTER || info.blockType === BlockType.BOOLEAN;
  if (isReporter) {
    if (!info.disableMonitor && !conversion.inputs) json.checkboxInFlyout = true;
    return;
  }
  // Asks for the key and not for its value, so a loop whose branchIconURI is explicitly undefined
  // goes without an icon.
  if (info.blockType === BlockType.LOOP && !('branchIconURI' in info)) info.branchIconURI = REPEAT_ICON;
  if (!info.branchIconURI) return;
  json[`lastDummyAlign${line}`] = 'RIGHT';
  json[`message${line}`] = '%1';
  json[`args${line}`] = [
    {type: 'field_image', src: info.branchIconURI, width: 24, height: 24, alt: '*', flip_rtl: true}
  ];
}

/** Adds the argument of a placeholder and answers its number in the line. */
function addArgument(conversion: Conversion, name: string, args: any[]): number {
  const {runtime, category, info} = conversion;
  // A placeholder that is not described still becomes an input, without shadow or check.
  const argument = info.arguments?.[name] ?? {};
  if (argument.type === ArgumentType.IMAGE) {
    if (!argument.dataURI) vmLog.warn('Missing data URI in extension block with argument type IMAGE');
    return args.push({
      type: 'field_image',
      src: argument.dataURI || NO_PICTURE,
      width: 24,
      height: 24,
      flip_rtl: argument.flipRTL ?? false
    });
  }
  // Built-in types are looked up first, so a custom field type with the same name is not reached.
  const shape =
    argumentShapes[argument.type ?? ''] ?? category.customFieldTypes[argument.type ?? '']?.argumentTypeInfo ?? {};
  const value =
    argument.defaultValue === undefined
      ? undefined
      : String(formatIfDescriptor(argument.defaultValue, runtime.makeMessageContextForTarget()));
  const menu = argument.menu === undefined ? undefined : category.menuInfo[argument.menu];
  const attribute = xmlEscape(name);
  // The menu is part of the block here, so its default value goes directly into the block as a
  // field and not into a shadow.
  if (menu && !menu.acceptReporters) {
    if (value !== undefined) conversion.inputs += fieldXml(attribute, value);
    return args.push({type: 'field_dropdown', name, options: convertMenuItems(runtime, menu.items)});
  }
  // A menu takes precedence over the shadow of the argument's type, while the type's check below
  // applies either way.
  const shadow = menu ? {type: `${category.id}_menu_${argument.menu}`, fieldName: argument.menu!} : shape.shadow;
  const field = shadow && value !== undefined ? fieldXml(xmlEscape(shadow.fieldName), value) : '';
  conversion.inputs += `<value name="${attribute}">${
    shadow ? `<shadow type="${xmlEscape(shadow.type)}">${field}</shadow>` : ''
  }</value>`;
  return args.push({type: 'input_value', name, ...(shape.check && {check: shape.check})});
}

function fieldXml(name: string, value: string): string {
  return `<field name="${name}">${xmlEscape(value)}</field>`;
}
