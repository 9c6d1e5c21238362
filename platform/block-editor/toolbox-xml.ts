/*
 * Writes the palette as one XML text from the table of core blocks. `buildToolboxXml` goes through
 * the categories in order, keeps the blocks that suit the edited target, and has each written with
 * its shadows and their start values. The XML of extensions is added after them, except that of
 * `data`, which takes the place of the variables category. Nothing is stored between calls: all
 * that varies comes in through the contents argument.
 */
import {xmlEscape} from '../../common/xml-escape';
import {defaultBlockColours} from '../../common/block-colours';
import {coreBlocks, type CoreBlock, type CoreCategory, type ValuePart} from './core-blocks';

/** An extension's category: its id and its XML, as the runtime gives them. */
export interface ToolboxExtension {
  id: string;
  xml: string;
}

/**
 * Every field may be missing. Without any, the result is the palette of a sprite in the default
 * colours, with ids of monitors that name no target.
 */
export interface ToolboxContents {
  isStage?: boolean;
  /** Id of the edited target: the monitors of its reporters bear it. */
  targetId?: string;
  extensions?: readonly ToolboxExtension[];
  /** The first sprite. */
  spriteName?: string;
  costumeName?: string;
  backdropName?: string;
  soundName?: string;
  assetName?: string;
  colours?: Record<string, any>;
  /** Only blocks that plain Scratch can run. */
  vanilla?: boolean;
}

/** Categories of the palette, in order. */
const categories: ReadonlyArray<{id: string; name: string; colour: string; blocks?: CoreCategory; custom?: string}> = [
  {id: 'motion', name: 'MOTION', colour: 'motion', blocks: 'motion'},
  {id: 'looks', name: 'LOOKS', colour: 'looks', blocks: 'looks'},
  {id: 'sound', name: 'SOUND', colour: 'sounds', blocks: 'sounds'},
  {id: 'events', name: 'EVENTS', colour: 'event', blocks: 'events'},
  {id: 'control', name: 'CONTROL', colour: 'control', blocks: 'control'},
  {id: 'sensing', name: 'SENSING', colour: 'sensing', blocks: 'sensing'},
  {id: 'operators', name: 'OPERATORS', colour: 'operators', blocks: 'operators'},
  {id: 'vnStrings', name: 'STRINGS', colour: 'strings', blocks: 'strings'},
  {id: 'variables', name: 'VARIABLES', colour: 'data', custom: 'VARIABLE'},
  {id: 'myBlocks', name: 'MYBLOCKS', colour: 'more', custom: 'PROCEDURE'},
  {id: 'assets', name: 'ASSETS', colour: 'assets', blocks: 'assets'}
];

/**
 * Ids by which others find palette blocks: the inputs that show the sprite's position, and the two blocks that a
 * search turns into several.
 */
const shadowIds: Record<string, string> = {
  'motion_gotoxy.X': 'movex',
  'motion_gotoxy.Y': 'movey',
  'motion_glidesecstoxy.X': 'glidex',
  'motion_glidesecstoxy.Y': 'glidey',
  'motion_setx.X': 'setx',
  'motion_sety.Y': 'sety'
};
const blockIds: Record<string, string> = {sensing_of: 'of', control_stop: 'control_stop'};

/** The palette as XML text. Texts in it are references like "%{BKY_LOOKS_HELLO}", so it serves every language. */
export function buildToolboxXml(contents: ToolboxContents = {}): string {
  const extensions = [...(contents.extensions ?? [])];
  // An extension with this id replaces the built-in variables category at its position, so it is
  // left out of the list at the end.
  const data = extensions.find(extension => extension.id === 'data');
  const core = categories.map(category => {
    if (category.id === 'variables' && data) return data.xml;
    const inside =
      category.id === 'motion' && contents.isStage
        ? '<label text="%{BKY_MOTION_STAGE_SELECTED}"/>'
        : category.blocks
          ? blocksXml(category.blocks, contents)
          : '';
    // A category whose blocks are all filtered out disappears. Those with `custom` have no core
    // blocks and stay, as their contents are supplied later by a callback.
    if (category.blocks && !inside) return '';
    const button =
      category.id === 'assets' ? '<button text="%{BKY_ASSETS_MANAGE}" callbackKey="OPEN_ASSETS_MODAL"/>' : '';
    // Given colours are laid over the defaults one by one, so a category that gets only a new
    // `primary` keeps its default `tertiary`. The key is the category's `colour`, which can differ
    // from its id, as in `sounds` and `sound`.
    const colour = {...(defaultBlockColours as any)[category.colour], ...contents.colours?.[category.colour]};
    return (
      `<category name="%{BKY_CATEGORY_${category.name}}" id="${category.id}" colour="${colour.primary}" ` +
      `secondaryColour="${colour.tertiary}"${category.custom ? ` custom="${category.custom}"` : ''}>` +
      `${button}${inside}</category>`
    );
  });
  return `<xml style="display: none">${core.join('')}${extensions
    .filter(extension => extension !== data)
    .map(extension => extension.xml)
    .join('')}</xml>`;
}

function blocksXml(category: CoreCategory, contents: ToolboxContents): string {
  return coreBlocks
    .filter(block => block.category === category && isOffered(block, contents))
    .map(block => blockXml(block, contents))
    .join('');
}

function isOffered({palette}: CoreBlock, {isStage, vanilla}: ToolboxContents): boolean {
  // A block without palette data is never listed. On the stage those marked `sprite` drop out, on
  // a sprite those marked `stage`; blocks with no such mark pass in both cases.
  return !!palette && !(vanilla && palette.extra) && palette.only !== (isStage ? 'sprite' : 'stage');
}

/** A palette block with its shadows. */
export function blockXml(block: CoreBlock, contents: ToolboxContents = {}): string {
  // The first match wins: a fixed id, then the monitor's id, then the opcode itself for operators.
  // An empty id leaves the attribute out altogether.
  const id =
    blockIds[block.opcode] ??
    (block.monitored ? monitorId(block, contents) : block.opcode.startsWith('operator_') ? block.opcode : '');
  // Only value inputs with a shadow are written out; other parts are left to the block's own
  // definition.
  const values = block.parts.filter((part): part is ValuePart => part.kind === 'value' && !!part.shadow);
  return `<block type="${block.opcode}"${id && ` id="${id}"`} gap="${block.palette?.gap ?? 12}">${values
    .map(part => valueXml(block.opcode, part, contents))
    .join('')}</block>`;
}

/** A monitor is known by the id of its palette block. */
function monitorId({opcode, palette}: CoreBlock, {targetId}: ToolboxContents): string {
  // Drops the prefix up to the first underscore. `sound_volume` with the target `abc` becomes
  // `abc_volume`, since each target has its own volume. Values shared by all targets keep the bare
  // name.
  const name = opcode.slice(opcode.indexOf('_') + 1);
  return targetId && (palette?.only === 'sprite' || opcode === 'sound_volume')
    ? `${xmlEscape(targetId)}_${name}`
    : name;
}

function valueXml(opcode: string, part: ValuePart, contents: ToolboxContents): string {
  const id = shadowIds[`${opcode}.${part.input}`];
  const value = startValue(part, contents);
  // With no start value the broadcast menu gets no field at all, because an empty one would set an
  // empty message. Names may contain any characters and are therefore escaped.
  const field =
    value === '' && part.shadow === 'event_broadcast_menu'
      ? ''
      : `<field name="${part.field}">${xmlEscape(String(value))}</field>`;
  const shadow = `<shadow type="${part.shadow}"${id ? ` id="${id}"` : ''}>${field}</shadow>`;
  return `<value name="${part.input}">${shadow}</value>`;
}

function startValue(part: ValuePart, contents: ToolboxContents): string | number {
  // The order matters: an asset input is known by its name, whatever its shadow is, and the later
  // cases go by the shadow. `??` lets an empty name from the contents stand and falls back only
  // when there is none.
  if (part.input === 'ASSET') return contents.assetName ?? '';
  if (part.shadow === 'looks_costume') return contents.costumeName ?? part.value ?? '';
  if (part.shadow === 'looks_backdrops') return contents.backdropName ?? part.value ?? '';
  // The stage has no clones.
  if (part.shadow === 'control_create_clone_of_menu' && contents.isStage) return contents.spriteName ?? '';
  if (part.shadow === 'sound_sounds_menu') return contents.soundName ?? '';
  const start = part.value ?? '';
  return typeof start === 'string' && start.startsWith('@') ? `%{BKY_${start.slice(1)}}` : start;
}
