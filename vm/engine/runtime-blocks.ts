/*
 * Fills the runtime's registries of block functions and hats, and builds the palette's categories
 * from extensions and addon blocks. Built-in packages put their functions straight into the
 * registries, while an extension also gets a category in _blockInfo, which the XML, JSON and label
 * methods read. An extension's opcodes begin with its id and an underscore, and forgetBlocks
 * relies on that to clear them before a refresh or after a removal. Methods that change extension
 * or addon blocks end by resetting the caches, so that earlier lookups do not linger.
 */
import {formatIfDescriptor} from '../../common/format-descriptor';
import {xmlEscape} from '../../common/xml-escape';
import type {ProcedureSignature} from '../../project/block-container';
import {xmlToMutation} from '../../project/block-xml';
import type {DrawableTarget} from '../../project/drawable-target';
import type {BlockMutation} from '../../project/records';
import {blockPackages} from '../blocks';
import type {BlockFunction, HatInfo} from '../blocks/block-package';
import type {BlockUtility} from './block-utility';
import {createCategory, fillCategory, type CategoryInfo, type ExtensionInfo} from './category-info';
import type {Runtime} from './runtime';
import {operations} from './runtime-operations';

/** A custom block that an addon provides. */
export interface AddonBlock {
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
 * The encoding is needed because a bare # in a data URI would start a fragment and cut the picture
 * off at its first colour.
 */
const addonIcon = `data:image/svg+xml;,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="48" height="48">' +
    '<path fill="#29beb8" fill-rule="evenodd" d="M10 0h28a10 10 0 0 1 10 10v28a10 10 0 0 1-10 10H10A10 10 0 0 1 0 38V10A10 10 0 0 1 10 0Z' +
    'M20 12 8 24l12 12 3-3-9-9 9-9Zm8 0-3 3 9 9-9 9 3 3 12-12Z"/></svg>'
)}`;

export const blockOperations = operations({
  _registerBlockPackages(): void {
    for (const [key, BlockPackage] of Object.entries(blockPackages)) {
      const blocks = new BlockPackage(this);
      // A package may lack any of the three getters; the fallbacks then add nothing.
      for (const [opcode, run] of Object.entries(blocks.getPrimitives?.() ?? {}))
        this._primitives[opcode] = run.bind(blocks);
      for (const [opcode, hat] of Object.entries(blocks.getHats?.() ?? {})) this.registerHat(opcode, hat);
      Object.assign(this.monitorBlockInfo, blocks.getMonitored?.());
      this.compilerRegisterExtension(key, blocks);
    }
  },

  /** Blocks and compiled scripts reach the object as the runtime's "ext_" and the name. */
  compilerRegisterExtension(name: string, extension: unknown): void {
    (this as unknown as Record<string, unknown>)[`ext_${name}`] = extension;
  },

  registerHat(opcode: string, hat: HatInfo): void {
    this._hats[opcode] = hat;
    // Registering an opcode again replaces its details but does not list it twice.
    if (hat.edgeActivated && !this._edgeActivatedHats.includes(opcode)) this._edgeActivatedHats.push(opcode);
  },

  getOpcodeFunction(opcode: string): BlockFunction | undefined {
    return this._primitives[opcode];
  },

  getIsHat(opcode: string): boolean {
    return opcode in this._hats;
  },

  getIsEdgeActivatedHat(opcode: string): boolean {
    return Boolean(this._hats[opcode]?.edgeActivated);
  },

  _registerExtensionPrimitives(info: ExtensionInfo): void {
    // The category enters _blockInfo before it is filled, and its place is looked up before that,
    // while the former category is still there.
    const category = createCategory(info);
    const place = this._blockInfo.findIndex(({id}) => id === info.id);
    // Another version of the extension takes the place of the one before.
    if (place >= 0) forgetBlocks(this, info.id);
    // At place 2 this swaps the third category for the new one; for a new extension the place is
    // the length, where there is nothing to remove, so it is appended.
    this._blockInfo.splice(place >= 0 ? place : this._blockInfo.length, 1, category);
    fillCategory(this, category, info);
    // Blocks of the extension that the project already holds find their functions now.
    this.resetAllCaches();
    for (const {extendedName, fieldImplementation} of Object.values(category.customFieldTypes)) {
      this.emit('EXTENSION_FIELD_ADDED', {name: `field_${extendedName}`, implementation: fieldImplementation});
    }
    this.emit('EXTENSION_ADDED', category);
  },

  _refreshExtensionPrimitives(info: ExtensionInfo): void {
    const category = this._blockInfo.find(({id}) => id === info.id);
    // An extension that is not registered is ignored, without an event.
    if (!category) return;
    category.name = formatIfDescriptor(info.name);
    // Has to come before filling: it goes by the prefix alone and would delete new entries as
    // well. It also clears blocks that the extension no longer offers.
    forgetBlocks(this, info.id);
    // Fills the same category object again, so it keeps its place in the palette.
    fillCategory(this, category, info);
    this.resetAllCaches();
    this.emit('BLOCKSINFO_UPDATE', category);
  },

  _unregisterExtensionPrimitives(id: string): void {
    // The category goes first, then the functions and hats; blocks in the project's scripts are
    // not touched here.
    this._blockInfo = this._blockInfo.filter(category => category.id !== id);
    forgetBlocks(this, id);
    this.resetAllCaches();
    this.emit('EXTENSION_REMOVED', {id});
  },

  _setExtensionOrder(ids: readonly string[]): void {
    // Categories that are not listed keep their order and come first: a, b, c, d with the ids d, b
    // becomes a, c, d, b. Ids without a category are skipped.
    const others = this._blockInfo.filter(({id}) => !ids.includes(id));
    const ordered = ids.flatMap(id => this._blockInfo.find(category => category.id === id) ?? []);
    this._blockInfo = [...others, ...ordered];
    this.emit('EXTENSIONS_REORDERED', {ids});
  },

  /** The palette's element of each category, with the blocks that fit the target. */
  getBlocksXML(target?: DrawableTarget | null): Array<{id: string; xml: string}> {
    // Without a target this stays empty, and the filter below then hides no block for its type.
    const type = target && (target.isStage ? 'stage' : 'sprite');
    return this._blockInfo.map(({id, name, color1, color2, blockIconURI, menuIconURI, showStatusButton, blocks}) => {
      // The filter may be one name or a list, which flat() makes alike: "sprite" and ["sprite"]
      // both hide the block while the stage is shown. A block without a filter fits both.
      const shown = blocks.filter(
        ({info}) => !info.hideFromPalette && !(type && info.filter && ![info.filter].flat().includes(type))
      );
      const icon = menuIconURI || blockIconURI;
      return {
        id,
        xml: `<category name="${xmlEscape(String(name))}" id="${xmlEscape(id)}"${
          showStatusButton ? ' showStatusButton="true"' : ''
        } colour="${xmlEscape(color1)}" secondaryColour="${xmlEscape(color2)}"${icon ? ` iconURI="${xmlEscape(icon)}"` : ''}>${shown
          .map(({xml}) => xml)
          .join('')}</category>`
      };
    });
  },

  getBlocksJSON(): Array<Record<string, any> | undefined> {
    // Includes blocks hidden from the palette. Addon blocks have no JSON and give undefined, so
    // callers must expect gaps.
    return this._blockInfo.flatMap(category => category.blocks.map(({json}) => json));
  },

  getLabelForOpcode(opcode: string): {category: 'extension'; label: string} | undefined {
    // The id ends at the first underscore and the name keeps the rest: "pen_set_size" gives "pen"
    // and "set_size". An opcode without that form leaves both undefined, finds no category and
    // ends in undefined.
    const [, id, name] = /^([^_]+)_(.+)$/.exec(opcode) ?? [];
    const category = this._blockInfo.find(c => c.id === id);
    const entry = category?.blocks.find(({info}) => info.opcode === name);
    return entry && {category: 'extension', label: `${category!.name}: ${formatIfDescriptor(entry.info.text)}`};
  },

  handleExtensionButtonPress(key: string): void {
    this.extensionButtons.get(key)?.();
  },

  makeMessageContextForTarget(target?: DrawableTarget | null): {targetType?: 'stage' | 'sprite'} {
    // Falls back from the given target to the one being edited and then to the stage; with none of
    // them the context is empty.
    const owner = target ?? this._editingTarget ?? this.getTargetForStage();
    return owner ? {targetType: owner.isStage ? 'stage' : 'sprite'} : {};
  },

  /** Takes a block's code a second time for other labels, as after a change of language. */
  addAddonBlock(block: AddonBlock): void {
    const {procedureCode, arguments: names, hidden} = block;
    // Ids are made from positions: the names x and y get arg0 and arg1, each with an empty
    // default. The order of the arguments therefore decides which id each one has.
    const signature: ProcedureSignature = [names, names.map((_, i) => `arg${i}`), names.map(() => '')];
    // Hidden blocks are registered too and can be found by getAddonBlock; they only get no palette
    // entry.
    this.addonBlocks[procedureCode] = {...block, namesIdsDefaults: signature};
    if (!hidden) {
      // A mutation's attributes are text, so the three lists are written as JSON.
      const [argumentnames, argumentids, argumentdefaults] = signature.map(list => JSON.stringify(list));
      // Every value has to be a string for xmlEscape. The return type is added only when it is
      // given and not 0.
      const mutation: Record<string, string> = {
        generateshadows: 'true',
        warp: 'false',
        proccode: procedureCode,
        argumentnames,
        argumentids,
        argumentdefaults,
        ...(block.return && {return: String(block.return)})
      };
      const attributes = Object.entries(mutation)
        .map(([name, value]) => ` ${name}="${xmlEscape(value)}"`)
        .join('');
      const entry = {
        info: {opcode: procedureCode},
        xml: `<block type="procedures_call" gap="16"><mutation${attributes}></mutation></block>`
      };
      const {blocks} = getAddonCategory(this);
      // The procedure code identifies the entry, so adding a block again renews it where it stands
      // and does not append a second one.
      const place = blocks.findIndex(({info}) => info.opcode === procedureCode);
      blocks.splice(place < 0 ? blocks.length : place, 1, entry);
    }
    this.resetAllCaches();
  },

  getAddonBlock(procedureCode: string): AddonBlock | null {
    return this.addonBlocks[procedureCode] ?? null;
  },

  xmlToMutation(source: string | Element): BlockMutation {
    return xmlToMutation(source);
  }
});

function forgetBlocks(runtime: Runtime, id: string): void {
  // The underscore belongs to the test: with the id "pen", "pen_clear" matches but "pencil_clear"
  // does not.
  const isOwn = (opcode: string): boolean => opcode.startsWith(`${id}_`);
  for (const registry of [runtime._primitives, runtime._hats, runtime._flowing]) {
    // Object.keys makes its list beforehand, so deleting does not disturb the loop.
    for (const opcode of Object.keys(registry)) if (isOwn(opcode)) delete registry[opcode];
  }
  runtime._edgeActivatedHats = runtime._edgeActivatedHats.filter(opcode => !isOwn(opcode));
}

function getAddonCategory(runtime: Runtime): CategoryInfo {
  // Looked up each time, so the category is created with the first visible addon block and found
  // again for later ones.
  let category = runtime._blockInfo.find(({id}) => id === ADDON_CATEGORY);
  if (!category) {
    category = createCategory({
      id: ADDON_CATEGORY,
      name: {
        id: 'zp.blocks.addons',
        default: 'Addons',
        description: 'Name of the addon block category in the extension list'
      },
      color1: '#29beb8',
      color2: '#3aa8a4',
      color3: '#3aa8a4',
      menuIconURI: addonIcon,
      blocks: []
    });
    // Put at the front, whereas extensions are appended at the end.
    runtime._blockInfo.unshift(category);
  }
  return category;
}
