/*
 * Keeps the runtime's tables of block functions, hats and palette categories in step as block
 * packages, extensions and addon blocks come and go. Extensions get a category that is filled from
 * their info, and their opcodes begin with the extension's id, which is how they are found again
 * for removal. Changes to extensions or addon blocks reset the runtime's caches, and those to
 * extensions then send events. Palette XML and labels are read from the same categories.
 */
import {formatIfDescriptor} from '../../common/format-descriptor';
import {xmlEscape} from '../../common/xml-escape';
import type {ProcedureSignature} from '../../project/block-container';
import type {DrawableTarget} from '../../project/drawable-target';
import {blockPackages} from '../blocks';
import type {BlockUtility} from './block-utility';
import {createCategory, fillCategory, type CategoryInfo, type ExtensionInfo} from './category-info';
import type {Runtime} from './runtime';

/** A custom block that an addon provides. */
export interface AddonBlock {
  /**
   * The key under which the block is registered; adding another block with the same code replaces
   * the entry.
   */
  procedureCode: string;
  arguments: string[];
  callback: (args: any, util: BlockUtility) => any;
  displayName?: string;
  hidden?: boolean;
  return?: number;
  namesIdsDefaults?: ProcedureSignature;
}

const ADDON_CATEGORY = 'a-b';
/**
 * The SVG has to be percent-encoded, because the # of its colour would otherwise begin a fragment
 * in the data URL.
 */
const addonIcon = `data:image/svg+xml;,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48">' +
  '<path fill="#29beb8" fill-rule="evenodd" d="M10 0h28a10 10 0 0 1 10 10v28a10 10 0 0 1-10 10H10A10 10 0 0 1 0 38V10A10 10 0 0 1 10 0Z' +
  'M20 12 8 24l12 12 3-3-9-9 9-9Zm8 0-3 3 9 9-9 9 3 3 12-12Z"/></svg>')}`;

export function registerBlockPackages(runtime: Runtime): void {
  for (const [key, BlockPackage] of Object.entries(blockPackages)) {
    const blocks = new BlockPackage(runtime);
    // The functions are stored apart from their package, so they are bound to it to keep their
    // this.
    for (const [opcode, run] of Object.entries(blocks.getPrimitives?.() ?? {})) runtime._primitives[opcode] = run.bind(blocks);
    for (const [opcode, hat] of Object.entries(blocks.getHats?.() ?? {})) runtime.registerHat(opcode, hat);
    Object.assign(runtime.monitorBlockInfo, blocks.getMonitored?.());
    runtime.compilerRegisterExtension(key, blocks);
  }
}

export function registerExtension(runtime: Runtime, info: ExtensionInfo): void {
  const category = createCategory(info);
  runtime._blockInfo.push(category);
  fillCategory(runtime, category, info);
  // Blocks of the extension that the project already holds find their functions now.
  runtime.resetAllCaches();
  // The events come after registration, so listeners find the category filled. Custom fields are
  // announced before the extension that uses them.
  for (const {extendedName, fieldImplementation} of Object.values(category.customFieldTypes)) {
    runtime.emit('EXTENSION_FIELD_ADDED', {name: `field_${extendedName}`, implementation: fieldImplementation});
  }
  runtime.emit('EXTENSION_ADDED', category);
}

export function refreshExtension(runtime: Runtime, info: ExtensionInfo): void {
  const category = runtime._blockInfo.find(({id}) => id === info.id);
  if (!category) return;
  category.name = formatIfDescriptor(info.name);
  // Old opcodes go first, so that blocks which the new info no longer lists do not stay callable.
  // The category object itself is kept, and with it its place in the palette. An unknown id
  // changes nothing.
  forgetBlocks(runtime, info.id);
  fillCategory(runtime, category, info);
  runtime.resetAllCaches();
  runtime.emit('BLOCKSINFO_UPDATE', category);
}

export function unregisterExtension(runtime: Runtime, id: string): void {
  runtime._blockInfo = runtime._blockInfo.filter(category => category.id !== id);
  forgetBlocks(runtime, id);
  runtime.resetAllCaches();
  runtime.emit('EXTENSION_REMOVED', {id});
}

function forgetBlocks(runtime: Runtime, id: string): void {
  // The underscore is part of the test: pen owns pen_clear but not penplus_clear.
  const isOwn = (opcode: string): boolean => opcode.startsWith(`${id}_`);
  for (const registry of [runtime._primitives, runtime._hats, runtime._flowing]) {
    for (const opcode of Object.keys(registry)) if (isOwn(opcode)) delete registry[opcode];
  }
  runtime._edgeActivatedHats = runtime._edgeActivatedHats.filter(opcode => !isOwn(opcode));
}

export function setExtensionOrder(runtime: Runtime, ids: readonly string[]): void {
  const others = runtime._blockInfo.filter(({id}) => !ids.includes(id));
  // With categories a, b, c and the ids c, a the result is b, c, a: those not named stay in front
  // in their old order. An id without a category adds nothing.
  const ordered = ids.flatMap(id => runtime._blockInfo.find(category => category.id === id) ?? []);
  runtime._blockInfo = [...others, ...ordered];
  runtime.emit('EXTENSIONS_REORDERED', {ids});
}

/** The palette's element of each category, with the blocks that fit the target. */
export function getBlocksXML(runtime: Runtime, target?: DrawableTarget | null): Array<{id: string; xml: string}> {
  const type = target && (target.isStage ? 'stage' : 'sprite');
  return runtime._blockInfo.map(({id, name, color1, color2, blockIconURI, menuIconURI, showStatusButton, blocks}) => {
    // A block without a filter fits every target, and without a target no filter applies.
    const shown = blocks.filter(({info}) => !info.hideFromPalette && !(type && info.filter && !info.filter.includes(type)));
    const icon = menuIconURI || blockIconURI;
    return {
      id,
      xml: `<category name="${xmlEscape(String(name))}" id="${xmlEscape(id)}"${showStatusButton ? ' showStatusButton="true"' : ''
      } colour="${xmlEscape(color1)}" secondaryColour="${xmlEscape(color2)}"${icon ? ` iconURI="${xmlEscape(icon)}"` : ''}>${
        shown.map(({xml}) => xml).join('')}</category>`
    };
  });
}

export function getLabelForOpcode(runtime: Runtime, opcode: string): {category: 'extension'; label: string} | undefined {
  // The id ends at the first underscore, so pen_set_size splits into pen and set_size. An opcode
  // that does not match finds no category, and the result is undefined.
  const [, id, name] = /^([^_]+)_(.+)$/.exec(opcode) ?? [];
  const category = runtime._blockInfo.find(c => c.id === id);
  const entry = category?.blocks.find(({info}) => info.opcode === name);
  return entry && {category: 'extension', label: `${category!.name}: ${formatIfDescriptor(entry.info.text)}`};
}

export function addAddonBlock(runtime: Runtime, block: AddonBlock): void {
  const {procedureCode, arguments: names, hidden} = block;
  // Three parallel lists: the names x and y get the ids arg0 and arg1 and two empty defaults.
  const signature: ProcedureSignature = [names, names.map((_, i) => `arg${i}`), names.map(() => '')];
  // Hidden blocks are registered as well; being hidden only keeps them out of the palette.
  runtime.addonBlocks[procedureCode] = {...block, namesIdsDefaults: signature};
  if (!hidden) {
    // The mutation carries its lists as JSON text in attributes, whose quotes must be escaped
    // below.
    const [argumentnames, argumentids, argumentdefaults] = signature.map(list => JSON.stringify(list));
    const mutation: Record<string, string> = {generateshadows: 'true', warp: 'false', proccode: procedureCode, argumentnames,
      argumentids, argumentdefaults, ...(block.return && {return: String(block.return)})};
    const attributes = Object.entries(mutation).map(([name, value]) => ` ${name}="${xmlEscape(value)}"`).join('');
    // The empty info has neither a filter nor a hidden mark, so getBlocksXML shows the block for
    // every target.
    getAddonCategory(runtime).blocks.push({info: {},
      xml: `<block type="procedures_call" gap="16"><mutation${attributes}></mutation></block>`});
  }
  runtime.resetAllCaches();
}

function getAddonCategory(runtime: Runtime): CategoryInfo {
  // The category is made with the first visible addon block, so a project with only hidden ones
  // gets no empty category. Later blocks share it.
  let category = runtime._blockInfo.find(({id}) => id === ADDON_CATEGORY);
  if (!category) {
    category = createCategory({
      id: ADDON_CATEGORY,
      name: {id: 'zp.blocks.addons', default: 'Addons', description: 'Name of the addon block category in the extension list'},
      color1: '#29beb8',
      color2: '#3aa8a4',
      color3: '#3aa8a4',
      menuIconURI: addonIcon,
      blocks: []
    });
    runtime._blockInfo.unshift(category);
  }
  return category;
}
